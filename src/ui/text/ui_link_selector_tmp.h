// Beside a UILocalizedTMP: a second receiver of its links, which goes by where the first finger is now.
#pragma once
#include "src/ui/text/ui_localized_tmp.h"

class UILinkSelectorTMP : public tessel::Component, public tessel::IPointerHandler {
public:
    using OnLinkSelect = tessel::Delegate<void(const std::string& linkContent)>;

    void SetLinkSelectCallback(OnLinkSelect callback) { m_LinkSelectHandler = std::move(callback); }
    void OnPointerClick(const tessel::PointerData& eventData);

    unsigned PointerKinds() const override { return unsigned(tessel::PointerKind::Click); }
    void OnPointer(tessel::PointerKind, const tessel::PointerData& event) override { OnPointerClick(event); }
    void OnStart() override;
    void OnDestroy() override { m_LinkSelectHandler = nullptr; }

    OnLinkSelect m_LinkSelectHandler;

private:
    tessel::Ref<UILocalizedTMP> m_TargetTMP;
};

void DescribeUILinkSelectorTMP();
