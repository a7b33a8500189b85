/*
 * Lets the user choose one of several options. A click runs Open, which clones the list pattern,
 * has ShowOptions fill it with a toggle for each option, and puts a transparent button beneath it
 * that closes it on a click elsewhere. A toggle that changes closes the list and then sets the
 * value, which updates the caption and tells the listeners. m_OpenList also serves as the sign
 * that the list is open, and Close empties it before it calls anything.
 */
#include "engine/ui/widgets/dropdown.h"

#include "engine/core/log.h"
#include "engine/scene/component_faults.h"
#include "engine/ui/image.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/toggle.h"

#include <algorithm>

namespace tessel {

namespace {

constexpr int kListOrder = 30000; // above whatever screens use

void LayOver(SceneObject& object, int order)
{
    // Present components are reused, so the object does not get a second canvas or raycaster.
    Canvas* canvas = object.Get<Canvas>();
    (canvas ? canvas : object.Add<Canvas>())->SetSortingOrder(order);
    if (!object.Get<Raycaster>())
        object.Add<Raycaster>();
}

void Dismiss(Ref<SceneObject> object)
{
    if (object)
        object->SetActive(false); // it would take hits until the frame ends
    Destroy(object.Get());
}

// Null unless both the component's own transform and its parent are rectangles.
UiTransform* RectOfParent(const Component& component)
{
    const bool isRect = dynamic_cast<UiTransform*>(component.GetTransform());
    return isRect ? dynamic_cast<UiTransform*>(component.GetTransform()->GetParent()) : nullptr;
}

} // namespace

void Dropdown::SetCaption(Text* caption)
{
    m_Caption = caption;
    if (IsRunning() && m_Options.Count() > 0) // a template names it before the options
        ShowCaption();
}

void Dropdown::SetOptions(Options options)
{
    m_Options = options;
    // A value beyond the new options falls back to the first, without a call to m_OnChanged. An
    // open list still shows the former options, so it is closed below.
    if (m_Value >= m_Options.Count())
        m_Value = 0;
    ShowCaption();
    Close();
}

void Dropdown::AddOptions(const std::vector<std::u16string>& texts)
{
    for (const std::u16string& text : texts)
        m_Options.Add(DropdownOption{text});
    // Handing the list to its own setter brings the check of the value, the caption and the
    // closing along.
    SetOptions(m_Options);
}

void Dropdown::SetValue(int value)
{
    // A template may name the choice before the options.
    value = std::max(0, m_Options.Count() == 0 ? value : std::min(value, m_Options.Count() - 1));
    // With three options 7 has become 2 and -1 has become 0; without options 7 stays 7 until
    // SetOptions checks it. The new value is stored even when the function returns here.
    if (std::exchange(m_Value, value) == value || m_Options.Count() == 0)
        return;
    ShowCaption();
    // Comes last, so that handlers find the new value and caption in place.
    m_OnChanged(value);
}

void Dropdown::Open()
{
    if (m_OpenList || !IsRunning())
        return;
    const Toggle* pattern = m_List ? m_List->GetOwner()->GetInChildren<Toggle>(true) : nullptr;
    // ShowOptions puts the options into the toggle's parent, so the toggle must not be the list
    // itself and needs a rectangle above it.
    if (!pattern || pattern->GetTransform() == m_List.Get() || !RectOfParent(*pattern))
        return LogFault(*this, "needs a List with a toggle below it");
    // Only the clone is filled and later destroyed; the pattern stays as it is for the next time.
    m_OpenList = Clone(*m_List->GetOwner(), m_List->GetParent());
    m_OpenList->SetName("Dropdown List");
    LayOver(*m_OpenList, kListOrder);
    ShowOptions(*m_OpenList->GetInChildren<Toggle>(true));
    m_OpenList->SetActive(true);
    OnOpen();
    // OnOpen may have closed the list again, and a blocker added then would lie over the screen
    // without one.
    if (m_OpenList)
        AddBlocker();
}

void Dropdown::Close()
{
    // Both members are emptied first, so a Close called from within OnClose returns at once. The
    // local references still lead to the objects that have to go.
    const Ref<SceneObject> list = std::exchange(m_OpenList, nullptr), blocker = std::exchange(m_Blocker, nullptr);
    if (!list && !blocker)
        return;
    m_OpenContent = nullptr;
    try {
        OnClose();
    } catch (...) { // the sheet must go, or it keeps every tap from the screen
        Log::CurrentException("closing a drop-down");
    }
    Dismiss(list);
    Dismiss(blocker);
}

void Dropdown::OnEnable()
{
    Selectable::OnEnable();
    if (m_Options.Count() > 0) // else the caption asks for a choice, perhaps by a key
        ShowCaption();
}

void Dropdown::OnDisable()
{
    Selectable::OnDisable();
    Close();
}

void Dropdown::OnInput(PointerKind kind, const PointerData&)
{
    if (kind == PointerKind::Click)
        Open();
}

void Dropdown::ShowCaption()
{
    // Without options the caption is emptied.
    if (m_Caption)
        m_Caption->SetText(m_Value < m_Options.Count() ? m_Options.Get(m_Value)->m_Text : u"");
}

void Dropdown::ShowOptions(Toggle& pattern)
{
    UiTransform* content = RectOfParent(pattern);
    m_OpenContent = content;
    // The toggle in the cloned list serves as the pattern for the options and is not one itself,
    // so it is hidden.
    pattern.GetOwner()->SetActive(false);
    const float height = RectOf(pattern.GetTransform()->Place()).height;
    for (int k = 0; k < m_Options.Count(); ++k) {
        SceneObject* option = Clone(*pattern.GetOwner(), content);
        option->SetName("Option " + ToUtf8(m_Options.Get(k)->m_Text));
        auto* rect = option->Get<UiTransform>();
        // Both anchors go to the upper edge, so the options hang from the top whatever height the
        // content gets after the loop.
        rect->SetAnchorMin({rect->GetAnchorMin().x, 1});
        rect->SetAnchorMax({rect->GetAnchorMax().x, 1});
        rect->SetSize(1, height);
        // With a height of 20 and a pivot of 0.5 the first option's pivot lies at -10 and the
        // second's at -30, so they follow each other without gaps.
        rect->SetAnchoredPosition({rect->GetAnchoredPosition().x, -height * (float(k) + 1 - rect->GetPivot().y)});
        if (Text* label = option->GetInChildren<Text>(true))
            label->SetText(m_Options.Get(k)->m_Text);
        auto* toggle = option->Get<Toggle>();
        // Set before the listener is added, or marking the current option would already count as a
        // choice and close the list.
        toggle->SetOn(k == m_Value);
        // Any change counts, so a tap that switches the chosen option off closes the list too. The
        // reference is tested twice because OnClose, run by Close, may end the drop-down.
        toggle->m_OnChanged.Add([self = Ref<Dropdown>(this), k](bool) {
            if (self)
                self->Close();
            if (self)
                self->SetValue(k);
        });
        option->SetActive(true);
    }
    // Three options of 20 need 60: a list 100 high shrinks to 60, while one of 50 keeps its
    // height.
    const float all = height * float(m_Options.Count());
    content->SetSize(1, all);
    // A list with room to spare shrinks to its options.
    if (auto* list = m_OpenList->Get<UiTransform>(); list->GetLocalRect().height > all)
        list->SetSize(1, all);
}

void Dropdown::AddBlocker()
{
    Canvas* canvas = GetOwner()->GetInParents<Canvas>();
    if (!canvas)
        return;
    m_Blocker = new SceneObject("Blocker");
    m_Blocker->SetLayer(GetOwner()->GetLayer());
    auto* rect = m_Blocker->Add<UiTransform>();
    // Placed under the root canvas with anchors 0 and 1 and no delta, it covers the whole canvas,
    // not just the part around the drop-down.
    rect->SetParent(canvas->GetRoot()->GetTransform(), false);
    rect->SetAnchorMin({0, 0});
    rect->SetAnchorMax({1, 1});
    rect->SetSizeDelta({0, 0});
    // One step below the list, so that the options stay in front of it while it lies over the
    // rest.
    LayOver(*m_Blocker, kListOrder - 1);
    m_Blocker->Add<Image>()->SetTint({0, 0, 0, 0});
    m_Blocker->Add<Button>()->m_OnClick.Add({this, &Dropdown::Close});
}

void DescribeDropdown()
{
    Describe<DropdownOption>("DropdownOption").New<>().Data("Text", &DropdownOption::m_Text);
    DescribeSharedList<SharedRecord<DropdownOption>>("DropdownOptionList");
    // Stored values pass through the setters, so one that is loaded meets the same limits as one
    // set in code.
    Describe<Dropdown, Selectable>("Dropdown")
        .Stored("Caption", &Dropdown::GetCaption, &Dropdown::SetCaption)
        .Stored("List", &Dropdown::GetList, &Dropdown::SetList)
        .Stored("Options", &Dropdown::GetOptions, &Dropdown::SetOptions)
        .Stored("Value", &Dropdown::GetValue, &Dropdown::SetValue) // the chosen option, from 0
        .Data("OnChanged", &Dropdown::m_OnChanged)
        .Method("AddOptions", &Dropdown::AddOptions)
        .Method("ClearOptions", &Dropdown::ClearOptions)
        .Method("Open", &Dropdown::Open)
        .Method("Close", &Dropdown::Close);
}

} // namespace tessel
