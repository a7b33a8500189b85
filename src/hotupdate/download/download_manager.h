// Turns one file of a list into one HTTP request and one file on disk.
//
// A file is written beside its place with the suffix ".tmp" and moved there when it is whole and as long as announced;
// one that comes in fragments goes on from what the temporary file holds. Runs on the thread that pumps its client.
#pragma once
#include "src/hotupdate/download/download_request.h"

#include <map>
#include <set>

class DownloadManager {
public:
    explicit DownloadManager(tessel::HttpClient& http) : m_Http(http) {}

    // Ends when `request` holds the result. Requests for the same address share one transfer.
    tessel::Routine DownloadAsync(std::string requestUrl, DownloadablePtr file, DownloadRequestPtr request);

    static bool UseHttpDns() { return false; }
    void SetDownloadDir(std::string folder) { m_DownloadDir = std::move(folder); }
    // Where a file belongs; empty for a name that leads out of the folder.
    static std::string PathOf(const std::string& folder, const IDownloadableObj& file);
    static std::set<std::string> TemporaryNames(); // of the files that all managers are at; any thread

private:
    tessel::Routine Transfer(DownloadRequestPtr request, std::string url);
    void SetResult(const std::string& url, DownloadErrorType type); // of all who wait for this address

    tessel::HttpClient& m_Http;
    std::string m_DownloadDir;
    std::map<std::string, std::vector<DownloadRequestPtr>> m_RequestTable; // by address; the first one's transfer runs
};
