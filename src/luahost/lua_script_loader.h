// Brings the game's scripts from the resource system into its script machine, and gives the machine the host functions that
// every script knows: "print" and the log, "dofile", "loadfile", "requireall".
//
// A module is the file of its name, dots kept, with ".luac" (enciphered) or ".lua" (plain) behind it. What is enciphered is
// compared with its digest in the manifest first: the machine itself checks nothing of what it runs.
#pragma once
#include "engine/data/digest.h"
#include "engine/lua/lua_state.h"

#include <optional>
#include <string>

struct LuaScriptLoader {
    static std::string GetLaunchFile(); // of the launch script
    static std::string ScriptFile(const std::string& module);

    // The chunk's bytes, ready for the machine; none when there is no such file, or a changed one. `file`: the file's name.
    static std::optional<std::string> LoadLua(const std::string& module, std::string& file);
    // What the manifest says of the file; none for what it does not list: files by hand, and those built into the application.
    static std::optional<tessel::Md5> DigestOf(const std::string& file);
    // False, with an error line, when the bytes are others. Any thread.
    static bool IsGenuine(const std::string& file, std::string_view bytes, const std::optional<tessel::Md5>& digest);
    static bool IsByHand(const std::string& file); // files are found by their names in lower case
    // Files put there by hand are neither enciphered nor checked: a released client takes them as text only. Any thread.
    static bool IsPlainText(const std::string& file, std::string_view bytes);
    static std::string CannotOpen(const std::string& module); // the error text for a missing chunk

    static void OpenLibs(tessel::LuaState& lua);

    // Arguments from `pos` on as one text; each but the very first has a blank before it.
    static std::string ArgsToStr(tessel::Stack& stack, int pos);

    // Time spent on chunks since statistics were first on, in milliseconds.
    static void SpeedStatistics();
    static int64_t LoadLuaTimes() { return s_LoadTime / 1'000'000; }
    static int64_t DecodeLuaTimes() { return s_DecodeTime / 1'000'000; }

private:
    inline static bool s_Measures = false;
    inline static int64_t s_LoadTime = 0, s_DecodeTime = 0; // nanoseconds
};
