// The advanced text, localised by key. It may draw with a material loaded by name, and tells of clicks on its links.
#pragma once
#include "engine/ui/event_system.h"
#include "engine/ui/text.h"
#include "src/ui/text/string_table_key.h"
#include "src/ui/text/ui_font_manager.h"

class UILocalizedTMP : public tessel::AdvancedText, public StringTableKey, public tessel::IPointerHandler {
public:
    using HrefDelegate = tessel::Delegate<void(const std::string& linkId)>;

    void SetText(const std::string& strText);                                       // one that is localised already
    std::optional<std::string> LinkAt(tessel::Vec2 screen, tessel::Camera* camera); // its id
    void OnPointerClick(const tessel::PointerData& event);

    unsigned PointerKinds() const override { return unsigned(tessel::PointerKind::Click); }
    void OnPointer(tessel::PointerKind, const tessel::PointerData& event) override { OnPointerClick(event); }
    void OnCreate() override;
    void OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const override;
    void OnDestroy() override;

    std::string m_CustomFontName;
    bool m_ReadFromStringTable = true;
    HrefDelegate onHrefClick;
    std::string m_MatName; // without its extension
    bool m_AutoLoadMat = false;

private:
    void SetText(std::u16string text) override; // callers who mean this one say so through a Text
    void LoadMaterial();

    FontHold m_CustomFont;
    ResRequestPtr m_request; // of the material
};

void DescribeUILocalizedTMP();
