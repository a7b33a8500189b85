/*
 * Collects components that want a layout and calls them once a stage, ordered by depth in the
 * tree; it also tells listeners of new sizes of their rectangles. Requests gather in s_Asked,
 * lasting ones in s_Kept; Run joins both in s_Current, sorts it and runs the stages. s_Current
 * stays filled afterwards, so TellGraphicsDone must follow the Run whose components it means.
 */
#include "engine/ui/layout_queue.h"

#include "engine/core/log.h"

#include <algorithm>

namespace tessel {

namespace {

// The element is a bare pointer, so it may be used only after the reference beside it has shown
// that the component still runs.
struct Entry {
    Ref<Component> m_Component;
    ILayoutElement* m_Element;
    int m_Depth = 0;

    bool IsRunning() const { return m_Component && m_Component->IsRunning(); }
};

std::vector<Entry> s_Asked, s_Kept, s_Current;
std::vector<IRectListener*> s_Listeners;

Entry EntryOf(ILayoutElement* element)
{
    return {dynamic_cast<Component*>(element), element};
}

void AddBelow(const UiTransform* rect, std::vector<Entry>& to)
{
    if (rect)
        for (ILayoutElement* element : rect->GetOwner()->AllInChildren<ILayoutElement>())
            to.push_back(EntryOf(element));
}

template <class F>
void Guarded(const Component& component, F call)
{
    try {
        call();
    } catch (...) {
        Log::CurrentException("the layout of \"" + component.GetOwner()->GetName() + "\"");
    }
}

template <class Iterator, class F>
void CallEach(Iterator from, Iterator to, F call)
{
    for (; from != to; ++from)
        if (from->IsRunning())
            Guarded(*from->m_Component, [&] { call(*from->m_Element); });
}

void SortOutermostFirst(std::vector<Entry>& pass) // each running one once
{
    std::erase_if(pass, [](const Entry& entry) { return !entry.IsRunning(); });
    for (Entry& entry : pass)
        for (const Transform* at = entry.m_Component->GetTransform(); at; at = at->GetParent())
            ++entry.m_Depth;
    // The id puts two entries of one component side by side, where unique finds them.
    auto key = [](const Entry& entry) { return std::pair(entry.m_Depth, entry.m_Component.Id()); };
    std::ranges::sort(pass, {}, key);
    pass.erase(std::ranges::unique(pass, {}, key).begin(), pass.end());
}

void RunStages(std::vector<Entry>& pass)
{
    SortOutermostFirst(pass);
    // For an outer and an inner component the calls run inner, outer in Before, then outer, inner
    // in Layout and again in After.
    CallEach(pass.rbegin(), pass.rend(), [](ILayoutElement& element) { element.Rebuild(LayoutStage::Before); });
    for (LayoutStage stage : {LayoutStage::Layout, LayoutStage::After})
        CallEach(pass.begin(), pass.end(), [&](ILayoutElement& element) { element.Rebuild(stage); });
    CallEach(pass.begin(), pass.end(), [](ILayoutElement& element) { element.LayoutComplete(); });
}

} // namespace

IRectListener::IRectListener() : m_Slot(s_Listeners.size())
{
    s_Listeners.push_back(this);
}

IRectListener::~IRectListener()
{
    // The last one moves into the gap: when a leaves a, b, c, then c takes slot 0. If the last
    // itself leaves, this writes its own values back.
    s_Listeners[m_Slot] = s_Listeners.back();
    s_Listeners[m_Slot]->m_Slot = m_Slot;
    s_Listeners.pop_back();
}

void IRectListener::TellAll()
{
    // By index: listeners may make others. None leaves meanwhile, as memory goes at the end of the frame.
    for (size_t i = 0; i < s_Listeners.size(); ++i) {
        IRectListener& listener = *s_Listeners[i];
        if (!listener.m_Component)
            listener.m_Component = dynamic_cast<Component*>(&listener);
        if (!listener.m_Component || !listener.m_Component->IsRunning())
            continue;
        const Vec2 size = listener.m_Component->GetTransform()->GetSize();
        if (std::exchange(listener.m_Seen, true) && size == listener.m_SeenSize)
            continue;
        // Stored before the call, so a listener that throws is not told again about the same size.
        listener.m_SeenSize = size;
        Guarded(*listener.m_Component, [&] { listener.OnRectChanged(); });
    }
}

void LayoutQueue::Register(ILayoutElement* element)
{
    s_Asked.push_back(EntryOf(element));
}

void LayoutQueue::Keep(ILayoutElement* element)
{
    // A new component may stand at the address of one that is gone, so an entry with an ended
    // component does not count.
    auto isIt = [&](const Entry& entry) { return entry.m_Element == element && entry.m_Component; };
    if (std::ranges::none_of(s_Kept, isIt))
        s_Kept.push_back(EntryOf(element));
}

void LayoutQueue::Mark(UiTransform* rect)
{
    AddBelow(rect, s_Asked);
}

void LayoutQueue::RebuildNow(UiTransform* rect)
{
    // A list of its own leaves s_Asked and s_Current untouched; those who asked stay in line for
    // the next Run.
    std::vector<Entry> pass;
    AddBelow(rect, pass);
    RunStages(pass);
}

void LayoutQueue::Run()
{
    std::erase_if(s_Kept, [](const Entry& entry) { return !entry.IsRunning(); });
    s_Current.clear();
    s_Current.swap(s_Asked); // who asks from now on waits for the next pass
    // Copies go in, so the entries in s_Kept keep a depth of 0 for the count of the next pass.
    s_Current.insert(s_Current.end(), s_Kept.begin(), s_Kept.end());
    RunStages(s_Current);
}

void LayoutQueue::TellGraphicsDone()
{
    CallEach(s_Current.begin(), s_Current.end(), [](ILayoutElement& element) { element.GraphicUpdateComplete(); });
}

// s_Listeners is left out: listeners sign off in their destructor.
void LayoutQueue::Clear()
{
    s_Asked.clear();
    s_Kept.clear();
    s_Current.clear();
}

void DescribeLayoutQueue()
{
    Describe<LayoutStage>("LayoutStage")
        .Constant("Before", LayoutStage::Before)
        .Constant("Layout", LayoutStage::Layout)
        .Constant("After", LayoutStage::After);
    Describe<LayoutQueue>("LayoutQueue")
        .Static("Mark", &LayoutQueue::Mark)
        .Static("RebuildNow", &LayoutQueue::RebuildNow); // leaves hidden objects out
}

} // namespace tessel
