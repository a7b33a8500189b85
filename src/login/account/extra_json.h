// The free JSON that comes with the answers of the SDK.
#pragma once
#include <string>
#include <vector>

struct ExtraJson {
    // Fit for logs and reports: the SDK hands a request's password and verify code back in its answer.
    static std::string WithoutSecrets(const std::string& json);

    // Appends, as text, the member `key` of each object of a list that has it. False where the text turns out to be no
    // list of objects.
    static bool CollectMembers(const std::string& jsonList, const std::string& key, std::vector<std::string>& to);
};
