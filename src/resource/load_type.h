// Kind of a requested resource; scripts use the same names.
#pragma once
#include <cstdint>

enum class LoadType : int32_t {
    SceneObject,  // object template; each handle gets an inactive instance of its own
    EngineObject, // scene
    Sprite,       // resolves to its atlas
    SpriteAtlas,
    Text,
    Audio,
    Txt,      // plain text file
    Lua,      // plain source, ".lua"
    LuaBytes, // enciphered chunk, ".luac"
    Mat,
    CSV,
    Texture,
    Config, // ".cfg"
    VideoClip,
    Asset,         // any other asset
    CueSheetAudio, // ".acb" with an optional ".awb"
    Unknown
};
