/*
 * Keeps the open bundles in a list, oldest first, which the constructor adds to and OnDying takes
 * from, and searches it for assets that others refer to. Opening looks for the same path in the
 * list, then opens the file, then compares the checksum, and logs the first of these that fails.
 * The asynchronous calls run the plain ones later; loading holds its bundle by a Ref, so a bundle
 * that dies first gives an empty result.
 */
#include "engine/assets/bundle.h"

#include "engine/assets/assets.h"
#include "engine/core/log.h"
#include "engine/data/digest.h"

#include <algorithm>

namespace tessel {

namespace {
std::vector<Bundle*> s_Open;
}

Bundle::Bundle(std::string path, std::shared_ptr<const PackFile> pack) : m_Assets(std::move(pack))
{
    m_Name = std::move(path);
    s_Open.push_back(this);
}

Bundle* Bundle::Open(const std::string& path, uint32_t checksum, uint64_t offset)
{
    auto fail = [&](const std::string& reason) {
        Log::Error("Bundle " + path + ": " + reason);
        return nullptr;
    };
    // Paths are compared as text, so two spellings of one file count as two. A bundle that was set
    // aside does not count, which lets a newer one open under the same path.
    if (std::ranges::any_of(s_Open, [&](Bundle* open) { return open->m_Name == path && !open->m_Aside; }))
        return fail("it is open already");
    std::string reason;
    auto pack = PackFile::Open(path, offset, &reason);
    if (!pack)
        return fail(reason);
    if (checksum && Digest::Crc32(pack->Bytes()) != checksum)
        return fail("its checksum differs");
    return new Bundle(path, std::move(pack));
}

std::shared_ptr<Operation<Bundle*>> Bundle::OpenAsync(std::string path, uint32_t checksum, uint64_t offset,
                                                      std::string language)
{
    return Assets::Later<Bundle*>([path = std::move(path), checksum, offset, language = std::move(language)] {
        Bundle* bundle = Open(path, checksum, offset);
        if (bundle)
            bundle->SetLanguage(language); // others may look into it before whoever waits for it goes on
        return bundle;
    });
}

std::shared_ptr<Operation<Asset*>> Bundle::LoadAsync(AssetKind kind, std::string name)
{
    return Assets::Later<Asset*>(
        [self = Ref<Bundle>(this), kind, name = std::move(name)] { return self ? self->Load(kind, name) : nullptr; });
}

std::shared_ptr<Operation<std::vector<Ref<Asset>>>> Bundle::LoadAllAsync()
{
    return Assets::Later<std::vector<Ref<Asset>>>([self = Ref<Bundle>(this)] {
        const std::vector<Asset*> all = self ? self->LoadAll() : std::vector<Asset*>();
        return std::vector<Ref<Asset>>(all.begin(), all.end());
    });
}

void Bundle::Unload(bool objectsToo)
{
    // Must come before DestroyNow: OnDying releases with true, so assets that are to stay have to
    // leave the table first.
    m_Assets.Release(objectsToo);
    DestroyNow(this);
}

void Bundle::SetAside(const std::vector<Bundle*>& bundles)
{
    static int s_Times = 0;
    // Raised before use, so the first group gets 1 and 0 keeps meaning not set aside.
    ++s_Times;
    for (Bundle* bundle : bundles)
        bundle->m_Aside = s_Times;
}

void Bundle::OnDying()
{
    m_Assets.Release(true);
    std::erase(s_Open, this);
}

std::vector<std::string> Bundle::OpenNames()
{
    std::vector<std::string> names;
    for (Bundle* bundle : s_Open)
        names.push_back(bundle->m_Name);
    return names;
}

std::vector<std::string_view> Bundle::FilesInOpen()
{
    std::vector<std::string_view> names;
    for (const Bundle* bundle : s_Open)
        bundle->m_Assets.ListFiles(names);
    return names;
}

Asset* Bundle::FindInOpen(AssetKind kind, const std::string& key)
{
    const auto found = std::ranges::find(s_Open, AssetTable::Making(), [](Bundle* open) { return &open->m_Assets; });
    const Bundle* asks = found == s_Open.end() ? nullptr : *found;
    auto isNear = [&](const Bundle& open) {
        // When no bundle asks, one with any language is near, and those for all languages come
        // after it.
        return asks ? open.m_Language == asks->m_Language : !open.m_Language.empty();
    };
    // Without a value, `aside` matches every bundle, as each is compared with its own number. The
    // index is checked again because Find may make an asset, and the list may have shrunk by the
    // next step.
    auto find = [&](std::optional<int> aside) -> Asset* {
        // The newest goes first: an old one may still hold what an update has moved into another.
        for (bool near : {true, false})
            for (size_t i = s_Open.size(); i-- > 0;)
                if (i < s_Open.size() && s_Open[i]->m_Aside == aside.value_or(s_Open[i]->m_Aside) &&
                    isNear(*s_Open[i]) == near)
                    if (Asset* asset = s_Open[i]->m_Assets.Find(kind, key))
                        return asset;
        return nullptr;
    };
    // A bundle of group 2 looks in group 2, then in those not set aside, then in all. One that was
    // not set aside skips the first step.
    Asset* asset = asks && asks->m_Aside ? find(asks->m_Aside) : nullptr;
    if (!asset)
        asset = find(0);
    return asset ? asset : find(std::nullopt); // nobody has opened the newer one yet
}

void Bundle::UnloadAll()
{
    while (!s_Open.empty())
        s_Open.back()->Unload(true);
}

} // namespace tessel
