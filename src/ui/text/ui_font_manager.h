// Fonts by the name of their template: each is loaded once, counted, and unloaded when its last holder gives it back,
// unless ResourceConfig::s_CacheFont keeps it.
#pragma once
#include "engine/scene/component.h"
#include "engine/ui/text.h"
#include "src/base/lifetime/singleton.h"
#include "src/resource/renew.h"

enum class UIFontType { Font = 0, FontAsset = 1 };

// Stands on the root of a font template.
class UIFont : public tessel::Component {
public:
    tessel::Font* UseFont() const { return m_UseFont.Get(); } // for plain texts
    void SetUseFont(tessel::Font* font) { m_UseFont = font; }
    tessel::Asset* UseFontAsset() const { return m_UseFontAsset.Get(); } // for advanced texts, when it is a font
    void SetUseFontAsset(tessel::Asset* asset) { m_UseFontAsset = asset; }

    UIFontType m_FontType = UIFontType::Font;
    tessel::Ref<tessel::Font> m_UseFont;
    tessel::Ref<tessel::Asset> m_UseFontAsset;
};

class UIFontManager : public BaseUtil::ASingleton<UIFontManager> {
public:
    // Takes one reference when the template loads, also when it has no UIFont. The name has its extension.
    UIFont* PopUIFont(const std::string& name);
    ResRequestPtr RequestOf(const std::string& name) const { return s_UIFonts.at(name).m_ResRequests.back(); }
    static void PushUIFont(const std::string& name); // gives one back; never makes the manager
    void PushFont(const std::string& name);

    void Dispose() override;

private:
    friend class BaseUtil::NonPublicCtor<UIFontManager>;
    UIFontManager() = default;

    struct CustomFont {
        std::vector<ResRequestPtr> m_ResRequests; // the newest last: texts may show what an update has replaced
        tessel::Ref<UIFont> m_UIFont;
        int32_t m_Refn = 0;
    };
    std::map<std::string, CustomFont> s_UIFonts;
};

// The reference that one text holds: it gives back only what was counted.
class FontHold {
public:
    FontHold() = default;
    FontHold(const FontHold&) = delete;
    ~FontHold() { GiveBack(); } // no OnDestroy comes to a text that was never shown
    // In place of the one before. None when there is no such font, which `text` is told for: then the one before stays,
    // as the text still shows it.
    UIFont* Take(const std::string& name, const tessel::Component& text);
    void GiveBack();
    // After App.DisposeAll: the same again, when there is one. None when the text has another font by now, or lost
    // none.
    UIFont* Renew(const tessel::Text& text);

private:
    ResRequestPtr m_Font; // none: nothing was counted
    std::string m_Name;
};

void DescribeUIFont();
