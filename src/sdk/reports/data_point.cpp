/*
 * Lets native code and scripts store data points in the one CDataPointManager. Without a manager
 * the calls do nothing. Native code hands over finished texts, while a list from a script is first
 * turned into texts and then takes the same way.
 */
#include "src/sdk/reports/data_point.h"

#include "src/base/log/log_wrapper.h"

void CDataPointHelper::SetParam(int32_t type, const std::string& description, const std::string& param)
{
    if (auto* manager = CDataPointManager::Instance())
        manager->SetParam(type, description, param);
}

void CDataPointHelper::SetParamTable(int32_t type, const std::string& description,
                                     const std::vector<std::string>& param)
{
    if (auto* manager = CDataPointManager::Instance())
        manager->SetParamTable(type, description, param);
}

// For scripts, whose lists may mix types: a list of 5 and "a" is stored as the texts "5" and "a".
static void SetAnyParams(int32_t type, const std::string& description, const tessel::List& values)
{
    std::vector<std::string> texts;
    for (const tessel::Value& value : values)
        texts.push_back(LogWrapper::Args2Str({value}).substr(1)); // without the blank that parts it from others
    CDataPointHelper::SetParamTable(type, description, texts);
}

void DescribeDataPoints()
{
    tessel::Describe<CDataPointHelper>("CDataPointHelper")
        .Static("SetParam", &CDataPointHelper::SetParam)
        .Static("SetParamTable", SetAnyParams);
}
