/*
 * Fits a label to the current language in one pass at creation: text first, then font, size, width
 * limit and direction. Text that comes later takes one of two ways. The engine's setter only holds
 * off a look-up that is still to come and renews a lost font, while SetReadyText also ends the
 * look-up for good, applies EnConvertEmpty and squeezes the text to its width.
 */
#include "src/ui/text/ui_localization_text.h"

#include "engine/animation/tween.h"
#include "engine/ui/content_fitter.h"
#include "src/ui/core/game_object_helper.h"

using namespace tessel;

namespace {

template <class Config>
std::optional<Config> ForCurLanguage(const UILocalizationText::PerLanguage<Config>& list)
{
    // Without an entry for the language the result is empty, and the caller leaves the font name,
    // size or direction as the template has it.
    for (const auto& config : list)
        if (config->languageType == Localization::GetCurLanguage())
            return *config;
    return std::nullopt;
}

} // namespace

void UILocalizationText::OnCreate()
{
    // LookUp has marked the label localised before SetText runs, so ReplaceLookUp does not take
    // this text for one that code has set.
    const auto text = ReadFromStringTable ? LookUp(GetSourceText(), NeedEnConvertEmpty()) : std::nullopt;
    if (text && Alive()) // the scripts have run, and may have ended it
        SetText(*text);
    // Asked again outside the branch above, because a script can end the label and still return no
    // text.
    if (!Alive())
        return;
    LoadFont();
    if (const auto size = ForCurLanguage(m_LocalizedSizeList))
        SetFontSize(size->fontSize);
    // This waits for the font and the size, since the width of the text depends on both.
    if (m_LimitWidth && !GetText().empty())
        refreshMaxWidth();
    if (const auto towards = ForCurLanguage(m_LocalizedTowardsList))
        Turn(*towards);
}

void UILocalizationText::OnCloned(Component& copy, CopyMap&) const
{
    // Neither field is among the described ones, so they are handed over here. A copy whose sides
    // are already swapped would have them swapped back by its own Turn if m_IsTurned were lost.
    static_cast<UILocalizationText&>(copy).m_IsTurned = m_IsTurned;
    static_cast<UILocalizationText&>(copy).m_HasOwnText = m_HasOwnText;
}

bool UILocalizationText::NeedEnConvertEmpty() const
{
    using enum LanguageType;
    const LanguageType language = Localization::GetCurLanguage();
    return EnConvertEmpty && (language == us || language == pt || language == es || language == idn);
}

void UILocalizationText::SetText(std::u16string text)
{
    // Before the look-up, on a label with a key that is in the scene, this sets m_HasOwnText, and
    // OnCreate then keeps the text given here. The font is renewed before the text goes in, so
    // that the new text does not go into a lost font.
    ReplaceLookUp(*this);
    RenewFont();
    Text::SetText(std::move(text));
}

void UILocalizationText::RenewFont()
{
    if (const UIFont* font = m_CustomFont.Renew(*this))
        SetFont(font->UseFont());
}

void UILocalizationText::SetReadyText(std::u16string text)
{
    // Marking comes first, so that ReplaceLookUp inside SetText finds nothing left to replace. It
    // also drops the key.
    MarkLocalized();
    if (NeedEnConvertEmpty())
        return SetText(std::u16string());
    SetText(std::move(text));
    if (m_LimitWidth && Alive())
        refreshMaxWidth();
}

void UILocalizationText::SetTextOf(Text& label, std::u16string text)
{
    if (auto* localized = dynamic_cast<UILocalizationText*>(&label))
        localized->SetReadyText(std::move(text));
    else
        label.SetText(std::move(text));
}

void UILocalizationText::LoadFont()
{
    // The language's font overwrites the template's m_CustomFontName; when both are missing, the
    // label keeps the font it has.
    if (const auto config = ForCurLanguage(m_LocalizedFontList))
        m_CustomFontName = config->fontPrefabName;
    if (!m_CustomFontName.empty())
        SwitchFont(m_CustomFontName);
}

void UILocalizationText::SwitchFont(const std::string& fontName)
{
    // The name is kept even when Take fails, so it can differ from the font on show.
    m_CustomFontName = fontName;
    if (const UIFont* font = m_CustomFont.Take(fontName, *this))
        SetFont(font->UseFont());
}

void UILocalizationText::refreshMaxWidth()
{
    GetTransform()->SetLocalScale({GameObjectHelper::GetTextScale(this, GetText(), float(m_MaxWidth)), 1, 1});
}

void UILocalizationText::Turn(const LocalizedTowardsConfig& config)
{
    UiTransform* rect = GetRect();
    if (!rect)
        return;
    // The sides are swapped only once, however often Turn runs. With its anchors together, a label
    // of 40 by 200 becomes 200 by 40, and the quarter turn makes it cover 40 by 200 again, with
    // its lines along the long side.
    if (!std::exchange(m_IsTurned, true))
        rect->SetSizeDelta({rect->GetSizeDelta().y, rect->GetSizeDelta().x});
    rect->SetLocalEuler({0, 0, config.towards == Towards::Left ? 90 : -90});
    if (!config.changeParentSize)
        return;
    // The fitter makes the label as wide as its text. Turned, that width runs upwards, so it goes
    // into the parent's height: a text 300 long with margins of 10 and 20 gives 330. The parent's
    // width stays.
    GameObjectHelper::GetOrAdd<ContentFitter>(*GetOwner()).SetHorizontal(FitMode::Preferred);
    if (auto* parent = dynamic_cast<UiTransform*>(rect->GetParent()))
        parent->SetSizeDelta({parent->GetSizeDelta().x, config.bottom + config.top + GetPreferredWidth()});
}

void DescribeUILocalizationText()
{
    using L = UILocalizationText;
    Describe<L::Towards>("Towards").Constant("Left", L::Towards::Left).Constant("Right", L::Towards::Right);
    Describe<L::LocalizedFontConfig>("LocalizedFontConfig")
        .New<>()
        .Data("languageType", &L::LocalizedFontConfig::languageType)
        .Data("fontPrefabName", &L::LocalizedFontConfig::fontPrefabName);
    Describe<L::LocalizedSizeConfig>("LocalizedSizeConfig")
        .New<>()
        .Data("languageType", &L::LocalizedSizeConfig::languageType)
        .Data("fontSize", &L::LocalizedSizeConfig::fontSize);
    Describe<L::LocalizedTowardsConfig>("LocalizedTowardsConfig")
        .New<>()
        .Data("languageType", &L::LocalizedTowardsConfig::languageType)
        .Data("towards", &L::LocalizedTowardsConfig::towards)
        .Data("changeParentSize", &L::LocalizedTowardsConfig::changeParentSize)
        .Data("bottom", &L::LocalizedTowardsConfig::bottom)
        .Data("top", &L::LocalizedTowardsConfig::top);
    DescribeSharedList<SharedRecord<L::LocalizedFontConfig>>("LocalizedFontList");
    DescribeSharedList<SharedRecord<L::LocalizedSizeConfig>>("LocalizedSizeList");
    DescribeSharedList<SharedRecord<L::LocalizedTowardsConfig>>("LocalizedTowardsList");
    // Scripts get the SetText that takes ready text, so a text from them ends the look-up. The key
    // goes through SetKeyString instead of being plain data, because a key that is not empty must
    // also withdraw m_HasOwnText.
    Describe<L, Text>("UILocalizationText")
        .Data("m_CustomFontName", &L::m_CustomFontName)
        .Data("ReadFromStringTable", &L::ReadFromStringTable)
        .Data("EnConvertEmpty", &L::EnConvertEmpty)
        .Stored("m_KeyString", &L::KeyString, &L::SetKeyString)
        .Data("m_HasBeenLocalized", &L::m_HasBeenLocalized)
        .Data("m_LocalizedFontList", &L::m_LocalizedFontList)
        .Data("m_LocalizedSizeList", &L::m_LocalizedSizeList)
        .Data("m_LocalizedTowardsList", &L::m_LocalizedTowardsList)
        .Data("m_LimitWidth", &L::m_LimitWidth)
        .Data("m_MaxWidth", &L::m_MaxWidth)
        .Method(
            "SetText", +[](L& label, const std::string& strText) { label.SetText(strText); }, Defaults(nullptr))
        .Method("SwitchFont", &L::SwitchFont)
        .Method(
            "TweenText", +[](L& label, std::u16string end, float s) { return Tween::TextOf(&label, end, s); })
        .Method(
            "TweenColor", +[](L& label, Color end, float s) { return Tween::ColorOf(&label, end, s); })
        .Method(
            "TweenBlendableColor", +[](L& label, Color end, float s) { return Tween::BlendColorOf(&label, end, s); })
        .Method(
            "TweenFade", +[](L& label, float end, float s) { return Tween::FadeOf(&label, end, s); });
}
