// Values that game code sets under a type, to be read back in the order of the types.
#pragma once
#include "src/base/lifetime/singleton.h"

#include <map>
#include <string>
#include <vector>

// One stored value, either a single text or a list. isList tells which of paramStr and paramList
// counts; the other one is left empty.
struct CDataPointData {
    bool isList = false;
    std::string paramStr, desc;
    std::vector<std::string> paramList; // when isList
};

// Keeps one entry for each type number. A later set replaces the whole entry: type 3 set as a text
// and then as a list ends up as the list alone.
class CDataPointManager : public BaseUtil::ASingleton<CDataPointManager> {
public:
    void SetParam(int32_t dataPointType, const std::string& dataPointTypeStr, const std::string& param)
    {
        m_ParamDic[dataPointType] = {false, param, dataPointTypeStr, {}};
    }
    void SetParamTable(int32_t dataPointType, const std::string& dataPointTypeStr,
                       const std::vector<std::string>& param)
    {
        m_ParamDic[dataPointType] = {true, "", dataPointTypeStr, param};
    }
    // Gives out a copy, so a reader can go on with it after Clear() or further sets.
    std::map<int32_t, CDataPointData> GetParam() const { return m_ParamDic; }
    void Clear() { m_ParamDic.clear(); }

private:
    friend class BaseUtil::NonPublicCtor<CDataPointManager>;
    CDataPointManager() = default;
    std::map<int32_t, CDataPointData> m_ParamDic;
};

struct CDataPointHelper {
    static void SetParam(int32_t dataPointType, const std::string& dataPointTypeDesc, const std::string& param);
    static void SetParamTable(int32_t dataPointType, const std::string& dataPointTypeDesc,
                              const std::vector<std::string>& param);
};

void DescribeDataPoints();
