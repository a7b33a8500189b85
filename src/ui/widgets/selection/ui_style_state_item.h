// Changes the look of several widgets together when a control changes its state. The styles come with the template.
#pragma once
#include "engine/ui/graphic.h"
#include "src/ui/widgets/selection/ui_select_item.h"

// All of it is set at once: what a template leaves out gets its default.
struct UIWidgetStyle {
    tessel::Color tintColor{0, 0, 0, 0}; // images and texts
    float x = 0, y = 0;
    bool active = false;
    tessel::Vec3 rotation{0};      // images
    tessel::Vec3 scale{1};         // objects without a graphic
    int32_t width = 0, height = 0; // graphics but texts
    int32_t fontSize = 0;
};

struct UIStyleWidget {
    UIStyleWidget() = default;
    UIStyleWidget(tessel::Graphic* graphic, const UIWidgetStyle& style, tessel::SceneObject* object)
        : widget(graphic), widgetStyle(style), gameObject(graphic ? graphic->GetOwner() : object)
    {
    }

    tessel::Ref<tessel::Graphic> widget;
    UIWidgetStyle widgetStyle;
    tessel::Ref<tessel::SceneObject> gameObject; // styled when there is no graphic
};

struct StateItemWidgets {
    std::vector<UIStyleWidget> widgetStyles;
    std::string styleState;
};

class UIStyleStateItem : public tessel::Component {
public:
    std::vector<std::string> enumValues;
    std::vector<StateItemWidgets> stateWidgets; // of two with one name the first counts

    const std::string& styleState() const { return mStyleState; }
    void SetStyleState(std::string name);
    virtual const tessel::Type* stateType() const = 0; // the enumeration whose names are the states
    virtual void SetState();                           // up to the first widget that is gone

    // For whoever builds the lists.
    void Init();            // an entry for each state
    void ClearDirtyStyle(); // drops the widgets that are gone

private:
    StateItemWidgets* EntryOf(const std::string& name);

    std::string mStyleState;
};

// Follows a UISelectItem, whose onStateChange it takes over.
class UISelectItemState : public UIStyleStateItem {
public:
    tessel::Ref<UISelectItem> button; // none: the one on the same object

    const tessel::Type* stateType() const override { return tessel::TypeOf<UISelectItem::State>(); }
    void ChangeStyleByState(UISelectItem::State state);

    void OnCreate() override;
};

void DescribeStyleStateItems();
