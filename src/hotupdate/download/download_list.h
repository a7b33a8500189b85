// What the downloaders work on: lists of files, and the resume state of those that come in fragments.
#pragma once
#include "src/resource/manifest/i_downloadable_obj.h"

#include <memory>
#include <vector>

using DownloadablePtr = std::shared_ptr<IDownloadableObj>;
using DownloadList = std::vector<DownloadablePtr>;

// A file that also implements this is appended to its temporary file as it comes, and goes on where it stopped. The
// lengths are read on the main thread while a download thread writes them.
struct IUseStreamingDownload {
    virtual ~IUseStreamingDownload() = default;
    virtual int64_t InitDownloadedLen() const = 0; // bytes that were on disk when the list was sized
    virtual void SetInitDownloadedLen(int64_t length) = 0;
    virtual int64_t DownloadedLen() const = 0; // bytes on disk now
    virtual void SetDownloadedLen(int64_t length) = 0;
    virtual int StreamFragmentSize() const = 0;
    virtual bool HasFileInDisk() const = 0; // whole: it is only digested and offered to the host
    virtual void SetHasFileInDisk(bool value) = 0;
    virtual void Reset() = 0; // forgets the above
};

uint64_t CalculateSize(const DownloadList& files);                  // bytes
uint64_t CalculateStreamingDownloadSize(const DownloadList& files); // without what was on disk already
