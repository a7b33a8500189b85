/*
 * Gives an advanced text the key look-up and the counted font, and adds a material loaded by name
 * and links that answer clicks. At creation the font comes before the material, because the
 * material is given the main texture of the font in use. Each later text first renews a font or
 * material that was lost, in the same order.
 */
#include "src/ui/text/ui_localized_tmp.h"

#include "src/resource/renew.h"
#include "src/ui/core/ui_helper.h"

using namespace tessel;

void UILocalizedTMP::OnCreate()
{
    // The template holds a general asset here; one that is no font comes out of the cast as null.
    if (const UIFont* font = m_CustomFontName.empty() ? nullptr : m_CustomFont.Take(m_CustomFontName, *this))
        SetFont(dynamic_cast<Font*>(font->UseFontAsset()));
    if (const auto text = m_ReadFromStringTable ? LookUp(GetText()) : std::nullopt)
        SetText(*text);
    if (m_AutoLoadMat && !m_MatName.empty())
        LoadMaterial();
}

void UILocalizedTMP::OnCloned(Component& copy, CopyMap&) const
{
    static_cast<UILocalizedTMP&>(copy).m_HasOwnText = m_HasOwnText;
}

void UILocalizedTMP::LoadMaterial()
{
    m_request = UIHelper::SyncLoadAsset(m_MatName + ".mat", LoadType::Mat);
    // The request is stored before this test, so that the OnDestroy below can dispose it. The
    // label's own end may have come before the request was there.
    if (!Alive()) { // by a script that the look-up or the load has run
        LogWrapper::LogError("UILocalizedTMP:OnABLoad() Failed, this == null");
        return OnDestroy();
    }
    auto* material = m_request ? m_request->ObjAs<Material>() : nullptr;
    if (!material)
        return LogWrapper::LogError("[res] UILocalizedTMP OnABLoad error " + m_MatName);
    material->SetMainTexture(MainTexture()); // it is to draw the font's own glyphs
    SetFontMaterial(material);
}

void UILocalizedTMP::OnDestroy()
{
    m_CustomFont.GiveBack();
    onHrefClick = nullptr;
    // The request leaves the member before it is disposed, since LoadMaterial can call OnDestroy a
    // second time.
    if (const ResRequestPtr request = std::move(m_request))
        request->Dispose();
}

void UILocalizedTMP::SetText(const std::string& strText)
{
    MarkLocalized();
    SetText(ToUtf16(strText));
}

void UILocalizedTMP::SetText(std::u16string text)
{
    ReplaceLookUp(*this);
    if (const UIFont* font = m_CustomFont.Renew(*this))
        SetFont(dynamic_cast<Font*>(font->UseFontAsset()));
    if (HasLostAssets(m_request)) {
        const Material* shown = GetFontMaterial(); // the font's when ours is gone, or what a script has set since
        // Only a missing material, the lost one or the font's own is replaced; another one was set
        // on purpose and stays.
        if (!shown || shown == m_request->ObjAs<Material>() || (GetFont() && shown == GetFont()->GetMaterial()))
            LoadMaterial();
    }
    AdvancedText::SetText(std::move(text));
}

std::optional<std::string> UILocalizedTMP::LinkAt(Vec2 screen, Camera* camera)
{
    const int link = FindLink(screen, camera);
    // FindLink gives an index into GetLinks, or a negative number when no link is hit.
    return link < 0 ? std::nullopt : std::optional(GetLinks()[link].m_Id);
}

void UILocalizedTMP::OnPointerClick(const PointerData& event)
{
    // The event may be null, as scripts can call this without one. The position and camera come
    // from the event itself, not from where the pointer is now.
    const auto id = event ? LinkAt(event->m_Position, event->PressCamera()) : std::nullopt;
    if (id && onHrefClick)
        onHrefClick(*id);
}

void DescribeUILocalizedTMP()
{
    using T = UILocalizedTMP;
    Describe<T, AdvancedText>("UILocalizedTMP")
        .Data("m_CustomFontName", &T::m_CustomFontName)
        .Data("m_ReadFromStringTable", &T::m_ReadFromStringTable)
        .Stored("m_KeyString", &T::KeyString, &T::SetKeyString)
        .Data("m_HasBeenLocalized", &T::m_HasBeenLocalized)
        .Data("m_MatName", &T::m_MatName)
        .Data("m_AutoLoadMat", &T::m_AutoLoadMat)
        .Data("onHrefClick", &T::onHrefClick)
        .Method(
            "SetText", +[](T& label, const std::string& strText) { label.SetText(strText); }, Defaults(nullptr))
        .Static(
            "HrefDelegate", +[](T::HrefDelegate function) { return function; })
        .Method("OnPointerClick", &T::OnPointerClick, Defaults(nullptr));
}
