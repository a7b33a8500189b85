/*
 * Puts errors and template faults of the scroll views into the log. LogCurrentError writes an
 * exception caught around a callback, while CheckView and CheckPivot only warn and return, so the
 * view goes on being set up.
 */
#include "src/ui/scroll/scroll_errors.h"

#include "engine/data/text.h"
#include "engine/ui/graphic.h"

#include <algorithm>

void LogCurrentError(const tessel::Component& view, const std::string& where)
{
    const std::exception_ptr error = std::current_exception();
    tessel::Log::Write(tessel::LogKind::Exception, TitleOf(view) + ": " + where + " failed: " + tessel::TextOf(error),
                       tessel::TracebackOf(error));
}

void CheckView(const tessel::Component& view, const tessel::UiTransform& viewport)
{
    // Written as a negated test, so that a size that is not a number is reported as well.
    if (const tessel::Vec2 size = viewport.GetLocalRect().Size(); !(size.x > 0 && size.y > 0))
        WarnOfFault(view,
                    tessel::Format("nothing can be seen of it, its viewport measures {0} by {1}", size.x, size.y));
    const auto* canvas = view.GetOwner()->GetInParents<tessel::Canvas>();
    if (canvas && !canvas->GetOwner()->Get<tessel::Raycaster>())
        WarnOfFault(view, "no finger can move it, since its canvas \"" + canvas->GetOwner()->GetName() +
                              "\" has no Raycaster");
    // A view without any graphic draws no warning here; with some, one that takes hits is enough.
    const auto graphics = view.GetOwner()->AllInChildren<tessel::Graphic>();
    if (!graphics.empty() && std::ranges::none_of(graphics, &tessel::Graphic::GetTakesHits))
        WarnOfFault(view, "no finger can move it, since nothing in it takes hits: give it an Image");
}

void CheckPivot(const tessel::Component& view, const std::string& part, tessel::Vec2 is, tessel::Vec2 wanted)
{
    // The text names the wanted pivot first, then the present one.
    if (is != wanted)
        WarnOfFault(view, tessel::Format("{0} stands aside, give it the pivot [{1}, {2}] and not [{3}, {4}]", part,
                                         wanted.x, wanted.y, is.x, is.y));
}
