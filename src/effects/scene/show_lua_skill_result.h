// What the scripts computed for a skill, copied onto an object so that it can be looked at.
#pragma once
#include "engine/core/geometry.h"
#include "engine/core/type.h"
#include "engine/scene/component.h"

struct SkillScopeResultForEditor {
    tessel::SharedMap<int32_t, tessel::Vec2> attackRange;
    tessel::SharedList<int32_t> targetIDList;
    tessel::Vec2 center{0};
};

struct SkillEffectResultTemplate {
    tessel::SharedMap<std::string, tessel::Value> effectValue;
};

struct SkillEffectResultForEditor {
    using Results = tessel::SharedList<tessel::SharedRecord<SkillEffectResultTemplate>>;
    tessel::SharedMap<int32_t, Results> effectResultDic; // by effect type
};

class ShowLuaSkillResult : public tessel::Component {
public:
    void SetCenterPos(tessel::Vec2 pos) { scopeResult->center = pos; }
    void SetTargetIDList(const std::vector<int32_t>& idList);     // appends
    void SetScopeRange(const std::vector<tessel::Vec2>& posList); // from key 0; those beyond stay
    // Into the record with that number, from 1, or into one new record when there are fewer. What cannot be stored is
    // a debug line.
    void AddEffectResultData(int32_t effectType, int32_t effectResIndex, const std::string& key,
                             const tessel::Value& objValue);

    const tessel::SharedRecord<SkillScopeResultForEditor> scopeResult;
    const tessel::SharedRecord<SkillEffectResultForEditor> skillResult;
};

void DescribeShowLuaSkillResult();
