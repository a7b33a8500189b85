#include "engine/ui/register.h"

#include "engine/scene/engine.h"
#include "engine/scene/frame.h"
#include "engine/ui/debug_gui.h"
#include "engine/ui/event_system.h"
#include "engine/ui/image.h"
#include "engine/ui/slider.h"
#include "engine/ui/stack_layout.h"
#include "engine/ui/text.h"

namespace tessel {

void RegisterUi()
{
    DescribeUiTransform();
    DescribeCanvas();
    DescribeGraphic();
    DescribeText();
    DescribeImages();
    DescribeSlider();
    DescribeLayoutQueue();
    DescribeStackLayout();
    DescribeEvents();
    Frame::Hook(Frame::Pointers, [] {
        if (EventSystem* events = EventSystem::Current())
            events->Process();
    });
    Frame::Hook(Frame::Canvases, Canvas::UpdateAll);
    Frame::Hook(Frame::DebugGui, DebugGui::Draw);
    Engine::AtStop(DebugGui::Clear);
    Engine::AtStop(LayoutQueue::Clear);
}

} // namespace tessel
