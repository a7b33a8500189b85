/*
 * Turns the author's text into the engine's markup and keeps track of where pictures, links and
 * moving words end up. SetText stores the source, and RunPasses sends it through the sprite, link
 * and animation passes into m_Text. Each pass records positions in its own output, and the later
 * ones carry the earlier positions along through TextBuilder. Outside a scene the passes wait for
 * OnCreate. The sprite loader may set texts or destroy the label, which is why the code after it
 * checks Alive and puts its input back.
 */
#include "src/ui/text/rich/ui_rich_text.h"

#include "engine/scene/component_faults.h"
#include "engine/scene/engine.h"
#include "src/ui/core/ui_helper.h"

#include <charconv>
#include <set>

using namespace tessel;
using RichTextMarkup::Tag;

namespace {

// 32.123456789 becomes 32.12346. 0.00001 is 1e-05 after the first step and 0.00001 again after the
// last. The smallest positive float takes 53 characters this way, so 64 are enough.
std::string SizeText(float size) // seven digits, and no exponent, which the layout would not read
{
    char digits[64];
    double rounded = 0;
    std::from_chars(digits, std::to_chars(digits, std::end(digits), size, std::chars_format::general, 7).ptr, rounded);
    return {digits, std::to_chars(digits, std::end(digits), rounded, std::chars_format::fixed).ptr};
}

// The names are case-sensitive: "wave" is no number either and gives nothing, while "9" gives a
// type that moves nothing.
std::optional<TextAnimationType> AnimationTypeOf(std::u16string_view written)
{
    if (written == u"Shake" || written == u"Wave")
        return written == u"Shake" ? TextAnimationType::Shake : TextAnimationType::Wave;
    const auto number = ToNumber<int32_t>(ToUtf8(written));
    return number ? std::optional(TextAnimationType(*number)) : std::nullopt;
}

} // namespace

void UIRichText::OnCreate()
{
    if (m_PassesAreDue)
        RunPasses();
    // The loader may have destroyed the component during the passes.
    if (Alive())
        UILocalizationText::OnCreate();
}

void UIRichText::OnEnable()
{
    UILocalizationText::OnEnable();
    SetMarkup(true);
}

// Moving words need a new mesh each frame; a text without spans asks for none here.
void UIRichText::OnFrame()
{
    if (GetFont() && !m_AnimationInfos.empty())
        SetVerticesDirty();
}

void UIRichText::OnDestroy()
{
    UILocalizationText::OnDestroy();
    onHrefClick = nullptr;
    m_ResRequest.reset(); // now: the component's memory may outlast the resource manager
    m_Pictures.m_Atlas.reset();
}

void UIRichText::SetText(std::u16string value)
{
    ReplaceLookUp(*this);
    RenewFont();
    // The same text is skipped unless the atlas has lost assets: then the passes must fetch the
    // sprites anew.
    if (value == m_InputText && !HasLostAssets(m_Pictures.m_Atlas))
        return;
    m_InputText = std::move(value);
    m_PassesAreDue = true;
    if (GetOwner() && GetOwner()->IsInScene()) // a template grows no pictures
        RunPasses();
}

void UIRichText::RunPasses()
{
    const std::u16string input = m_InputText; // the loader is a script, and may set another one
    m_PassesAreDue = false;
    m_Text = GetFinalText(input);
    // A SetText from within the loader has put its own text here. The outer one wins, so that
    // source and result match.
    m_InputText = input;
    if (!Alive())
        return;
    SetVerticesDirty();
    SetLayoutDirty();
}

void UIRichText::SetShowCharCount(int32_t count)
{
    m_ShowCharCount = count;
    // Works on the m_PureText of the last passes, so the count can change without running them
    // again.
    ParseQuadImageString();
    SetVerticesDirty();
}

std::u16string UIRichText::GetFinalText(const std::u16string& inputText)
{
    // From the inside out: the placeholders must exist before the two passes that move them, and
    // the links before the animation pass, which moves them too.
    std::u16string text = GetAndParseAnimationString(GetAndParseHrefString(GetNewTextFromQuadImage(inputText)));
    m_PureText = RichTextMarkup::PureText(text);
    ParseQuadImageString();
    return text;
}

std::u16string UIRichText::GetNewTextFromQuadImage(std::u16string_view text)
{
    const std::vector<Tag> tags = RichTextMarkup::FindSprites(text);
    std::vector<Ref<Sprite>> sprites; // all first: no script runs while the slots are filled
    for (size_t slot = 0; slot < std::min(tags.size(), MAX_IMAGE_COUNT) && Alive(); ++slot)
        sprites.emplace_back(FindSprite(slot, ToUtf8(tags[slot].m_Name)));
    // Cleared after the loader calls, because a nested SetText fills the list with its own slots.
    m_Placeholders.clear();
    if (!Alive())
        return {};

    TextBuilder builder(text);
    for (const Tag& tag : tags) {
        builder.CopyUpTo(tag.m_Begin);
        builder.SkipTo(tag.m_End);
        // Taken before the placeholder is appended: "a<sprite=coin />" with a width of 24 is noted
        // as 1 to 36.
        const size_t slot = m_Placeholders.size(), begin = builder.Length();
        // Tags past the seventh vanish from the text: they are skipped already and get no
        // placeholder.
        if (slot == MAX_IMAGE_COUNT) {
            LogWrapper::LogError(Format("[UIRichText] Cannot exceed {0} images! "
                                        "Use the advanced text component instead of this widget.",
                                        MAX_IMAGE_COUNT));
            continue;
        }
        const float size = m_Pictures.Fill(*GetOwner(), slot, sprites[slot].Get(), tag.m_Body);
        builder.Append(
            ToUtf16("<quad material=" + std::to_string(slot + 1) + " size=" + SizeText(size) + " width=1 />"));
        m_Placeholders.push_back({begin, builder.Length()});
    }
    return builder.Finish();
}

Sprite* UIRichText::FindSprite(size_t slot, const std::string& name)
{
    Sprite* shown = m_Pictures.SpriteAt(slot); // a lost one is still there for some frames
    if (shown && shown->GetName() == name && !HasLostAssets(m_Pictures.m_Atlas))
        return shown;
    // A loader that answers null leaves the name to the atlas. One that throws does not, and the
    // slot stays without a sprite.
    try {
        if (Sprite* loaded = funLoadSprite ? funLoadSprite(name) : nullptr)
            return loaded;
    } catch (...) {
        Log::CurrentException("UIRichText.funLoadSprite(\"" + name + "\")");
        return nullptr;
    }
    const SpriteAtlas* atlas = RichTextSpriteAtlas();
    Sprite* sprite = atlas ? atlas->Get(name) : nullptr;
    static std::set<std::string> s_Missed; // players write markup too: they must not fill the log
    const bool isName = name.find_first_of("<>\r\n") == std::string::npos;
    // insert comes last, so that a name enters the set only when it is told. At most 100 names
    // are, over all labels.
    if (atlas && !sprite && isName && s_Missed.size() < 100 && s_Missed.insert(name).second)
        WarnOfFault(*this, "\"" + m_SpriteAtlasName + ".spriteatlas\" has no sprite \"" + name + "\" for its text" +
                               atlas->HintAt(name));
    return sprite;
}

SpriteAtlas* UIRichText::RichTextSpriteAtlas()
{
    if (!m_ResRequest && m_SpriteAtlasName.empty()) {
        LogWrapper::LogError("UIRichText m_SpriteAtlasName is Null");
        return nullptr;
    }
    // A request is kept once made, so a new m_SpriteAtlasName has no effect until assets are lost.
    if (!m_ResRequest || HasLostAssets(*m_ResRequest))
        m_ResRequest = UIHelper::SyncLoadAsset(m_SpriteAtlasName + ".spriteatlas", LoadType::SpriteAtlas);
    m_Pictures.m_Atlas = *m_ResRequest;
    return *m_ResRequest ? (*m_ResRequest)->ObjAs<SpriteAtlas>() : nullptr;
}

std::u16string UIRichText::GetAndParseHrefString(std::u16string_view text)
{
    m_HrefInfos.clear();
    TextBuilder builder(text);
    const std::vector<Tag> tags = RichTextMarkup::FindLinks(text);
    const Color32 color = _hrefColor;
    const std::u16string open =
        tags.empty() ? u"" : ToUtf16(Format("<color=#{0:X6}>", color.r << 16 | color.g << 8 | color.b));
    for (const Tag& tag : tags) {
        builder.CopyUpTo(tag.m_Begin);
        if (isUseHrefColor)
            builder.Append(open);
        // Positions behind the colour tag: in "abc<a href=x>defg</a>" with blue links the words go
        // from 3 + 15 = 18 to 22, which makes the indexes 72 and 87.
        const size_t begin = builder.Length(), end = begin + tag.m_Body.size();
        m_HrefInfos.push_back({int32_t(4 * begin), int32_t(4 * end) - 1, ToUtf8(tag.m_Name), begin, end, {}});
        builder.CopyBodyOf(tag);
        if (isUseHrefColor)
            builder.Append(u"</color>");
    }
    const std::u16string& result = builder.Finish();
    // After Finish, since PlaceOf needs the piece of the tail as well.
    MovePlaceholders(builder);
    return result;
}

std::u16string UIRichText::GetAndParseAnimationString(std::u16string_view text)
{
    m_AnimationInfos.clear();
    TextBuilder builder(text);
    for (const Tag& tag : RichTextMarkup::FindAnimations(text)) {
        builder.CopyUpTo(tag.m_Begin);
        // An unknown type leaves the words without a span, but the tags around them go all the
        // same.
        if (const auto type = AnimationTypeOf(tag.m_Name))
            m_AnimationInfos.push_back({builder.Length(), builder.Length() + tag.m_Body.size(), *type});
        builder.CopyBodyOf(tag);
    }
    const std::u16string& result = builder.Finish();
    MovePlaceholders(builder);
    for (HrefInfo& link : m_HrefInfos) {
        link.m_Begin = builder.PlaceOf(link.m_Begin);
        link.m_End = builder.PlaceOf(link.m_End);
    }
    return result;
}

void UIRichText::MovePlaceholders(const TextBuilder& pass)
{
    for (Placeholder& placeholder : m_Placeholders) {
        const size_t length = placeholder.m_End - placeholder.m_Begin, begin = pass.PlaceOf(placeholder.m_Begin);
        // Both ends must still be as far apart as before. In "<anim type=<sprite=coin />>a</anim>"
        // the type runs to the '>' of the coin's placeholder. Both ends then fall into one gap,
        // and the placeholder becomes empty.
        const bool isWhole = length > 0 && pass.PlaceOf(placeholder.m_End - 1) == begin + length - 1;
        placeholder = {begin, isWhole ? begin + length : begin};
    }
}

void UIRichText::ParseQuadImageString()
{
    m_ImageMarkIndexes.clear();
    size_t start = 0, sum = 0; // sum: the units of the placeholders so far, but for one of each
    int32_t collected = 0;
    for (const Tag& tag : RichTextMarkup::FindPlaceholders(m_PureText)) {
        // Each earlier placeholder counts as one unit: for one of 35 units, 34 are taken off.
        if (m_ShowCharCount >= 0 && tag.m_Begin - sum >= size_t(m_ShowCharCount))
            break;
        // "a<sprite=coin />b c<sprite=gem />" gives 1 and 3, as the blank is left out.
        collected += int32_t(std::count_if(m_PureText.begin() + start, m_PureText.begin() + tag.m_Begin,
                                           [](char16_t unit) { return unit != ' ' && unit != '\r' && unit != '\n'; }));
        m_ImageMarkIndexes.push_back(collected);
        start = tag.m_End;
        sum += tag.m_End - tag.m_Begin - 1;
    }
    // Until the next mesh, which knows what is really shown. No image stands behind a hand-written placeholder.
    m_Pictures.ShowFirst(std::min(m_ImageMarkIndexes.size(), m_Placeholders.size()));
}

void DescribeUIRichText()
{
    using R = UIRichText;
    Describe<RichTextPictures>("RichTextPictures").Data("m_ImagesPool", &RichTextPictures::m_ImagesPool);
    Describe<R, UILocalizationText>("UIRichText")
        .Data("m_SpriteAtlasName", &R::m_SpriteAtlasName)
        .Data("isUseHrefColor", &R::isUseHrefColor)
        .Data("_hrefColor", &R::_hrefColor)
        .Data("m_Pictures", &R::m_Pictures) // a clone goes on with its copies of them
        .Data("onHrefClick", &R::onHrefClick)
        .Stored("ShowCharCount", &R::ShowCharCount, &R::SetShowCharCount)
        .StaticData("funLoadSprite", &R::funLoadSprite)
        .Static(
            "HrefDelegate", +[](R::HrefDelegate function) { return function; })
        .Method("OnPointerClick", &R::OnPointerClick);
    // The delegate is static, so the end of a component does not clear it.
    Engine::AtStop([] { R::funLoadSprite = nullptr; });
}
