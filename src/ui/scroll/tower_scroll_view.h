// A column of equally high rows that counts upwards and opens at its top, shown by a window of row objects. Row i
// stands at the height i * itemHeight of the scroll rect's content. Templates put the pivots of viewport and content,
// and the content's anchors, at the lower edge, and give the row the content's pivot.
#pragma once
#include "engine/animation/tween.h"
#include "engine/ui/scroll_rect.h"

class TowerScrollView : public tessel::Component {
public:
    using ShowCallback = tessel::Delegate<void(int32_t index, tessel::SceneObject* row)>;

    tessel::Ref<tessel::ScrollRect> scroll; // none: the one on this object
    tessel::Ref<tessel::SceneObject> itemGo;

    void Init(int32_t height, int32_t itemHeigh, ShowCallback onShow);
    void FocusPosY(float posY, bool anim); // this height comes to the view's middle

    void OnFrame() override;

private:
    friend void DescribeTowerScrollView();
    tessel::UiTransform* Content() const
    {
        return Alive() && scroll && scroll->GetView() ? scroll->GetContent() : nullptr;
    }
    float ViewHeight() const { return scroll->GetView()->GetLocalRect().height; }
    int32_t ShownCount() const { return int32_t(items.size()); }
    void CheckLowerEdge() const;
    int32_t NeededRows() const;
    int32_t LowestInView() const;
    void AddRows();
    void ShowItem(int32_t idx, bool top);
    void OnValueChanged(tessel::Vec2);

    int32_t itemHeight = 0, totalHeight = 0, totalCount = 0;
    ShowCallback onShowItem;
    std::vector<tessel::Ref<tessel::SceneObject>> items; // the highest row first
    int32_t currentFirst = 0;                            // the lowest row of the window
    std::shared_ptr<tessel::Tween> m_Focus;
};

void DescribeTowerScrollView();
