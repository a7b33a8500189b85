// Opens a list at its chosen row.
#pragma once
#include "engine/ui/ui_transform.h"

// The row comes to the top of the view. `content` hangs from there, and its rows have their pivot in the middle.
inline void ScrollToRow(tessel::UiTransform& content, const tessel::UiTransform& row)
{
    tessel::Vec2 position = content.GetAnchoredPosition();
    position.y = std::abs(row.GetLocalPosition().y) - 0.5f * row.GetLocalRect().height;
    content.SetAnchoredPosition(position);
}
