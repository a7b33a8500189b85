// Answers to sign-ins for trying the client on a desktop: text files below the working folder, one for each channel.
#pragma once
#include <cstdint>
#include <string>

namespace QOVA {

struct QOVAEditorData {
    static constexpr const char* dataFilePath = "QOVA/simulator/";

    static std::string GetData(const std::string& filePath); // a missing file is made, empty, to be filled in
    // The channel's answer as one to this method. Only a guest keeps the token of the file.
    static std::string GetLoginData(int32_t methodId, const std::string& channel, const std::string& subChannel);
    static std::string GetLogoutData() { return GetData(std::string(dataFilePath) + "LogoutData.txt"); }
};

} // namespace QOVA
