// Layouts are not made at every write but once a frame, in step 10, for all components that have asked.
#pragma once
#include "engine/scene/scene_object.h"
#include "engine/ui/ui_transform.h"

namespace tessel {

enum class LayoutStage {
    Before, // innermost first: take the size that the content asks for
    Layout, // outermost first: place the children
    After   // all rectangles stand
};

// A component that takes part in layouts. Only running ones are called, each call guarded.
struct ILayoutElement {
    virtual ~ILayoutElement() = default;
    virtual void Rebuild(LayoutStage) {}
    virtual void LayoutComplete() {}
    virtual void GraphicUpdateComplete() {}
    virtual Vec2 GetPreferredSize() const { return Vec2(-1); } // negative: no wish on that axis
};

// A component that hears in step 10, while it runs, that its rectangle has not the size last seen; the first time too.
// Deriving from it is all it takes.
class IRectListener {
public:
    IRectListener();
    IRectListener(const IRectListener&) = delete;
    IRectListener& operator=(const IRectListener&) = delete;
    virtual ~IRectListener();
    virtual void OnRectChanged() = 0;

    static void TellAll(); // for Canvas::UpdateAll

private:
    size_t m_Slot;                    // in the list of all
    Component* m_Component = nullptr; // itself, once it is whole
    Vec2 m_SeenSize{0};
    bool m_Seen = false;
};

struct LayoutQueue {
    // One call of each stage in the next pass, however often it is asked for.
    static void Register(ILayoutElement* element);
    // The same in every pass until it stops running; from OnEnable. For those that follow what does not tell of its
    // changes, such as their children.
    static void Keep(ILayoutElement* element);
    static void Mark(UiTransform* rect);       // registers all on it and below it; none: nothing
    static void RebuildNow(UiTransform* rect); // a pass of their own for them, inside the call

    static void Run();              // for Canvas::UpdateAll: the stages, then LayoutComplete
    static void TellGraphicsDone(); // to those of that pass
    static void Clear();            // for the engine's stop
};

// The children that a layout places, in their order.
template <class F>
void EachActiveChild(const Transform& parent, F visit)
{
    for (int i = 0; i < parent.ChildCount(); ++i)
        if (auto* child = dynamic_cast<UiTransform*>(parent.Child(i)); child && child->GetOwner()->GetActive())
            visit(*child);
}

void DescribeLayoutQueue();

} // namespace tessel
