// One entry of the resource manifest: a bundle or a loose file. Its texts lie in the manifest's own text, so that an
// entry is held by a FileMetaPtr, which keeps that text alive, also after the manifest took over a newer one.
#pragma once
#include "src/resource/manifest/i_downloadable_obj.h"
#include "src/resource/manifest/long_name_compose.h"
#include "src/resource/settings/resource_config.h"

#include <algorithm>
#include <memory>

class FileMeta : public IDownloadableObj {
public:
    explicit FileMeta(::LongNameCompose key = {}) : m_Key(key) {}

    std::string Name() const override { return std::string(m_Key.Name); }
    std::string GetLongName() const override { return m_Key.ToString(); }
    std::string GetBlockName() const override { return tessel::Digest::Hex(m_Key.MD5UInt.Bytes()).substr(0, 2); }
    int64_t Len() const override { return m_Len; }
    tessel::Md5 Md5() const override { return m_Key.MD5UInt.Bytes(); }
    tessel::Md5 ComputedMd5() const override { return {}; } // entries are not resumable: nobody computes it
    void SetComputedMd5(const tessel::Md5&) override {}

    const ::LongNameCompose& LongNameCompose() const { return m_Key; }
    bool IsMd5Same(const FileMeta& other) const { return m_Key == other.m_Key; }
    template <class F>
    void EachFile(F&& f) const // f(name) for the names in the bundle, or the loose file's own
    {
        for (size_t begin = 0, end = 0; begin < m_Files.size(); begin = end + 1) {
            end = std::min(m_Files.find('*', begin), m_Files.size());
            f(m_Files.substr(begin, end - begin));
        }
    }

    // Bits of the manifest, counted from 1.
    bool GetFlag(int bit) const { return m_flag >> (bit - 1) & 1; }
    void SetFlag(int bit, bool value)
    {
        m_flag = static_cast<uint16_t>(value ? m_flag | 1 << (bit - 1) : m_flag & ~(1 << (bit - 1)));
    }
    // The download folder holds a verified copy, which is used instead of the package's.
    bool IsLoaded() const { return GetFlag(2) || ResourceConfig::s_NoLoading; }
    void SetIsLoaded(bool value) { SetFlag(2, value); }
    bool IsAB() const { return GetFlag(3); } // else a loose file
    void SetIsAB(bool value) { SetFlag(3, value); }
    bool IsLua() const { return GetFlag(4); }
    bool IsHotUpdateNecessary() const { return GetFlag(5); }  // needed before the game starts
    bool IsInLocalHotUpdateDir() const { return GetFlag(6); } // it was downloaded
    void SetIsInLocalHotUpdateDir(bool value) { SetFlag(6, value); }
    bool IsPatch() const { return GetFlag(7); }          // of the scripts' hot patches
    bool IsInFirstAppZips() const { return GetFlag(8); } // it comes in the zips of the first start

    std::string_view m_Files; // joined by "*"
    uint32_t m_Len = 0;       // bytes
    uint16_t m_flag = 0;
    uint16_t m_ActivityID = 0;  // 0: of none
    uint8_t m_Offset = 0;       // where the bundle begins in its file
    uint8_t m_LanguageType = 0; // place in the manifest's list of languages

private:
    ::LongNameCompose m_Key;
};
using FileMetaPtr = std::shared_ptr<FileMeta>;
