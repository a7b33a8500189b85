// What the download tests share: a folder, a content server, and files that it serves.
#pragma once
#include "engine/data/files.h"
#include "src/hotupdate/download/download_service.h"
#include "tools/publisher/content_server.h"

#include <gtest/gtest.h>

#include <filesystem>

// Bytes that differ everywhere.
inline std::string TestBytes(size_t size, int seed = 0)
{
    std::string bytes(size, '\0');
    // The cast keeps the low eight bits: with seed 0, index 0 gives 0 and index 1 gives 187. A
    // seed shifts every byte by the same amount, so seeds that differ by 256 give equal content.
    for (size_t i = 0; i < size; ++i)
        bytes[i] = char((i * 2654435761u >> 13) + size_t(seed));
    return bytes;
}

struct TestFile : IDownloadableObj {
    TestFile(std::string name, std::string content)
        : m_Name(std::move(name)), m_Content(std::move(content)), m_Md5(tessel::Digest::Md5Of(m_Content))
    {
    }
    std::string Name() const override { return m_Name; }
    // The digest is part of the served path, so the same name with other content is another file.
    // An empty name gives an empty long name, which the service must reject.
    std::string GetLongName() const override { return m_Name.empty() ? "" : tessel::Digest::Hex(m_Md5) + "@" + m_Name; }
    std::string GetBlockName() const override { return tessel::Digest::Hex(m_Md5).substr(0, 2); }
    int64_t Len() const override { return int64_t(m_Content.size()); }
    tessel::Md5 Md5() const override { return m_Md5; }
    tessel::Md5 ComputedMd5() const override { return m_Computed; }
    void SetComputedMd5(const tessel::Md5& digest) override { m_Computed = digest; }

    // The order matters: m_Md5 is computed from m_Content, which therefore has to be initialised
    // before it.
    std::string m_Name, m_Content;
    tessel::Md5 m_Md5, m_Computed{};
};

struct TestZip : TestFile, IUseStreamingDownload { // comes in fragments
    using TestFile::TestFile;
    std::string GetBlockName() const override { return ""; }
    int64_t InitDownloadedLen() const override { return m_Init; }
    void SetInitDownloadedLen(int64_t length) override { m_Init = length; }
    int64_t DownloadedLen() const override { return m_Now; }
    void SetDownloadedLen(int64_t length) override { m_Now = length; }
    int StreamFragmentSize() const override { return 4096; }
    bool HasFileInDisk() const override { return m_HasFile; }
    void SetHasFileInDisk(bool value) override { m_HasFile = value; }
    void Reset() override { m_HasFile = false, m_Init = 0, m_Now = 0; }
    // Atomic, so they may be read while another thread writes them. They also make a TestZip
    // impossible to copy, unlike a TestFile.
    std::atomic<int64_t> m_Init{0}, m_Now{0};
    std::atomic<bool> m_HasFile{false};
};

class DownloadTestBase : public testing::Test {
protected:
    DownloadTestBase()
    {
        tessel::Files::MakeFolder(m_Root + "/server");
        tessel::Files::MakeFolder(m_Root + "/client");
    }
    // Runs after the members of the derived fixture are gone, but before m_Server is destroyed.
    ~DownloadTestBase() override { tessel::Files::DeleteFolder(m_Root); }

    // Puts the content on the server only; nothing reaches the client folder until a run fetches
    // it. T must take a name and a content and have m_Content.
    template <class T>
    std::shared_ptr<T> Publish(std::string name, std::string content)
    {
        auto file = std::make_shared<T>(std::move(name), std::move(content));
        tessel::Files::WriteAtomic(m_Root + "/server/" + file->GetLongName(), file->m_Content);
        return file;
    }
    std::string PathOf(const IDownloadableObj& file) const
    {
        // Asks the manager for the path, so the tests follow its folder rule instead of repeating
        // it.
        return DownloadManager::PathOf(m_Root + "/client/", file);
    }
    bool IsThere(const TestFile& file) const { return tessel::Files::Read(PathOf(file)) == file.m_Content; }

    // The process id keeps test processes that run side by side apart. It must stay declared
    // before m_Server, which is built from it.
    const std::string m_Root =
        std::filesystem::temp_directory_path() / ("nalvora-download-" + std::to_string(::getpid()));
    ContentServer m_Server{m_Root + "/server"};
};
