// Whole zips from files and folders, and back. Works on the calling thread.
#pragma once
#include "engine/data/zip.h"

#include <string>
#include <vector>

struct ZipHelper {
    // Asked and told about each entry; each callback may be none.
    struct Callback {
        virtual ~Callback() = default;
        virtual bool OnPre(const std::string& entry)
        {
            (void)entry;
            return true;
        } // false: leave it out, a folder with its content
        virtual void OnPost(const std::string& entry) { (void)entry; }
        virtual void OnFinished(bool result) { (void)result; }
    };

    // False when it is damaged, or an entry leads out of the folder; what came before that stays.
    static bool UnzipFile(const std::string& pZipFilePath, const std::string& pOutPath,
                          const std::string& pPassword = "", Callback* pCB = nullptr);
    static bool UnzipBytes(std::string_view pFileBytes, const std::string& pOutPath, const std::string& pPassword = "",
                           Callback* pCB = nullptr);
    // Files and folders side by side. Level 0 (stored) … 9.
    static bool Zip(const std::vector<std::string>& pFileOrDirArray, const std::string& pZipFilePath,
                    const std::string& pPassword = "", Callback* pCB = nullptr, int pZipLevel = 6,
                    bool useLastWriteTime = false);

    static std::string GetDirName(const std::string& pPath); // "c/" of an existing folder "a/b/c/", else empty

private:
    static bool Unzip(tessel::ZipReader* zip, const std::string& reason, const std::string& pOutPath, Callback* pCB);
};
