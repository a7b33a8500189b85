// One choice out of a list that opens at a click.
//
// Its template has an inactive child, the `List`, of which a copy is shown over everything while it is open. The first
// toggle in there is the pattern of the options, with a text below it; they follow it as its siblings, so option k is
// child k + 1 of the content. A tap beside the list closes it.
#pragma once
#include "engine/ui/text.h"
#include "engine/ui/widgets/selectable.h"

namespace tessel {

class Toggle;

struct DropdownOption {
    std::u16string m_Text;
};

class Dropdown : public Selectable {
    REFERENCE(UiTransform, List)

public:
    using Options = SharedList<SharedRecord<DropdownOption>>;

    Text* GetCaption() const { return m_Caption.Get(); } // shows the choice
    void SetCaption(Text* caption);
    Options GetOptions() const { return m_Options; } // its own; changes show when it opens or the choice changes
    void SetOptions(Options options);                // a choice that is gone becomes the first, and nobody is told
    void AddOptions(const std::vector<std::u16string>& texts);
    void ClearOptions() { SetOptions({}); }
    int GetValue() const { return m_Value; }
    void SetValue(int value); // kept within the options; tells of a change

    void Open();
    void Close();
    UiTransform* GetOpenContent() const { return m_OpenContent.Get(); } // none while closed

    Event<int> m_OnChanged;

    void OnEnable() override;
    void OnDisable() override;

protected:
    virtual void OnOpen() {}  // the list is there, the sheet that takes the taps beside it not yet
    virtual void OnClose() {} // before both go
    void OnInput(PointerKind kind, const PointerData&) override;

private:
    void ShowCaption();
    void ShowOptions(Toggle& pattern);
    void AddBlocker();

    Ref<Text> m_Caption;
    Options m_Options;
    int m_Value = 0;
    Ref<SceneObject> m_OpenList, m_Blocker;
    Ref<UiTransform> m_OpenContent;
};

void DescribeDropdown();

} // namespace tessel
