#include "src/sdk/reports/data_point.h"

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

void DescribeDataPoints()
{
    tessel::Describe<CDataPointHelper>("CDataPointHelper")
        .Static("SetParam", &CDataPointHelper::SetParam)
        .Static("SetParamTable", &CDataPointHelper::SetParamTable);
}
