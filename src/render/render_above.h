// What the quality level asks of the folders above it. Each may be none.
#pragma once
#include <functional>

struct RenderAbove {
    std::function<void()> m_ReanchorPanels; // the screen has another size: panels find the safe area anew
};
inline RenderAbove g_RenderAbove;
