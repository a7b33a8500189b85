// Unpacks one zip after the other on a thread of its own.
#pragma once
#include "src/hotupdate/firstapp/zip_info.h"
#include "src/resource/manifest/ab_manifest.h"

#include <set>
#include <thread>

namespace HotUpdate {

// What the workers share with their service. Any thread.
struct IUnZipSharedProxyInMultiThread {
    virtual ~IUnZipSharedProxyInMultiThread() = default;
    virtual int MaxRetryCount() const = 0; // of one entry, after the first try
    virtual void OnWriteOneFile() = 0;     // one more is there
    // After a failed write the disk gets a rest: `failed` for the worker it happened to, the others ask before they
    // write.
    virtual void Rest(bool failed) = 0;
    virtual bool IsStopping() const = 0;                      // give up at once
    virtual bool Fits(uint64_t bytes) const = 0;              // on the disk
    virtual const ABManifest::Sizes& WantedSizes() const = 0; // none: every entry is wanted
    // Two zips may hold the same entry, and it has one temporary file: the second worker waits for the first.
    virtual void ClaimFile(const std::string& target) = 0;
    virtual void ReleaseFile(const std::string& target) = 0;
};

class UnZipService;

class UnZipWorker {
public:
    UnZipWorker(int guid, UnZipService& service);
    ~UnZipWorker() { m_Thread.join(); }

    void Dispose(); // it ends after its current zip
    bool IsDisposed() const { return m_Disposed; }
    bool IsOver() const { return m_Over; }

    struct Result {
        std::string m_Error;        // empty: all is well
        bool m_IsBadZip = false;    // the zip's own fault: trying it again is no use
        uint64_t m_SpaceWanted = 0; // the size of an entry that did not fit
    };
    // Every entry that is wanted goes to its block folder below `outPath`, checked against the digest in its name.
    // Entries that are there stay untouched.
    static Result UnzipFileInBlocksWithMultiThread(const std::string& zipFilePath, const std::string& outPath,
                                                   IUnZipSharedProxyInMultiThread& shared,
                                                   std::set<std::string>& fileNamesInZip);

private:
    void Work();
    Result UnZip(IUnZippableObj& file);

    const int m_Guid;
    UnZipService& m_UnZipService;
    std::atomic<bool> m_Disposed{false}, m_Over{false};
    std::thread m_Thread;
};

} // namespace HotUpdate
