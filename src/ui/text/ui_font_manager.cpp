/*
 * Loads font templates by name and counts the texts that use each one. A FontHold takes its
 * reference through PopUIFont and returns it through PushUIFont; at zero the requests gathered
 * under that name are disposed together. When the newest request is out of date, the next taker
 * loads again and adds a request to the same entry, so that earlier holders stay counted.
 */
#include "src/ui/text/ui_font_manager.h"

#include "engine/scene/component_faults.h"
#include "engine/scene/scene_object.h"
#include "src/resource/settings/resource_config.h"
#include "src/ui/core/ui_helper.h"

UIFont* UIFontManager::PopUIFont(const std::string& name)
{
    // An entry gets a request in the same call that creates it, so back() has one to return.
    if (auto known = s_UIFonts.find(name);
        known != s_UIFonts.end() && known->second.m_ResRequests.back()->IsUpToDate()) {
        ++known->second.m_Refn;
        return known->second.m_UIFont.Get();
    }
    const ResRequestPtr request = UIHelper::SyncLoadAsset(name, LoadType::SceneObject);
    const auto* object = request ? request->ObjAs<tessel::SceneObject>() : nullptr;
    if (!object) {
        if (request)
            request->Dispose();
        return nullptr;
    }
    CustomFont& font = s_UIFonts[name]; // with the holders that it had before
    font.m_ResRequests.push_back(request);
    font.m_UIFont = object->Get<UIFont>();
    ++font.m_Refn;
    return font.m_UIFont.Get();
}

void UIFontManager::PushUIFont(const std::string& name)
{
    if (auto* manager = BaseUtil::SingletonManager::TryGetSingleton<UIFontManager>())
        manager->PushFont(name);
}

void UIFontManager::PushFont(const std::string& name)
{
    const auto known = s_UIFonts.find(name);
    // The count falls before the cache setting is asked. With two holders the first return gives 1
    // and stops, the second gives 0 and unloads. A cached font stays in the map at 0, and the next
    // PopUIFont makes that 1 without a load.
    if (known == s_UIFonts.end() || --known->second.m_Refn != 0 || ResourceConfig::s_CacheFont)
        return;
    const CustomFont font = std::move(s_UIFonts.extract(known).mapped());
    for (const ResRequestPtr& request : font.m_ResRequests)
        request->Dispose();
}

void UIFontManager::Dispose()
{
    // The map is emptied first, so a text that gives its font back later finds no entry and
    // changes nothing.
    for (auto& [name, font] : std::exchange(s_UIFonts, {}))
        for (const ResRequestPtr& request : font.m_ResRequests)
            request->Dispose();
    ASingleton::Dispose();
}

UIFont* FontHold::Take(const std::string& name, const tessel::Component& text)
{
    UIFontManager* manager = UIFontManager::Instance();
    UIFont* font = manager ? manager->PopUIFont(name) : nullptr;
    if (!font) {
        UIFontManager::PushUIFont(name); // a template without a font was counted; one that did not load has no entry
        WarnOfFault(text, "it keeps its font: \"" + name + "\" is no template with a UIFont" +
                              (name.ends_with(".prefab") ? "" : ", whose name ends in \".prefab\""));
        return nullptr;
    }
    // The old reference goes only after the new one is counted. Taking the same name again moves
    // its count from 1 to 2 and back to 1; the other order would reach 0 and unload the font.
    // m_Name must still be the old name here.
    GiveBack();
    m_Font = manager->RequestOf(name);
    m_Name = name;
    return font;
}

UIFont* FontHold::Renew(const tessel::Text& text)
{
    if (!HasLostAssets(m_Font))
        return nullptr;
    const tessel::Font* shown = text.GetFont(); // what is lost is still there for some frames
    const auto* object = m_Font->ObjAs<tessel::SceneObject>();
    const auto* lost = object ? object->Get<UIFont>() : nullptr;
    const bool isLost = !shown || (lost && (shown == lost->UseFont() || shown == lost->UseFontAsset()));
    return isLost ? Take(std::string(m_Name), text) : nullptr;
}

void FontHold::GiveBack()
{
    // Clearing m_Font makes a second call harmless: OnDestroy and the destructor both end up here.
    if (std::exchange(m_Font, nullptr))
        UIFontManager::PushUIFont(m_Name);
}

void DescribeUIFont()
{
    tessel::Describe<UIFontType>("UIFontType")
        .Constant("Font", UIFontType::Font)
        .Constant("FontAsset", UIFontType::FontAsset);
    tessel::Describe<UIFont, tessel::Component>("UIFont")
        .Data("m_FontType", &UIFont::m_FontType)
        .Data("m_UseFont", &UIFont::m_UseFont)
        .Data("m_UseFontAsset", &UIFont::m_UseFontAsset);
}
