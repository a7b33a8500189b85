/*
 * Switches a list of objects to one state in OnEnable and, as the time since then reaches each
 * delay, to the opposite one in OnFrame. Enabling again restarts the clock and all the delays.
 */
#include "src/ui/core/components/active_delay_compnent.h"

#include "engine/core/type.h"
#include "engine/scene/time.h"

namespace {
constexpr float kLeastDelay = 0.00001f;
} // namespace

void ActiveDelayCompnent::OnEnable()
{
    m_PlayedTime = 0;
    for (size_t i = 0; i < m_Delayers.size(); ++i) // by index: the objects' scripts may assign the list
        if (Delayer& delayer = m_Delayers[i]; delayer.gameObject && delayer.delay > kLeastDelay) {
            delayer.alive = true;
            delayer.gameObject->SetActive(m_IsActive);
        }
}

void ActiveDelayCompnent::OnFrame()
{
    m_PlayedTime += tessel::Time::Delta();
    for (size_t i = 0; i < m_Delayers.size(); ++i)
        if (Delayer& delayer = m_Delayers[i]; delayer.alive && delayer.delay <= m_PlayedTime) {
            // Cleared before SetActive, after which the reference must not be used: a script run
            // by that call may have replaced the list.
            delayer.alive = false;
            if (delayer.gameObject)
                delayer.gameObject->SetActive(!m_IsActive);
        }
}

void DescribeActiveDelayCompnent()
{
    tessel::Describe<Delayer>("Delayer").Data("gameObject", &Delayer::gameObject).Data("delay", &Delayer::delay);
    tessel::Describe<ActiveDelayCompnent, tessel::Component>("ActiveDelayCompnent")
        .Data("m_Delayers", &ActiveDelayCompnent::m_Delayers)
        .Data("m_IsActive", &ActiveDelayCompnent::m_IsActive);
}
