// Brings the game's scripts from the resource system into its script machine, and gives the machine the host functions
// that every script knows: "print" and the log, "dofile", "loadfile", "requireall".
//
// A module is the file of its name, dots kept, with ".luac" (enciphered) or ".lua" (plain) behind it. Its bytes are
// compared with their digest in the manifest first: the machine itself checks nothing of what it runs.
#pragma once
#include "engine/data/digest.h"
#include "engine/lua/lua_state.h"

#include <optional>
#include <string>

struct LuaScriptLoader {
    static std::string GetLaunchFile(); // of the launch script
    static std::string ScriptFile(const std::string& module);

    // The chunk's bytes, ready for the machine; none when there is no such file, or a changed one. `file`: its name.
    static std::optional<std::string> LoadLua(const std::string& module, std::string& file);
    static std::string CannotOpen(const std::string& module); // the error text for a missing chunk

    // What vouches for a file's bytes. Files that a developer put there by hand are neither enciphered nor checked: a
    // released client takes them as text only.
    struct Seal {
        bool m_IsByHand = false;
        std::optional<tessel::Md5> m_Digest; // as the manifest has it; none for what is built into the application
    };
    static Seal SealOf(const std::string& file);
    // Makes the stored bytes ready for the machine. False, with an error line, when they must not run. Any thread.
    static bool Open(const std::string& file, const Seal& seal, std::string& bytes);

    static void OpenLibs(tessel::LuaState& lua);

    // Arguments from `pos` on as one text; each but the very first has a blank before it.
    static std::string ArgsToStr(tessel::Stack& stack, int pos);

    // Time spent on chunks while speed statistics were on, in milliseconds.
    static int64_t LoadLuaTimes() { return s_LoadTime / 1'000'000; }
    static int64_t DecodeLuaTimes() { return s_DecodeTime / 1'000'000; }

private:
    inline static int64_t s_LoadTime = 0, s_DecodeTime = 0; // nanoseconds
};
