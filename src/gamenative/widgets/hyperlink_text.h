// A text with links, "Read <a href=policy>our policy</a>": it colours their labels and tells which one was tapped.
#pragma once
#include "engine/ui/event_system.h"
#include "engine/ui/template_listener.h"
#include "engine/ui/text.h"

struct HrefClickEvent : tessel::Event<const std::string&> {};
struct NormalTextClickEvent : tessel::Event<> {};

struct ClickAreas {
    float xMin, xMax, yMin, yMax;
};

struct HyperlinkInfo {
    int startIndex, endIndex; // of the label in vertices, if each of its blanks had some
    std::string linkUrl;
    size_t m_LabelBegin, m_LabelEnd;    // in the shown text
    std::vector<ClickAreas> clickAreas; // one a line of the label, as of the last mesh
};

class HyperlinkText : public tessel::Text, public tessel::IPointerHandler {
public:
    // The text as it is shown; makes the links anew.
    virtual std::u16string GetDealedText(const std::u16string& source);
    const std::u16string& GetShownText() const override { return colorAddedStr; }
    const std::vector<HyperlinkInfo>& HrefInfos() const { return hrefInfos; }

    void OnPointerClick(const tessel::PointerData& event);
    void OnHyperlinkTextInfo(const std::string& href); // opens it

    void OnCreate() override;
    void SetVerticesDirty() override;
    unsigned PointerKinds() const override { return unsigned(tessel::PointerKind::Click); }
    void OnPointer(tessel::PointerKind, const tessel::PointerData& event) override { OnPointerClick(event); }

    tessel::SharedRecord<HrefClickEvent> onHrefClick;
    tessel::SharedRecord<NormalTextClickEvent> onNormalTextClick; // no link was hit

protected:
    void OnPopulate(tessel::VertexList& vertices) override;

private:
    friend void DescribeHyperlinkText();

    std::vector<tessel::TemplateListener> onHrefClickCB, onNormalTextClickCB;
    std::u16string colorAddedStr;
    std::vector<HyperlinkInfo> hrefInfos;
};

void DescribeHyperlinkText();
