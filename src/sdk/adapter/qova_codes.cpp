#include "src/sdk/adapter/qova_codes.h"

#include "engine/core/type.h"

namespace QOVA {

void DescribeQovaCodes()
{
    using tessel::Describe;
#define CONSTANT(name, value) .Constant(#name, value)
    Describe<QOVAErrorCode>("QOVA.QOVAErrorCode") QOVA_ERROR_CODES(CONSTANT);
    Describe<QOVAMethodID>("QOVA.QOVAMethodID") QOVA_METHOD_IDS(CONSTANT);
    Describe<QOVAChannel>("QOVA.QOVAChannel") QOVA_CHANNELS(CONSTANT);
    Describe<QOVAPermissionType>("QOVA.QOVAPermissionType") QOVA_PERMISSIONS(CONSTANT);
    Describe<FQOVAFunnelStep>("QOVA.FQOVAFunnelStep") QOVA_FUNNEL_STEPS(CONSTANT);
#undef CONSTANT
}

} // namespace QOVA
