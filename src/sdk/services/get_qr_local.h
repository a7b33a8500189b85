// QR codes for the scripts: drawn, saved to the gallery, read from a picture there, and their text disguised.
#pragma once
#include "engine/assets/image_file.h"
#include "engine/assets/sprite.h"
#include "src/sdk/adapter/adapter.h"

struct GetQR_Local {
    static tessel::Texture* CreatQR_texture(const std::string& message); // 256 x 256
    static tessel::Sprite* CreatQR_sprite(const std::string& message);
    static void SaveFile(const std::string& message);
    // The player picks a picture. "-2": none was picked; none: no code can be read from it, or there is no gallery.
    static void ReadFile(const tessel::Delegate<void(QOVA::Text)>& func);

    // None when the text is longer than any code can hold.
    static std::optional<tessel::Pixels> Encode(const std::string& textForEncoding, int width, int height);
    static QOVA::Text Decode(const tessel::Pixels& picture);

    // AES-256-CBC as Base64. Codes of other clients are read only with the same key and vector, which are settings.
    static QOVA::Text Encrypt(const std::string& plainStr);
    static QOVA::Text Decrypt(const std::string& encryptStr); // throws for a text that is no Base64
    static std::string Key(), IV();

    static std::string StringToUnicode(const std::string& str);    // "\u0041"
    static std::string UnicodeToString(const std::string& source); // and what else a backslash stands for
};

void DescribeQrCodes();
