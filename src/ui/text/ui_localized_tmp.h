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
    void OnDestroy() override;

    std::string m_CustomFontName;
    bool m_ReadFromStringTable = true;
    HrefDelegate onHrefClick;
    std::string m_MatName; // without its extension
    bool m_AutoLoadMat = false;

private:
    using tessel::Text::SetText; // callers who mean this one say so through a Text
    void LoadMaterial();

    FontHold m_CustomFont;
    ResRequestPtr m_request; // of the material
};

// Beside a UILocalizedTMP: a second receiver of its links, which goes by where the first finger is now.
class UILinkSelectorTMP : public tessel::Component, public tessel::IPointerHandler {
public:
    using OnLinkSelect = tessel::Delegate<void(const std::string& linkContent)>;

    void SetLinkSelectCallback(OnLinkSelect callback) { m_LinkSelectHandler = std::move(callback); }
    void OnPointerClick(const tessel::PointerData& eventData);

    unsigned PointerKinds() const override { return unsigned(tessel::PointerKind::Click); }
    void OnPointer(tessel::PointerKind, const tessel::PointerData& event) override { OnPointerClick(event); }
    void OnStart() override;
    void OnDestroy() override { m_LinkSelectHandler = nullptr; }

private:
    tessel::Ref<UILocalizedTMP> m_TargetTMP;
    tessel::Ref<tessel::Camera> m_UICamera;
    OnLinkSelect m_LinkSelectHandler;
};

void DescribeUILocalizedTMP();
