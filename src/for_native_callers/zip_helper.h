// Whole zips from files and folders, and back. Works on the calling thread.
#pragma once
#include "engine/data/zip.h"

#include <iosfwd>
#include <string>
#include <vector>

struct ZipHelper {
    // Asked and told about each entry, by its name in the zip. False leaves it out, a folder with its content.
    struct ZipCallback {
        virtual ~ZipCallback() = default;
        virtual bool OnPreZip(const std::string&) { return true; }
        virtual void OnPostZip(const std::string&) {}
        virtual void OnFinished(bool) {}
    };
    struct UnzipCallback {
        virtual ~UnzipCallback() = default;
        virtual bool OnPreUnzip(const std::string&) { return true; }
        virtual void OnPostUnzip(const std::string&) {}
        virtual void OnFinished(bool) {}
    };

    // False when it is damaged, or an entry leads out of the folder. The files before that entry stay; of the entry
    // itself nothing is left, and a file that it would have replaced is unchanged.
    static bool UnzipFile(const std::string& pZipFilePath, const std::string& pOutPath,
                          const std::string& pPassword = "", UnzipCallback* pCB = nullptr);
    static bool UnzipBytes(std::string_view pFileBytes, const std::string& pOutPath, const std::string& pPassword = "",
                           UnzipCallback* pCB = nullptr);
    // The rest of the stream is read into memory first: a zip's list of entries stands at its end.
    static bool UnzipFile(std::istream& pInputStream, const std::string& pOutPath, const std::string& pPassword = "",
                          UnzipCallback* pCB = nullptr);

    // A file or folder, or several side by side. Level 0 (stored) … 9.
    static bool Zip(const std::string& pFileOrDir, const std::string& pZipFilePath, const std::string& pPassword = "",
                    ZipCallback* pCB = nullptr, int pZipLevel = 6, bool useLastWriteTime = false);
    static bool Zip(const std::vector<std::string>& pFileOrDirArray, const std::string& pZipFilePath,
                    const std::string& pPassword = "", ZipCallback* pCB = nullptr, int pZipLevel = 6,
                    bool useLastWriteTime = false);
    // Into a zip that the caller closes. `pParentPath`: empty, or a folder of the zip with its slash.
    static bool ZipDirectory(const std::string& pDirPath, const std::string& pParentPath,
                             tessel::ZipWriter& pZipOutputStream, ZipCallback* pCB = nullptr, int pZipLevel = 6,
                             bool useLastWriteTime = false);
    static bool ZipFile(const std::string& pFileName, const std::string& pParentPath,
                        tessel::ZipWriter& pZipOutputStream, ZipCallback* pCB = nullptr, int pZipLevel = 6,
                        bool useLastWriteTime = false);

    static std::string GetDirName(const std::string& pPath); // "c/" of an existing folder "a/b/c/", else empty
};
