/*
 * Reads a channel's sign-in answer from a text file, keeps a copy as the last answer, and returns
 * it adapted to the calling method. Failures to write or parse are logged and do not reach the
 * caller.
 */
#include "src/for_native_callers/qova_editor_data.h"

#include "engine/data/files.h"
#include "src/sdk/modules/account_records.h"

namespace QOVA {

std::string QOVAEditorData::GetData(const std::string& filePath)
{
    if (auto text = tessel::Files::Read(filePath))
        return *text;
    std::string reason;
    if (!tessel::Files::WriteAtomic(filePath, "", &reason))
        QOVALog::LogError(reason);
    return "";
}

std::string QOVAEditorData::GetLoginData(int32_t methodId, const std::string& channel, const std::string& subChannel)
{
    const std::string last = std::string(dataFilePath) + "LoginData.txt"; // the answer without a channel
    const std::string text =
        channel.empty()
            ? GetData(last)
            : GetData(dataFilePath + channel + (channel == QOVAChannel::Garena ? subChannel : "") + "LoginData.txt");
    if (text.empty())
        return "";
    std::string reason;
    // Copied before parsing, so the copy has the file's own token, and even text that is no JSON
    // becomes the last answer.
    if (!channel.empty() && !tessel::Files::WriteAtomic(last, text, &reason))
        QOVALog::LogError(reason);
    try {
        QOVAAuthResult login(text);
        login.MethodId = methodId;
        if (channel != QOVAChannel::Guest)
            login.Token = "LOGINMOCKER";
        return login.ToString();
    } catch (const std::exception& e) {
        QOVALog::LogError(last + ": " + e.what());
        // The caller gets the raw text, without the method's id or the replaced token.
        return text;
    }
}

} // namespace QOVA
