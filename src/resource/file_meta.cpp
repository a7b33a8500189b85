/*
 * Writes a file's entry as seven fields in fixed order, parted by bars.
 */
#include "src/resource/file_meta.h"

#include "engine/data/text.h"

std::string FileMeta::ToString() const
{
    return tessel::Format("{0}|{1}|{2}|{3}|{4}|{5}|{6}", m_Key.Name, m_Key.MD5UInt.ToString(), m_Len, m_Files, m_Offset,
                          m_flag, m_ActivityID);
}
