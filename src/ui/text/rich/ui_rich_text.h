// A localised label with small pictures, links and moving words:
//
//   <sprite=coin size=32 />   <a href=target>words</a>   <anim type=Wave>words</anim>
//
// Setting its text runs the passes (ui_rich_text.cpp), and reading it gives their result, in the engine's markup. The
// mesh step (ui_rich_text_mesh.cpp) puts pictures, moves and click areas where the layout has put the text.
#pragma once
#include "engine/ui/event_system.h"
#include "src/ui/text/rich/rich_text_markup.h"
#include "src/ui/text/rich/rich_text_pictures.h"
#include "src/ui/text/ui_localization_text.h"

enum class TextAnimationType { Shake = 1, Wave = 2 }; // any other number stands still

class UIRichText : public UILocalizationText, public tessel::IPointerHandler {
public:
    static constexpr size_t MAX_IMAGE_COUNT = 7;
    using HrefDelegate = tessel::Delegate<void(const std::string& hrefName)>;

    struct HrefInfo {
        int32_t m_StartIndex = 0, m_EndIndex = 0; // four times its positions in the link pass's output, the last one
        std::string m_Name;
        size_t m_Begin = 0, m_End = 0;     // in the final text
        std::vector<tessel::Rect> m_Boxes; // one a line, of the last mesh
    };
    struct AnimationInfo {
        size_t m_StartIndex = 0, m_EndIndex = 0; // in the final text
        TextAnimationType m_AnimationType{};
    };

    using UILocalizationText::SetText;
    void SetText(std::u16string value) override;
    const std::u16string& GetSourceText() const override { return m_InputText; }

    int32_t ShowCharCount() const { return m_ShowCharCount; } // negative: all
    void SetShowCharCount(int32_t count);
    const std::vector<HrefInfo>& HrefInfos() const { return m_HrefInfos; }
    const std::vector<AnimationInfo>& AnimationInfos() const { return m_AnimationInfos; }
    // For each placeholder within the count: the units before it, without white space and other placeholders.
    const std::vector<int32_t>& ImageMarkIndexes() const { return m_ImageMarkIndexes; }

    void OnPointerClick(const tessel::PointerData& eventData);
    unsigned PointerKinds() const override { return unsigned(tessel::PointerKind::Click); }
    void OnPointer(tessel::PointerKind, const tessel::PointerData& event) override { OnPointerClick(event); }

    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override { RunPasses(); } // scripts may have given a loader meanwhile
    void OnFrame() override;
    void OnDestroy() override;

    // Pictures come from here first, then from the atlas.
    inline static tessel::Delegate<tessel::Sprite*(const std::string& name)> funLoadSprite;
    std::string m_SpriteAtlasName; // without its extension
    bool isUseHrefColor = true;
    tessel::Color _hrefColor{0, 0, 1, 1};
    HrefDelegate onHrefClick;

protected:
    virtual std::u16string GetFinalText(const std::u16string& inputText);
    void OnPopulate(tessel::VertexList& toFill) override;
    // Copies the shown quads in text order, moved and with placeholders shrunk to a point; answers where it stopped.
    size_t OnPopulateVertsPosition(const tessel::TextLayout& layout, tessel::VertexList& toFill);
    static void ApplyAnimation(tessel::Quad& quadVertex, TextAnimationType animationType);

private:
    friend void DescribeUIRichText();
    using TextBuilder = RichTextMarkup::TextBuilder;
    struct Placeholder {
        size_t m_Begin, m_End;
    };

    void RunPasses();
    std::u16string GetNewTextFromQuadImage(std::u16string_view text);
    std::u16string GetAndParseHrefString(std::u16string_view text);
    std::u16string GetAndParseAnimationString(std::u16string_view text);
    void ParseQuadImageString();
    void MovePlaceholders(const TextBuilder& pass);
    tessel::Sprite* FindSprite(size_t slot, const std::string& name);
    tessel::SpriteAtlas* RichTextSpriteAtlas();
    void DealHerfInfo(const tessel::TextLayout& layout, size_t shownEnd);

    std::u16string m_InputText, m_PureText;
    bool m_PassesAreDue = false; // the text came while the object was outside every scene
    int32_t m_ShowCharCount = -1;
    RichTextPictures m_Pictures;
    std::vector<Placeholder> m_Placeholders; // of each slot, in the final text; empty where a broken tag has eaten one
    std::vector<int32_t> m_ImageMarkIndexes;
    std::vector<HrefInfo> m_HrefInfos;
    std::vector<AnimationInfo> m_AnimationInfos;
    std::optional<ResRequestPtr> m_ResRequest; // of the atlas, once it was asked for
};

void DescribeUIRichText();
