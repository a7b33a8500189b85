// The application package's own list ("streamlist"): its versions, and every file that it ships. Read once at start-up.
//
// The text, a line each: the number of lines that follow; "application version;resource version;1 when
// first-application zips come with it;version for the update component"; the build number; then the files by long name,
// or bare name.
#pragma once
#include "src/resource/manifest/long_name_compose.h"

#include <memory>
#include <unordered_set>

class StreamList {
public:
    static std::shared_ptr<const StreamList> Parse(std::string text); // none when the first line is no number

    bool Contains(const LongNameCompose& file) const { return m_Files.contains(file); } // same name, same digest
    bool HasName(std::string_view name) const;                                          // whatever its digest
    size_t Count() const { return m_Files.size(); }

    std::string m_AppVersion, m_ResVersion, m_SkerryAppVersion, m_BuildNumber;
    bool m_HasFirstAppZips = false;

private:
    std::string m_Text; // the names lie in here
    std::unordered_set<LongNameCompose> m_Files;
};
