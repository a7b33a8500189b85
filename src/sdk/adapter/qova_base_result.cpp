#include "src/sdk/adapter/qova_base_result.h"

namespace QOVA {

const Properties QOVABaseResult::s_Properties = {
    Prop<&QOVABaseResult::MethodId>("MethodId", "method_id"),
    Prop<&QOVABaseResult::RetCode>("RetCode", "ret_code"),
    Prop<&QOVABaseResult::RetMsg>("RetMsg", "ret_msg"),
    Prop<&QOVABaseResult::ThirdCode>("ThirdCode", "ret"),
    Prop<&QOVABaseResult::ThirdMsg>("ThirdMsg", "msg"),
    Prop<&QOVABaseResult::ExtraJson>("ExtraJson", "extra_json"),
};

} // namespace QOVA
