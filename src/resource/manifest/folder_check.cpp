/*
 * Sorts the files of the download folder by name, place, length and change time, and reads only
 * those that these leave in doubt. List fills the doubtful and unclaimed ones through Judge,
 * ReadDoubtful settles the former by digest, and Rest returns the paths of what is left over. The
 * reading threads share only the counter m_Next.
 */
#include "src/resource/manifest/folder_check.h"

#include "src/resource/manifest/ab_manifest.h"

#include <filesystem>
#include <sys/stat.h>

namespace fs = std::filesystem;

FolderCheck::FolderCheck(std::shared_ptr<const ManifestIndex> index, std::shared_ptr<const StreamList> shipped,
                         int64_t settled, std::set<std::string> keep)
    : m_Index(std::move(index)), m_Shipped(std::move(shipped)), m_Settled(settled), m_Keep(std::move(keep))
{
    for (const FileMeta& meta : m_Index->m_Entries->m_FileMetas) {
        m_WasMarked.push_back(meta.IsInLocalHotUpdateDir());
        m_IsRight.push_back(meta.IsInLocalHotUpdateDir() && meta.IsPatch()); // whoever loads patches looks after them
    }
}

void FolderCheck::List()
{
    std::error_code error;
    const std::string root = ResourceConfig::ABPath();
    fs::recursive_directory_iterator file(root, error);
    for (; !error && file != fs::recursive_directory_iterator(); file.increment(error)) {
        const std::string path = file->path().string();
        struct stat facts {};
        // The change time, unlike the modification time, cannot simply be set back by whoever
        // writes the file.
        if (::stat(path.c_str(), &facts) == 0 && S_ISREG(facts.st_mode))
            Judge(path, file->path().filename().string(), facts.st_size, facts.st_ctim.tv_sec);
    }
    m_IsComplete = !error;
}

void FolderCheck::Judge(const std::string& path, const std::string& name, int64_t size, int64_t changed)
{
    const bool isOwn = name == ResourceConfig::s_ManifestName || name == ResourceConfig::s_ManifestTmp ||
                       name == ResourceConfig::s_StreamName;
    if (isOwn || ABManifest::CheckRubbishFile(name))
        return;
    const auto key = LongNameCompose::MakeFromString(name);
    const FileMeta* meta = key ? m_Index->Find(key->Name) : nullptr;
    // Length is compared before any reading: 1 byte where the entry announces 40 is unclaimed at
    // once.
    if (!meta || meta->LongNameCompose() != *key || (m_Shipped && m_Shipped->Contains(*key)) || size != meta->Len() ||
        path != ResourceConfig::ABPath() + "/" + meta->GetBlockName() + "/" + name) {
        if (!m_Keep.contains(name))
            m_Unclaimed.push_back(path);
        return;
    }
    const size_t entry = m_Index->IndexOf(*meta);
    // A marked patch is right since the constructor, so even a young one falls through all three
    // branches and is neither read nor given up.
    if (m_WasMarked[entry] && changed < m_Settled)
        m_IsRight[entry] = true;
    else if (!meta->IsPatch())
        m_Doubtful.push_back({path, entry});
    else if (!m_IsRight[entry])
        m_Unclaimed.push_back(path); // it counts once it is in the list of those to load
}

void FolderCheck::ReadDoubtful()
{
    // The atomic step hands each index to one thread only.
    for (size_t i; (i = m_Next++) < m_Doubtful.size();) {
        const auto& [path, entry] = m_Doubtful[i];
        m_IsRight[entry] = tessel::Digest::Md5OfFile(path) == m_Index->m_Entries->m_FileMetas[entry].Md5();
    }
}

std::vector<std::string> FolderCheck::Rest() const
{
    std::vector<std::string> paths = m_Unclaimed;
    // m_Keep is not asked here: a file that fails its entry's digest goes even if its name was to
    // be kept.
    for (const auto& [path, entry] : m_Doubtful)
        if (!m_IsRight[entry])
            paths.push_back(path);
    return paths;
}
