/*
 * Changes the look of widgets by the name of a state. UISelectItemState listens to an item, turns
 * its state into a name and hands that to the base class, which finds the matching entry and
 * applies its styles in order. The pass ends at the first style whose object is gone. Init fills
 * up the entries from the registered constants and applies no look itself.
 */
#include "src/ui/widgets/selection/ui_style_state_item.h"

#include "engine/scene/component_faults.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

#include <algorithm>

using namespace tessel;

namespace {

void StyleGraphic(Graphic& graphic, const UIWidgetStyle& style)
{
    // A Text ends here: its rectangle keeps its size whatever width and height say.
    if (auto* text = dynamic_cast<Text*>(&graphic)) {
        text->SetTint(style.tintColor);
        text->SetFontSize(style.fontSize);
        return;
    }
    if (UiTransform* rect = graphic.GetRect())
        rect->SetSizeDelta(Vec2(style.width, style.height));
    // Graphics that are neither Text nor Image get the size and nothing more.
    if (dynamic_cast<Image*>(&graphic)) {
        graphic.SetTint(style.tintColor);
        graphic.GetTransform()->SetLocalEuler(style.rotation);
    }
}

bool Apply(const UIStyleWidget& entry) // false: the widget is gone
{
    const UIWidgetStyle& style = entry.widgetStyle;
    // The widget decides the object when both are set; gameObject serves entries without one.
    const Ref<SceneObject> object = entry.widget ? entry.widget->GetOwner() : entry.gameObject.Get();
    if (object)
        object->SetActive(style.active);
    // Asked a second time, because switching the object on or off may run scripts that destroy it.
    if (!object)
        return false;
    object->GetTransform()->SetLocalPosition({style.x, style.y, 0});
    if (entry.widget)
        StyleGraphic(*entry.widget, style);
    else
        object->GetTransform()->SetLocalScale(style.scale);
    return true;
}

} // namespace

void UIStyleStateItem::SetStyleState(std::string name)
{
    mStyleState = std::move(name);
    SetState();
}

void UIStyleStateItem::SetState()
{
    if (const StateItemWidgets* entry = EntryOf(mStyleState))
        for (const UIStyleWidget& widget : std::vector(entry->widgetStyles)) // showing an object may run scripts
            if (!Apply(widget))
                return;
}

void UIStyleStateItem::Init()
{
    enumValues.clear();
    // With entries for normal and press among four states, two empty ones are added; running it
    // again adds none.
    for (const auto& [name, value] : stateType()->m_Constants) {
        enumValues.push_back(name);
        if (!EntryOf(name))
            stateWidgets.push_back({.styleState = name});
    }
    ClearDirtyStyle();
}

void UIStyleStateItem::ClearDirtyStyle()
{
    // A style with neither widget nor object would end the pass in SetState before those behind
    // it.
    for (const std::string& name : enumValues)
        if (StateItemWidgets* entry = EntryOf(name))
            std::erase_if(entry->widgetStyles, [](const UIStyleWidget& one) { return !one.widget && !one.gameObject; });
}

StateItemWidgets* UIStyleStateItem::EntryOf(const std::string& name)
{
    const auto found = std::ranges::find(stateWidgets, name, &StateItemWidgets::styleState);
    // Points into stateWidgets, so it holds only until that vector grows or is replaced; of two
    // entries with one name the first counts.
    return found == stateWidgets.end() ? nullptr : &*found;
}

void UISelectItemState::ChangeStyleByState(UISelectItem::State state)
{
    // Compares text, not addresses; a state whose name is already set is not applied again.
    if (const char* name = UISelectItem::StateConvStr::Conv(state); styleState() != name)
        SetStyleState(name);
}

void UISelectItemState::OnCreate()
{
    if (!button)
        button = GetOwner()->Get<UISelectItem>();
    if (!button)
        return LogFault(*this, "needs a UISelectItem");
    // Takes the item's single onStateChange; assigning another function later stops the look from
    // following.
    button->onStateChange = {this, &UISelectItemState::ChangeStyleByState};
    // Goes past the comparison in ChangeStyleByState, so the first look is applied even if
    // styleState already has that name.
    SetStyleState(UISelectItem::StateConvStr::Conv(button->state()));
}

void DescribeStyleStateItems()
{
    using S = UIWidgetStyle;
    Describe<S>("UIWidgetStyle")
        .Data("tintColor", &S::tintColor)
        .Data("x", &S::x)
        .Data("y", &S::y)
        .Data("active", &S::active)
        .Data("rotation", &S::rotation)
        .Data("scale", &S::scale)
        .Data("width", &S::width)
        .Data("height", &S::height)
        .Data("fontSize", &S::fontSize);
    Describe<UIStyleWidget>("UIStyleWidget")
        .Data("widget", &UIStyleWidget::widget)
        .Data("widgetStyle", &UIStyleWidget::widgetStyle)
        .Data("gameObject", &UIStyleWidget::gameObject);
    Describe<StateItemWidgets>("StateItemWidgets")
        .Data("widgetStyles", &StateItemWidgets::widgetStyles)
        .Data("styleState", &StateItemWidgets::styleState);
    Describe<UIStyleStateItem, Component>("UIStyleStateItem")
        .Data("enumValues", &UIStyleStateItem::enumValues)
        .Data("stateWidgets", &UIStyleStateItem::stateWidgets)
        .Property("styleState", &UIStyleStateItem::styleState, &UIStyleStateItem::SetStyleState);
    Describe<UISelectItemState, UIStyleStateItem>("UISelectItemState").Data("button", &UISelectItemState::button);
}
