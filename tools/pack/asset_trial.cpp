/*
 * Makes every asset of the given sources in memory and turns what the engine logs meanwhile into
 * complaints with file and line. The constructor files each source under the names it can be asked
 * for by. Run then puts its own asset finder and log handler in place, makes the items one by one,
 * and restores what was there. Making one asset can ask for another, which is then made first, and
 * a stack of the items in the making tells which file a log entry belongs to. The items point at
 * the sources, which must outlive the trial.
 */
#include "tools/pack/asset_trial.h"

#include "engine/assets/assets.h"
#include "engine/assets/sprite.h"
#include "engine/core/log.h"
#include "engine/data/text.h"
#include "engine/scene/template.h"
#include "tools/pack/asset_source.h"
#include "tools/pack/complaint.h"

#include <algorithm>
#include <cctype>
#include <deque>
#include <filesystem>
#include <map>
#include <set>

using tessel::Asset, tessel::Lower;

namespace {

class AssetTrial {
public:
    explicit AssetTrial(const std::vector<SourceFile>& files)
    {
        for (const SourceFile& file : files) {
            const std::string& path = file.m_Path;
            // In "localization/de/bundles/ui/Shop.prefab" the folder begins at 16, the bundle's
            // name at 24 and the asset's name at 27. Paths outside of bundles and builtin are left
            // out.
            const size_t folder = path.starts_with("localization/") ? path.find('/', 13) + 1 : 0;
            if (path.compare(folder, 8, "bundles/") == 0)
                Add(file, path.find('/', folder + 8) + 1);
            else if (path.starts_with("builtin/"))
                Add(file, 8);
        }
    }

    std::vector<std::string> Run()
    {
        // These hooks are static and serve the whole process. The finder and the handler capture
        // this object, so they must be gone before it is.
        const bool printed = std::exchange(tessel::Log::s_Print, false);
        const auto finder =
            std::exchange(tessel::Template::s_FindAsset,
                          [this](const std::string& name, const std::string& part) { return Find(name, part); });
        const tessel::Event<const tessel::LogEntry&>::Handler hear(
            [this](const tessel::LogEntry& entry) { Note(entry); });
        tessel::Log::s_OnEntry.Add(hear);
        for (Item& item : m_Items)
            Make(item);
        tessel::Log::s_OnEntry.Remove(hear);
        tessel::Template::s_FindAsset = finder;
        tessel::Log::s_Print = printed;
        return std::move(m_Faults);
    }

private:
    struct Item {
        const SourceFile* m_File;
        std::string m_Folder; // of its bundle
        bool m_Begun = false;
        tessel::Ref<Asset> m_Asset = nullptr;
    };

    void Add(const SourceFile& file, size_t nameAt)
    {
        Item& item = m_Items.emplace_back(Item{&file, file.m_Path.substr(0, nameAt)});
        const std::string path = Lower(file.m_Path.substr(nameAt));
        // "icons/Coin.png" can be found as "icons/coin.png", "coin.png" and "icons/coin". The set
        // drops doubles, as for a file in no subfolder, whose first two names are equal.
        for (const std::string& name :
             std::set{path, path.substr(path.rfind('/') + 1), path.substr(0, path.rfind('.'))})
            m_Names.emplace(name, &item);
    }

    Asset* Make(Item& item)
    {
        // Marked before the work begins, so each item is made at most once. Assets that need each
        // other in a circle get null for the one still in the making, instead of recursing without
        // end.
        if (!std::exchange(item.m_Begun, true)) {
            m_Making.push_back(&item);
            if (const auto kind = AssetSource::KindOf(item.m_File->m_Path)) {
                item.m_Asset = tessel::Assets::Make(*kind, NameOf(item), item.m_File->m_Bytes);
            } else {
                // A .wav has no kind of its own in KindOf, so its stored form is made first, as
                // for a bundle.
                const AssetSource sound(*item.m_File);
                item.m_Asset = tessel::Assets::Make(sound.m_Kind, NameOf(item), sound.m_Bytes);
            }
            m_Making.pop_back();
        }
        return item.m_Asset.Get();
    }

    tessel::Object* Find(const std::string& name, const std::string& part)
    {
        const auto [first, last] = m_Names.equal_range(Lower(name));
        if (first == last)
            return nullptr;
        // Several bundles may have an asset of the same name. The one in the bundle of the asset
        // being made is preferred, otherwise the first that was added is taken.
        const auto beside = std::find_if(first, last, [&](auto& named) {
            return !m_Making.empty() && named.second->m_Folder == m_Making.back()->m_Folder;
        });
        Asset* asset = Make(*(beside == last ? first : beside)->second);
        const auto* atlas = part.empty() ? nullptr : dynamic_cast<tessel::SpriteAtlas*>(asset);
        // A part can only be found in an atlas; asked of another kind of asset, it gives null.
        return part.empty() ? asset : atlas ? atlas->Get(part) : nullptr;
    }

    // "Template "Shop", /Shop/Buy: nothing stands at "Till"" becomes a line of its file.
    void Note(const tessel::LogEntry& entry)
    {
        if (entry.m_Kind == tessel::LogKind::Message || m_Making.empty())
            return;
        const SourceFile& file = *m_Making.back()->m_File;
        std::string text = entry.m_Text;
        const std::string title = "\"" + NameOf(*m_Making.back()) + "\"";
        // Cuts the kind and title off the front: in the example above the title is found at 9, and
        // the text goes on from "/Shop/Buy". The limit of 12 keeps a later mention of the same
        // name from being taken for the title.
        if (const size_t at = text.find(title); at != text.npos && at < 12)
            text.erase(0, std::min(text.find_first_not_of(",: ", at + title.size()), text.size()));
        m_Faults.push_back(
            Complaint(file, LineAbout(file.m_Bytes, text), text.starts_with("top: ") ? text.substr(5) : text));
    }

    // Where the path of the text's object leads, the first of the lines that have the most of its words; 0: none has
    // any.
    static int LineAbout(const std::string& json, std::string text)
    {
        size_t begin = 0;
        if (const size_t colon = text.find(": "); text.starts_with('/') && colon != text.npos) {
            // Each name is sought behind the one before it, so "Buy" is the first after "Shop". A
            // name that is not found leaves the place where it was.
            for (const std::string& name : tessel::Split(text.substr(1, colon - 1), '/'))
                if (const size_t at = json.find('"' + name + '"', begin); at != json.npos)
                    begin = at;
            text.erase(0, colon);
        }
        // These endings offer other names, whose words would draw the search to the wrong lines.
        for (const char* hint : {"; did you mean", "; there are", "; there is only"})
            text.erase(std::min(text.find(hint), text.size()));
        std::set<std::string> words;
        std::string word;
        // The added space ends the last word. Words are kept in quotes, so that Till matches only
        // the complete JSON string "Till" and no part of a longer one.
        for (const char c : text + " ")
            if (std::isalnum(static_cast<unsigned char>(c)) ||
                std::string_view("_.-/").find(c) != std::string_view::npos)
                word += c;
            else if (!word.empty())
                words.insert('"' + std::exchange(word, "") + '"');
        size_t best = begin;
        // With a path, its own line is the answer until a line with at least one word beats it; -1
        // stands for no place at all. Only a higher count replaces the best, so the first of equal
        // lines wins.
        int most = begin > 0 ? 0 : -1;
        for (size_t at = json.rfind('\n', begin) + 1; at < json.size();) { // npos + 1 is the start
            const size_t end = std::min(json.find('\n', at), json.size());
            const std::string_view line = std::string_view(json).substr(at, end - at);
            const int count =
                int(std::ranges::count_if(words, [&](auto& each) { return line.find(each) != line.npos; }));
            if (count > std::max(most, 0)) {
                most = count;
                best = at;
            }
            at = end + 1;
        }
        return most < 0 ? 0 : 1 + int(std::count(json.begin(), json.begin() + ptrdiff_t(best), '\n'));
    }

    // Both the name given to the engine and the title that Note looks for in its messages, so the
    // two must stay the same.
    static std::string NameOf(const Item& item) { return std::filesystem::path(item.m_File->m_Path).stem(); }

    // A deque, because adding to its end leaves earlier items where they are, and the names and
    // the stack hold pointers to them.
    std::deque<Item> m_Items;
    std::multimap<std::string, Item*> m_Names;
    std::vector<Item*> m_Making; // one needs the next
    std::vector<std::string> m_Faults;
};

} // namespace

// Faults come in the order they were logged, so those of an asset that another one needed can
// stand before its turn in the files.
std::vector<std::string> FaultsOfAssets(const std::vector<SourceFile>& files)
{
    return AssetTrial(files).Run();
}
