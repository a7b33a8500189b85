// What the player reads when the SDK answers with an error.
#pragma once
#include <cstdint>
#include <optional>
#include <string>

struct ErrorTip {
    // `thirdCode` is that of the channel or service behind the SDK. None: there is nothing to tell.
    static std::optional<ErrorTip> For(int32_t retCode, int32_t thirdCode);

    std::string m_Key;
    int32_t m_Number; // for the text's {0}
};
