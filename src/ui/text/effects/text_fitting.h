// Small helpers that fit a text and its rectangle to each other.
#pragma once
#include "src/ui/text/effects/a_mesh_effect.h"

class UILocalizationText;

// Spreads the letters of a line evenly from the rectangle's left edge to its right one; a single one stands left.
class SpacingText : public AMeshEffect {
public:
    void OnEnable() override;
    void ModifyMesh(tessel::VertexList& vh) override;
};

// Keeps the text beside it from being broken at blanks.
class UINoBreakSpace : public tessel::Component {
public:
    static constexpr char16_t no_break_space = 0xA0;

    void OnCreate() override;

private:
    void ReplaceSpaces();

    tessel::Ref<tessel::Text> tex;
};

// Whenever it is enabled, makes the text beside it as wide as it would like to be, up to a limit.
class UITextWidthLimit : public tessel::Component {
public:
    void OnEnable() override;

    float maxWidth = 200;
};

// Measures in the advances of the font, unit by unit; tags count as they are written.
struct ExtendText {
    static int64_t GetTextLeng(const UILocalizationText& text);
    static bool StringEllipsis(UILocalizationText* text, int32_t maxWidth);           // it is wider; none throws
    static std::u16string StripLength(const UILocalizationText& text, int32_t width); // the longest start that fits
};

void DescribeTextFitting();
