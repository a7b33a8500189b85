#include "src/ui/scroll/scroll_errors.h"

#include "engine/scene/scene_object.h"

std::string TitleOf(const tessel::Component& view)
{
    const tessel::Type* type = tessel::Type::Of(typeid(view));
    const std::string name = type ? type->m_Name : "a view";
    return view.Alive() ? name + " on \"" + view.GetOwner()->GetName() + "\"" : name + " (destroyed)";
}

void LogCurrentError(const tessel::Component& view, const std::string& where)
{
    const std::exception_ptr error = std::current_exception();
    tessel::Log::Write(tessel::LogKind::Exception, TitleOf(view) + ": " + where + " failed: " + tessel::TextOf(error),
                       tessel::TracebackOf(error));
}
