/*
 * Calls a method of a component by its name, passing the arguments on, and does nothing when the
 * target is empty.
 */
#include "engine/ui/template_listener.h"

#include "engine/core/type.h"

namespace tessel {

void TemplateListener::Call(List arguments) const
{
    if (target)
        CallByName(*target, method, std::move(arguments));
}

void DescribeTemplateListener()
{
    Describe<TemplateListener>("TemplateListener")
        .Data("target", &TemplateListener::target)
        .Data("method", &TemplateListener::method);
}

} // namespace tessel
