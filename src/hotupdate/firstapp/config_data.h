// The list of first-application zips ("hotupdate_cfg") with how far each one got on this device.
//
// The text, enciphered as a whole on disk and on the server, a line each: the application version that the zips belong
// to; the number of zips; then "name|digest|length|flags|number of files", flags being 1 downloaded + 2 unzipped.
#pragma once
#include "src/app/version.h"
#include "src/hotupdate/firstapp/zip_info.h"

namespace HotUpdate {

class ConfigData {
public:
    ConfigData(Version appVersion, std::vector<ZipInfoPtr> zips);
    static std::shared_ptr<ConfigData> Parse(std::string enciphered); // none when it is no such list
    static std::shared_ptr<ConfigData> LoadLocal();
    std::string ToString() const;

    // Looks what the disk holds of each zip.
    void Init();
    bool SaveImmediately() const; // false: the file still holds what it held

    const Version& appVersion() const { return m_AppVersion; }
    const std::vector<ZipInfoPtr>& GetAllZipFiles() const { return m_Zips; }
    std::vector<ZipInfoPtr> CheckLocalAndGetUnDownloadFiles(); // puts marks right that the disk contradicts
    std::vector<ZipInfoPtr> GetDownloadedZipFiles() const;     // and not unzipped
    uint64_t GetTotalDownloadedSize() const;
    ZipInfoPtr GetZipInfoByName(const std::string& name) const; // the first of that name

private:
    Version m_AppVersion;
    std::vector<ZipInfoPtr> m_Zips;
};

} // namespace HotUpdate
