// The finger that drags a list. When the items are laid out anew below it, it stays on its row, and the content keeps
// its speed.
#pragma once
#include "engine/ui/scroll_rect.h"

class ListDrag {
public:
    bool IsDraging() const { return mIsDraging; }

    // Of several fingers the latest leads, as on the scroll rect.
    void Begin(const tessel::PointerEvent& event);
    void Follow(const tessel::PointerEvent& event);
    void End(const tessel::PointerEvent& event);
    bool Forget(); // a hidden list does not hear the end; answers whether there was a finger

    void BeginFrame(tessel::ScrollRect& scroll, int axis);
    // With the content's local position, or its change.
    void EndFrame(tessel::Vec3 position) { mLastFrameContainerPos = position; }
    void BeforeLayout(tessel::Vec3 position);
    void AfterLayout(tessel::ScrollRect& scroll, tessel::Vec3 jump);
    void NoteJump(tessel::Vec3 jump) { mLastFrameContainerPos += jump; } // it is no speed

private:
    bool mIsDraging = false;
    tessel::PointerData mPointerEventData = std::make_shared<tessel::PointerEvent>(); // a copy of the drag's
    tessel::Vec3 mLastFrameContainerPos{0};
    tessel::Vec2 mAdjustedVec{0};
    bool mNeedAdjustVec = false;
};
