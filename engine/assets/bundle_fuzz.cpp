// The bytes of a bundle: its table, pictures, sprites and templates. src/boot/template_fuzz.cpp runs what is in them.
#include "engine/assets/bundle.h"
#include "engine/assets/image_file.h"
#include "engine/assets/register.h"
#include "engine/assets/texture.h"
#include "engine/data/digest.h"
#include "engine/scene/engine.h"
#include "tests/fixtures/fuzzing.h"

#include <cstring>

using namespace tessel;

namespace {

// The fuzzer would never guess the checksum of the table.
void MendChecksum(std::string& bytes)
{
    constexpr size_t kCountAt = 8, kChecksumAt = 12, kTableAt = 16, kRowWithoutName = 19;
    if (bytes.size() < kTableAt)
        return;
    uint32_t count;
    std::memcpy(&count, &bytes[kCountAt], sizeof count);
    size_t end = kTableAt;
    // A row is 19 bytes plus its name, whose length stands low byte first in the second and third
    // byte: 44 and 1 give 300, so that row takes 319. The loop also ends when too little is left
    // for a row, so a false count cannot make it read past the input.
    for (; count > 0 && end + kRowWithoutName <= bytes.size(); --count)
        end += kRowWithoutName + uint8_t(bytes[end + 1]) + 256 * uint8_t(bytes[end + 2]);
    // A long name may have put `end` past the last byte; substr then stops where the input does.
    const uint32_t checksum = Digest::Crc32(std::string_view(bytes).substr(kTableAt, end - kTableAt));
    std::memcpy(&bytes[kChecksumAt], &checksum, sizeof checksum);
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv)
{
    Engine::Start({.m_VirtualClock = true});
    RegisterAssets();
    const std::string picture = ImageFile::EncodePng({4, 4});
    const std::vector<PackEntry> entries{
        {AssetKind::Texture, "ui/a.png", picture},
        {AssetKind::Sprite, "a.sprite", R"({"Texture":{"asset":"a.png"},"Rect":[0,0,2,2]})"},
        {AssetKind::Atlas, "a.spriteatlas",
         R"({"Texture":{"asset":"a.png"},"Sprites":[{"Name":"b","Rect":[0,0,2,2]}]})"},
        {AssetKind::Template, "a.prefab",
         R"({"name":"A","layer":5,"children":[{"transform":{"LocalScale":[1,2,3]}}]})"},
        {AssetKind::Scene, "a.tessel", R"([{"template":"a.prefab","components":[{"type":"Transform"}]}])"},
        {AssetKind::Audio, "a.sound", R"({"Length":2})"},
        {AssetKind::Text, "a.txt", "text"}};
    // One seed holds all seven entries and seven more hold one each, so references that lead
    // nowhere are tried from the start.
    std::vector<std::string> seeds{PackFile::Write(entries)};
    for (const PackEntry& entry : entries)
        seeds.push_back(PackFile::Write({entry}));
    // 1e39 is beyond the range of a float.
    Fuzzing::Begin(argc, argv, seeds, {"\xFF\xD8\xFF", "\"asset\":", "\"part\":", "\"ref\":", "\"type\":", "1e39"});
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    std::string bytes(data, data + size);
    MendChecksum(bytes);
    const Fuzzing::MemoryFile file(bytes);
    // The address sanitizer does not see the end of a mapped file.
    if (const auto pack = PackFile::Open(file.Path()))
        for (const PackEntry& entry : pack->Entries()) {
            // An entry that began before the file would wrap to a huge number and fail the first
            // check. The second compares with what is left, as a sum could overflow: in 100 bytes,
            // an entry at 90 may have 10 bytes, not 11.
            const size_t at = entry.m_Bytes.data() - pack->Bytes().data();
            Fuzzing::Require(at <= size && entry.m_Bytes.size() <= size - at, "every content lies within the file");
            // The copy has memory of its own, so a decoder that reads on leaves it instead of
            // meeting the next entry unnoticed.
            if (entry.m_Kind == AssetKind::Texture)
                ImageFile::Decode(std::string(entry.m_Bytes));
        }
    if (Bundle* bundle = Bundle::Open(file.Path())) {
        bundle->LoadAll();
        for (const std::string& name : bundle->GetAssetNames())
            bundle->Load(AssetKind::Any, name);
        // Leaves no bundle open for the next input.
        bundle->Unload(true);
        Engine::RunFrame(); // frees what was destroyed
    }
    return 0;
}
