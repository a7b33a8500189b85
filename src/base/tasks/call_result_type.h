// How a remote call ended.
#pragma once
#include <cstdint>

// Gives 0 to a normal end and a negative number to each failure, with OtherErr set apart at -100.
enum class CallResultType : int32_t {
    Normal = 0,
    ConnectFailed = -1,
    ConnectClosed = -2,
    CallTimeout = -3,
    CallReset = -4,
    CallWithoutTask = -5,
    InvalidMessage = -6,
    CreateMessageFailed = -7,
    EncodeMessageFailed = -8,
    DecodeMessageFailed = -9,
    OtherErr = -100
};
