#include "engine/render/command_buffer.h"

#include "engine/data/text.h"
#include "engine/render/render_log.h"

namespace tessel {

void CommandBuffer::CopyCurrentTarget(RenderTexture* to)
{
    m_Commands.push_back(Format("copy current target to {0} {1}x{2}", to->GetName(), to->GetWidth(), to->GetHeight()));
}

void CommandBuffer::ExecuteNow() const
{
    if (RenderLog::s_On)
        RenderLog::s_Lines.insert(RenderLog::s_Lines.end(), m_Commands.begin(), m_Commands.end());
}

} // namespace tessel
