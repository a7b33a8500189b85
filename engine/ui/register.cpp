/*
 * Makes the interface's types known by name, then hooks their work into the frame and their
 * clean-up into the engine's stop. Pointer events, canvas updates and the debug interface run in
 * separate phases of the frame. The lists and queues cleared at the end are shared by the whole
 * program, not owned by one scene object.
 */
#include "engine/ui/register.h"

#include "engine/scene/engine.h"
#include "engine/scene/frame.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/canvas_scaler.h"
#include "engine/ui/content_fitter.h"
#include "engine/ui/debug_gui.h"
#include "engine/ui/event_system.h"
#include "engine/ui/grid_layout.h"
#include "engine/ui/image.h"
#include "engine/ui/mask.h"
#include "engine/ui/scroll_rect.h"
#include "engine/ui/stack_layout.h"
#include "engine/ui/template_listener.h"
#include "engine/ui/text.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/dropdown.h"
#include "engine/ui/widgets/input_field.h"
#include "engine/ui/widgets/slider.h"
#include "engine/ui/widgets/toggle.h"

namespace tessel {

void RegisterUi()
{
    DescribeUiTransform();
    DescribeCanvas();
    DescribeGraphic();
    DescribeText();
    DescribeImages();
    DescribeLayoutQueue();
    DescribePadding();
    DescribeStackLayout();
    DescribeGridLayout();
    DescribeEvents();
    DescribeCanvasGroup();
    DescribeCanvasScaler();
    DescribeMask();
    DescribeScrollbar();
    DescribeScrollRect();
    DescribeContentFitter();
    DescribeTemplateListener();
    DescribeSelectable();
    DescribeButton();
    DescribeToggle();
    DescribeSlider();
    DescribeDropdown();
    DescribeInputField();
    // The current system is looked up anew in each frame, since it can be disabled or replaced;
    // without one this phase does nothing.
    Frame::Hook(Frame::Pointers, [] {
        if (EventSystem* events = EventSystem::Current())
            events->Process();
    });
    Frame::Hook(Frame::Canvases, Canvas::UpdateAll);
    Frame::Hook(Frame::DebugGui, DebugGui::Draw);
    Engine::AtStop([] { Canvas::s_BeforeRender.Clear(); });
    Engine::AtStop(DebugGui::Clear);
    Engine::AtStop(LayoutQueue::Clear);
}

} // namespace tessel
