// A label that comes out in the current language without code: at its creation it replaces its key by the scripts' text
// for it, and takes the font, size and direction that its template gives for the language.
#pragma once
#include "engine/ui/text.h"
#include "src/resource/settings/localization.h"
#include "src/ui/text/string_table_key.h"
#include "src/ui/text/ui_font_manager.h"

class UILocalizationText : public tessel::Text, public StringTableKey {
public:
    enum class Towards { Left = 0, Right = 1 };
    struct LocalizedFontConfig {
        LanguageType languageType = LanguageType::us;
        std::string fontPrefabName;
    };
    struct LocalizedSizeConfig {
        LanguageType languageType = LanguageType::us;
        int32_t fontSize = 0;
    };
    struct LocalizedTowardsConfig { // turns the text by a quarter
        LanguageType languageType = LanguageType::us;
        Towards towards = Towards::Left;
        bool changeParentSize = false; // its height becomes the text's length with these margins
        float bottom = 0, top = 0;
    };
    template <class Config>
    using PerLanguage = tessel::SharedList<tessel::SharedRecord<Config>>; // the first for the language counts

    // Shows a text that is localised already. Not the engine's setter, which blanks, limits and marks nothing.
    void SetText(const std::string& strText) { SetReadyText(tessel::ToUtf16(strText)); }
    static void SetTextOf(tessel::Text& label, std::u16string text); // that for a localised label, else the setter
    void SwitchFont(const std::string& fontName);
    bool NeedEnConvertEmpty() const;

    void OnCreate() override;
    void OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const override;
    void OnDestroy() override { m_CustomFont.GiveBack(); }

    std::string m_CustomFontName;
    bool ReadFromStringTable = true;
    bool EnConvertEmpty = false; // stays empty in the languages of Latin letters
    PerLanguage<LocalizedFontConfig> m_LocalizedFontList;
    PerLanguage<LocalizedSizeConfig> m_LocalizedSizeList;
    PerLanguage<LocalizedTowardsConfig> m_LocalizedTowardsList;
    bool m_LimitWidth = false; // is squeezed to m_MaxWidth
    int32_t m_MaxWidth = 0;

protected:
    void SetText(std::u16string text) override; // callers who mean this one say so through a Text
    void RenewFont();                           // one that is lost

private:
    void SetReadyText(std::u16string text);
    void LoadFont();
    void refreshMaxWidth();
    void Turn(const LocalizedTowardsConfig& config);

    FontHold m_CustomFont;
    bool m_IsTurned = false;
};

void DescribeUILocalizationText();
