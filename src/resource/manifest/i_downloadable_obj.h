// A file that can be downloaded: an entry of the resource manifest, or a first-application zip.
#pragma once
#include "engine/data/digest.h"

#include <cstdint>
#include <string>

struct IDownloadableObj {
    virtual ~IDownloadableObj() = default;
    virtual std::string Name() const = 0;
    virtual std::string GetLongName() const = 0;  // 32 digits of the digest, "@", name
    virtual std::string GetBlockName() const = 0; // the folder it is stored in: the first two digits
    virtual int64_t Len() const = 0;
    virtual tessel::Md5 Md5() const = 0;         // as announced
    virtual tessel::Md5 ComputedMd5() const = 0; // of the bytes that came
    virtual void SetComputedMd5(const tessel::Md5& digest) = 0;
};
