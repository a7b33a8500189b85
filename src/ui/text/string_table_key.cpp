/*
 * Turns a label's key into the player's text through one call to the scripts. LookUp goes by two
 * flags, whether the label is localised and whether code has given it a text, and spends both. A
 * script error is logged with its traceback and comes out as no text, so the label keeps what it
 * shows.
 */
#include "src/ui/text/string_table_key.h"

#include "engine/data/text.h"
#include "engine/scene/scene_object.h"
#include "src/luahost/script_manager.h"

namespace {

void LogCurrentError()
{
    const std::exception_ptr error = std::current_exception();
    LogWrapper::LogError(tessel::TextOf(error) + "\n" + tessel::TracebackOf(error));
}

} // namespace

/// @calls StringTable.Get(key) -> text?: the text of a localised label in the player's language.
tessel::Script LuaStringTable_Get()
{
    try {
        return ScriptManager::GetFunction("StringTable.Get");
    } catch (...) {
        LogCurrentError();
    }
    return nullptr;
}

std::optional<std::u16string> StringTableKey::LookUp(const std::u16string& authored, bool blank)
{
    // The first call marks the label localised even when it then returns nothing. With a text of
    // its own that call only clears m_HasOwnText, and later calls stop at the first flag.
    if (std::exchange(m_HasBeenLocalized, true) || std::exchange(m_HasOwnText, false))
        return std::nullopt;
    if (m_KeyString.empty())
        m_KeyString = tessel::ToUtf8(authored);
    std::erase(m_KeyString, '\r');
    const tessel::Script get = m_KeyString.empty() ? nullptr : LuaStringTable_Get();
    if (!get)
        return std::nullopt;
    // Blanking needs a key and running scripts too; without them the label stays as it is.
    if (blank)
        return u"";
    try {
        return get->Invoke<std::optional<std::u16string>>(m_KeyString);
    } catch (...) {
        LogCurrentError();
        return std::nullopt;
    }
}

void StringTableKey::MarkLocalized()
{
    m_HasBeenLocalized = true;
    m_KeyString.clear();
}

void StringTableKey::ReplaceLookUp(const tessel::Component& label)
{
    if (!m_HasBeenLocalized && !m_KeyString.empty() && label.GetOwner()->IsInScene()) // else a template fills it
        m_HasOwnText = true;
}

void StringTableKey::SetKeyString(std::string key)
{
    m_HasOwnText = m_HasOwnText && key.empty(); // else the text would become the key
    m_KeyString = std::move(key);
}
