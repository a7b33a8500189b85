// The list of first-application zips ("hotupdate_cfg") with how far each one got on this device.
//
// The text, enciphered as a whole on disk and on the server, a line each: the application version that the zips belong
// to; the number of zips; then "name|digest|length|flags|number of files", flags being 1 downloaded + 2 unzipped.
// The copy on this device ends with a line that other readers pass over: "|" and 8 digits, the CRC-32 of all before it.
// One damaged digit of a length would refuse the right zip at every start.
#pragma once
#include "src/app/version.h"
#include "src/hotupdate/firstapp/zip_info.h"

namespace HotUpdate {

class ConfigData {
public:
    static constexpr size_t kMostBytes = 256 << 10; // room for thousands of zips; a game has dozens

    ConfigData(Version appVersion, std::vector<ZipInfoPtr> zips);
    // None with a reason when it is no such list.
    static std::shared_ptr<ConfigData> Parse(std::string enciphered, std::string* reason = nullptr);
    static std::shared_ptr<ConfigData> LoadLocal();
    std::string ToString() const;

    void TakeOver(const ConfigData& older); // how far the zips are that both lists name
    // Looks what the disk holds of each zip.
    void Init();
    bool SaveImmediately(); // false: the file still holds what it held
    // For a change that can wait: Save writes once s_ConfigSaveTime has passed since the last SetDirty.
    void SetDirty();
    bool Save();

    const Version& appVersion() const { return m_AppVersion; }
    const std::vector<ZipInfoPtr>& GetAllZipFiles() const { return m_Zips; }
    std::vector<ZipInfoPtr> CheckLocalAndGetUnDownloadFiles(); // puts marks right that the disk contradicts
    std::vector<ZipInfoPtr> GetDownloadedZipFiles() const;     // and not unzipped
    uint64_t GetTotalDownloadedSize() const;
    ZipInfoPtr GetZipInfoByName(const std::string& name) const; // the first of that name

private:
    Version m_AppVersion;
    std::vector<ZipInfoPtr> m_Zips;
    std::optional<int64_t> m_DirtyTime; // nanoseconds of the clock; none: all is saved
};

} // namespace HotUpdate
