/*
 * Forwards a toggle's changes to one stored function. The component hooks its own bool overload to
 * the toggle, and that overload calls whatever function is stored at the time.
 */
#include "src/ui/widgets/selection/k4v_toggle.h"

#include "engine/scene/component_faults.h"
#include "engine/ui/widgets/toggle.h"

#include <stdexcept>

using Listener = tessel::Delegate<void(bool)>;

void K4VToggle::OnValueChanged(Listener onValueChanged)
{
    auto* toggle = GetOwner()->Get<tessel::Toggle>();
    // Thrown before anything is stored, so a failed call leaves the previous function in place.
    if (!toggle)
        throw std::runtime_error(TitleOf(*this) + ": needs a Toggle");
    m_OnValueChanged = std::move(onValueChanged);
    // The cast picks the bool overload. A later call builds an equal delegate, by which Remove
    // finds this one.
    const Listener own(this, static_cast<void (K4VToggle::*)(bool)>(&K4VToggle::OnValueChanged));
    if (m_OnValueChanged)
        toggle->m_OnChanged = own;
    else
        toggle->m_OnChanged.Remove(own);
}

void K4VToggle::OnValueChanged(bool selected)
{
    if (m_OnValueChanged)
        m_OnValueChanged(selected);
}

void DescribeK4VToggle()
{
    tessel::Describe<K4VToggle, tessel::Component>("K4VToggle")
        .Method<void, K4VToggle, Listener>("OnValueChanged", &K4VToggle::OnValueChanged)
        .Method<void, K4VToggle, bool>("OnValueChanged", &K4VToggle::OnValueChanged);
}
