// The four directions of a list as one rule. "Along" is measured from the edge where the list starts towards its end.
#pragma once
#include "engine/core/geometry.h"

enum class ListItemArrangeType : int32_t { TopToBottom, BottomToTop, LeftToRight, RightToLeft };
enum class ItemCornerEnum : int32_t { LeftBottom, LeftTop, RightTop, RightBottom };

struct ListSpan { // along a list
    float m_Start = 0, m_End = 0;
};

struct ListDirection {
    static bool IsKnown(ListItemArrangeType type) { return unsigned(type) < 4; }
    static ListDirection Of(ListItemArrangeType type) // an unknown one runs from left to right
    {
        constexpr ListDirection kAll[] = {{1, -1}, {1, 1}, {0, 1}, {0, -1}};
        return kAll[int(IsKnown(type) ? type : ListItemArrangeType::LeftToRight)];
    }

    float Along(tessel::Vec3 point) const { return m_Sign * point[m_Axis]; }
    ListSpan SpanOf(tessel::Vec3 bottomLeft, tessel::Vec3 topRight) const
    {
        return m_Sign > 0 ? ListSpan{Along(bottomLeft), Along(topRight)} : ListSpan{Along(topRight), Along(bottomLeft)};
    }
    float ShareOf(tessel::Vec2 pivot) const { return m_Sign > 0 ? pivot[m_Axis] : 1 - pivot[m_Axis]; } // 0: the start
    tessel::Vec2 AtStart(tessel::Vec2 pivot) const
    {
        pivot[m_Axis] = m_Sign > 0 ? 0 : 1;
        return pivot;
    }

    int m_Axis = 1;
    float m_Sign = -1; // of the coordinates that later items have
};
