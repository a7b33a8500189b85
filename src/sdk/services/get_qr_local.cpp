/*
 * Draws text as QR pictures, reads pictures back into text, and encrypts or escapes such text for
 * the scripts. The drawing calls share Draw, which gives none for text that is too short or too
 * long, and each caller turns that into an empty texture or a line in the log. Saving and picking
 * go through the Java gallery, which answers by a listener proxy. A picked picture passes from
 * that proxy through ReadPicked and Decode, and its text is posted to the main thread for the
 * script's callback.
 */
#include "src/sdk/services/get_qr_local.h"

#include "engine/core/log.h"
#include "engine/core/main_thread.h"
#include "engine/data/digest.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "engine/device/android.h"
#include "src/app/app_config.h"

#define ZX_USE_UTF8
#include <ZXing/BarcodeFormat.h>
#include <ZXing/BitMatrix.h>
#include <ZXing/MultiFormatWriter.h>
#include <ZXing/ReadBarcode.h>

using tessel::Color32;
using tessel::Pixels;

namespace {

// The size asked of the encoder, of the empty texture and of the sprite's rectangle; the three
// must agree.
constexpr int kSize = 256;
constexpr const char* kNothingPicked = "-2";

void Say(const std::string& text)
{
    tessel::Log::Write(tessel::LogKind::Message, text);
}

// One character is too little to be worth a code.
std::optional<Pixels> Draw(const std::string& message, const std::string& failure)
{
    // Length is counted in UTF-16 units, not bytes: "a" and "你" both count 1 and are refused,
    // though the second takes three bytes in UTF-8.
    auto code = tessel::ToUtf16(message).size() > 1 ? GetQR_Local::Encode(message, kSize, kSize) : std::nullopt;
    if (!code)
        Say(failure);
    return code;
}

tessel::Texture* TextureOf(const std::optional<Pixels>& code) // an empty one for none
{
    auto* texture = new tessel::Texture;
    // The picture for none is transparent but still 256 x 256, so CreatQR_sprite can cut its full
    // rectangle from it.
    texture->LoadImage(tessel::ImageFile::EncodePng(code.value_or(Pixels(kSize, kSize, Color32(0, 0, 0, 0)))));
    return texture;
}

} // namespace

std::optional<Pixels> GetQR_Local::Encode(const std::string& textForEncoding, int width, int height)
{
    // Starts all white, so the loop below writes only the dark modules.
    Pixels pixels(width, height, Color32(255, 255, 255));
    try {
        auto writer = ZXing::MultiFormatWriter(ZXing::BarcodeFormat::QRCode).setEncoding(ZXing::CharacterSet::UTF8);
        const ZXing::BitMatrix code = writer.encode(textForEncoding, width, height);
        // The matrix can differ in size from what was asked, so the smaller bound keeps each write
        // inside the pixels. With a width of 256, x = 5 and y = 2 land at index 517.
        for (int y = 0; y < std::min(height, code.height()); ++y)
            for (int x = 0; x < std::min(width, code.width()); ++x)
                if (code.get(x, y))
                    pixels.m_Colors[size_t(y) * width + x] = Color32(0, 0, 0);
    } catch (const std::exception& e) { // longer than any code can hold
        tessel::Log::Error(std::string("The text makes no QR code: ") + e.what());
        return std::nullopt;
    }
    return pixels;
}

QOVA::Text GetQR_Local::Decode(const Pixels& picture)
{
    // The view borrows the picture's memory without copying it, and RGBX skips the fourth byte, so
    // transparency plays no part in reading.
    const ZXing::ImageView view(reinterpret_cast<const uint8_t*>(picture.m_Colors.data()), picture.m_Width,
                                picture.m_Height, ZXing::ImageFormat::RGBX);
    const auto code = ZXing::ReadBarcode(view, ZXing::DecodeHints().setFormats(ZXing::BarcodeFormat::QRCode));
    return code.isValid() ? QOVA::Text(code.text()) : std::nullopt;
}

tessel::Texture* GetQR_Local::CreatQR_texture(const std::string& message)
{
    return TextureOf(Draw(message, "生成二维码失败 = " + std::to_string(tessel::ToUtf16(message).size())));
}

tessel::Sprite* GetQR_Local::CreatQR_sprite(const std::string& message)
{
    return new tessel::Sprite(TextureOf(Draw(message, "生成二维码失败")), {0, 0, kSize, kSize}, tessel::Vec2(0));
}

void GetQR_Local::SaveFile(const std::string& message)
{
    const auto code = Draw(message, "生成二维码失败");
    if (!code)
        return Say("二维码保存失败");
    const std::string png = tessel::ImageFile::EncodePng(*code);
    const std::string name = tessel::Digest::Md5Hex(message) + ".png"; // another code does not replace this one
    // Runs when the platform answers, perhaps after SaveFile has returned, so it captures nothing.
    // An answer without arguments counts as a failure.
    tessel::JavaProxy done("GalleryListener", [](const std::string&, const tessel::List& arguments) {
        Say(!arguments.empty() && arguments[0].To<bool>() ? "二维码保存成功" : "二维码保存失败");
        return tessel::Value();
    });
    try {
        tessel::JavaObject::Class("Gallery").Call("saveImage", {"Velmirra", name, png, done});
    } catch (const std::exception& e) {
        Say("二维码保存失败");
        tessel::Log::Error(e.what());
    }
}

namespace {

// What the player has picked. None: there is no code in it, or no picture that can be read.
QOVA::Text ReadPicked(const std::string& path)
{
    // An empty path means that the player chose nothing, which scripts must be able to tell from a
    // picture without a code.
    if (path.empty())
        return kNothingPicked;
    Say("Image path: " + path);
    const auto bytes = tessel::Files::Read(path);
    const auto picture = bytes ? tessel::ImageFile::Decode(*bytes) : std::nullopt;
    if (!picture) {
        Say("Couldn't load texture from " + path);
        return std::nullopt;
    }
    const QOVA::Text text = GetQR_Local::Decode(*picture);
    Say("readfile content length =" + std::to_string(text.value_or("").size())); // it may be a way into an account
    return text;
}

} // namespace

void GetQR_Local::ReadFile(const tessel::Delegate<void(QOVA::Text)>& func)
{
    // Both the picker's answer and the failure below go through here, so the callback runs on the
    // main thread whichever thread found the text. An empty callback is allowed.
    const auto answer = [func](const QOVA::Text& text) {
        tessel::MainThread::Post([func, text] {
            if (func)
                func(text);
        });
    };
    // The picker answers on a thread of the platform, which may as well look for the code: a photograph takes a while.
    tessel::JavaProxy picked("GalleryListener", [answer](const std::string&, const tessel::List& arguments) {
        answer(ReadPicked(arguments.empty() ? "" : arguments[0].To<std::string>()));
        return tessel::Value();
    });
    try {
        tessel::JavaObject::Class("Gallery").Call("pickImage", {"请选择二维码图片", "image/*", picked});
    } catch (const std::exception& e) {
        tessel::Log::Error(e.what());
        answer(std::nullopt);
    }
}

// AES-256 needs a key of exactly 32 bytes, so a value from the settings must have that length.
std::string GetQR_Local::Key()
{
    return AppConfig::Setting("QRCodeKey", "Tq7#mW2!vR9$kP4&xL6*hN3@bJ8%cF5^");
}
// One AES block, so 16 bytes.
std::string GetQR_Local::IV()
{
    return AppConfig::Setting("QRCodeIV", "Hz4!pQ8#wK2$nM6&");
}

QOVA::Text GetQR_Local::Encrypt(const std::string& plainStr)
{
    auto bytes = tessel::Digest::AesEncrypt(Key(), IV(), plainStr);
    return bytes ? QOVA::Text(tessel::Digest::ToBase64(*bytes)) : std::nullopt;
}

QOVA::Text GetQR_Local::Decrypt(const std::string& encryptStr)
{
    // Failure has two forms: text that is no Base64 throws, while bytes that cannot be decrypted
    // give none. "AAAA" is valid Base64 for three bytes, less than a block of 16, and gives none.
    const auto bytes = tessel::Digest::FromBase64(encryptStr);
    if (!bytes)
        throw std::invalid_argument("GetQR_Local.Decrypt: the text is no Base64");
    return tessel::Digest::AesDecrypt(Key(), IV(), *bytes);
}

std::string GetQR_Local::StringToUnicode(const std::string& str)
{
    std::string text;
    // Plain letters are escaped too. A character outside the basic plane becomes two escapes,
    // which UnicodeToString joins again because it collects all units before converting them.
    for (char16_t unit : tessel::ToUtf16(str))
        text += tessel::Format("\\u{0:X4}", int(unit));
    return text;
}

namespace {

// The unit that an escape stands for. `at` is behind its backslash, and then behind the escape.
char16_t Unescape(const std::u16string& text, size_t& at)
{
    // The strings run in parallel: "n" is at index 4 of the first, and index 4 of the second is
    // the line feed.
    constexpr std::u16string_view kLetters = u"abefnrtv", kMeant = u"\a\b\x1b\f\n\r\t\v";
    const char16_t kind = text[at++];
    const size_t digits = kind == u'u' ? 4 : kind == u'x' ? 2 : 0;
    const std::string number = tessel::ToUtf8(std::u16string_view(text).substr(at, digits));
    if (const auto code = number.size() == digits ? tessel::ToNumber<uint16_t>(number, 16) : std::nullopt) {
        at += digits;
        return char16_t(*code);
    }
    const auto isOctal = [](char16_t unit) { return unit >= u'0' && unit <= u'7'; };
    // "\1034" takes 1, 0 and 3, which is 67 or "C", and leaves the 4 as text. "\777" is 511 and is
    // cut to 255.
    if (isOctal(kind)) { // up to three digits; the code is a byte
        unsigned code = kind - u'0';
        for (int more = 2; more > 0 && at < text.size() && isOctal(text[at]); --more)
            code = code * 8 + (text[at++] - u'0');
        return char16_t(code & 0xFF);
    }
    if (kind == u'c' && at < text.size() && text[at] < 128 && std::isalpha(text[at])) // "\cA", a control character
        return text[at++] & 0x1F;
    const size_t letter = kLetters.find(kind);
    return letter == kLetters.npos ? kind : kMeant[letter]; // "\\", "\." and the like stand for themselves
}

} // namespace

std::string GetQR_Local::UnicodeToString(const std::string& source)
{
    std::u16string units;
    const std::u16string text = tessel::ToUtf16(source);
    for (size_t at = 0; at < text.size();) {
        const char16_t unit = text[at++];
        // A backslash at the very end has nothing behind it and is kept, so Unescape can count on
        // at least one unit to read.
        units += unit == u'\\' && at < text.size() ? Unescape(text, at) : unit;
    }
    return tessel::ToUtf8(units);
}

// `colors`: as a texture gives them, the bottom row first.
static QOVA::Text DecodeColors(const std::vector<tessel::Color32>& colors, int width, int height)
{
    // The size is multiplied as size_t, since the product of two large ints could overflow. A
    // wrong count must stop here, or the copy below would run past the colours.
    if (width < 1 || height < 1 || colors.size() != size_t(width) * size_t(height))
        throw std::invalid_argument(
            tessel::Format("{0} colours are no picture of {1} x {2}", colors.size(), width, height));
    Pixels picture(width, height);
    // Turns the rows over: with a height of 3, row 0 goes to 2, row 1 stays and row 2 goes to 0.
    for (size_t row = 0; row < size_t(height); ++row)
        std::copy_n(&colors[row * width], width, &picture.m_Colors[(height - 1 - row) * width]);
    return GetQR_Local::Decode(picture);
}

void DescribeQrCodes()
{
    using Q = GetQR_Local;
    tessel::Describe<Q>("GetQR_Local")
        .New<>()
        .Static("CreatQR_texture", &Q::CreatQR_texture)
        .Static("CreatQR_sprite", &Q::CreatQR_sprite)
        .Static("SaveFile", &Q::SaveFile)
        .Static("ReadFile", &Q::ReadFile)
        .Static(
            "ReadFile",
            +[] {
                // Opens the picker with no callback and returns "-2" at once, without waiting for
                // the player.
                Q::ReadFile({});
                return kNothingPicked;
            }) // what is picked later is only looked at
        .Static("Decode", DecodeColors)
        .Static("Encrypt", &Q::Encrypt)
        .Static("Decrypt", &Q::Decrypt)
        .StaticProperty("Key", &Q::Key)
        .StaticProperty("IV", &Q::IV)
        .Static("StringToUnicode", &Q::StringToUnicode)
        .Static("UnicodeToString", &Q::UnicodeToString);
}
