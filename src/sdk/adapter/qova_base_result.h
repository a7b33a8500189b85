// The base of every answer of the SDK.
#pragma once
#include "src/sdk/adapter/json_serializable.h"
#include "src/sdk/adapter/qova_codes.h"

namespace QOVA {

struct QOVABaseResult : JsonSerializable {
    QOVA_RECORD(QOVABaseResult, JsonSerializable)
    int32_t MethodId = 0;
    int32_t RetCode = 0; // QOVAErrorCode
    Text RetMsg;
    int32_t ThirdCode = 0; // of the login channel behind the call
    Text ThirdMsg;
    Text ExtraJson;
};

} // namespace QOVA
