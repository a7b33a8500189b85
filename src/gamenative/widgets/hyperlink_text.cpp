/*
 * Turns link markup into coloured text and finds out which link a click fell on. SetVerticesDirty
 * has GetDealedText write the shown text and list the links anew; OnPopulate then gives each link
 * the boxes of its label, and OnPointerClick tests the point against them. All three share the
 * list of links, whose boxes are empty between a change of text and the next mesh, so a click
 * first asks for a rebuild.
 */
#include "src/gamenative/widgets/hyperlink_text.h"

#include "engine/data/pattern.h"
#include "engine/device/application.h"

#include <algorithm>

using tessel::Pattern, tessel::SharedRecord;

namespace {

constexpr std::u16string_view colorStartStr = u"<color=#6D68F6>", colorEndStr = u"</color>";
constexpr int perCharVerCount = 4;

// Counts the characters the pattern covers by how much shorter the text gets without them: "a b c"
// less its blanks goes from 5 to 3, which gives 2.
int LengthOfMatches(const Pattern& pattern, std::u16string_view text)
{
    return static_cast<int>(text.size() - pattern.RemoveFrom(text).size());
}

// The edges do not count as inside, so a box without width or height cannot be hit.
bool IsInside(const ClickAreas& area, tessel::Vec2 point)
{
    return area.xMin < point.x && point.x < area.xMax && area.yMin < point.y && point.y < area.yMax;
}

// The types in A are the arguments of Invoke and must be those that the event E passes to its
// listeners.
template <class E, class... A>
void DescribeClickEvent(const char* name)
{
    using Handler = typename E::Handler;
    tessel::Describe<E>(name)
        .template New<>()
        .Method(
            "AddListener", +[](E& event, Handler handler) { event.Add(std::move(handler)); })
        .Method(
            "RemoveListener", +[](E& event, const Handler& handler) { event.Remove(handler); })
        .Method(
            "RemoveAllListeners", +[](E& event) { event.Clear(); })
        .Method(
            "Invoke", +[](E& event, A... arguments) { event(arguments...); });
}

} // namespace

std::u16string HyperlinkText::GetDealedText(const std::u16string& source)
{
    // Group 1 is the address, which ends at a blank, a line break or ">". Group 2 is the label,
    // which stops at the nearest "</a>" so that two links do not melt into one; SingleLine lets it
    // run over line breaks.
    static const Pattern s_HrefRegex = *Pattern::Compile(uR"(<a href=([^>\n\s]+)>(.*?)(</a>))", Pattern::SingleLine);
    static const Pattern otherRegex = *Pattern::Compile(u"<.+?>", Pattern::SingleLine);
    static const Pattern s_Blank = *Pattern::Compile(uR"(\s)");

    hrefInfos.clear();
    std::u16string shown;
    size_t position = 0;
    int visible = 0;
    for (const Pattern::Match& match : s_HrefRegex.FindAll(source)) {
        const auto before = Pattern::Span{position, match[0].m_Begin}.In(source), label = match[2].In(source);
        // A blank inside a tag is taken off twice, and one inside a label not at all: panels are laid out for that.
        const int start = std::max(0, visible + int(before.size()) - LengthOfMatches(s_Blank, before) -
                                          LengthOfMatches(otherRegex, before));
        // For "Hi <a href=u>all</a>" the text before has 3 characters and one blank, so start is 2
        // and visible becomes 5, which gives the vertex indices 8 and 20. In the shown text the
        // label lies from 18 to 21, after "Hi " and the 15 characters of the colour tag. The next
        // link counts on from visible.
        visible = start + int(label.size()) - LengthOfMatches(otherRegex, label);
        shown.append(before).append(colorStartStr);
        hrefInfos.push_back({start * perCharVerCount,
                             visible * perCharVerCount,
                             tessel::ToUtf8(match[1].In(source)),
                             shown.size(),
                             shown.size() + label.size(),
                             {}});
        shown.append(label).append(colorEndStr);
        position = match[0].m_End;
    }
    // Adds what follows the last link. Without links position is still 0, and the source comes
    // back unchanged.
    return shown.append(source, position);
}

void HyperlinkText::SetVerticesDirty()
{
    colorAddedStr = GetDealedText(GetText()); // first: who hears of the change may measure it
    Text::SetVerticesDirty();
}

void HyperlinkText::OnPopulate(tessel::VertexList& vertices)
{
    Text::OnPopulate(vertices);
    for (HyperlinkInfo& link : hrefInfos) {
        // The mesh can be built again for the same links, and boxes of the former layout would
        // otherwise still answer clicks.
        link.clickAreas.clear();
        // By the layout: blanks have no vertices, so the link's own indices would lead to other letters.
        for (const tessel::Rect& box : GetLayout().BoxesOf(link.m_LabelBegin, link.m_LabelEnd))
            link.clickAreas.push_back({box.x, box.XMax(), box.y, box.YMax()});
    }
}

void HyperlinkText::OnPointerClick(const tessel::PointerData& event)
{
    RebuildIfDirty(); // the areas of a text that changed in this frame
    // Without an event or a local point no link can be hit, so the click counts as one on normal
    // text.
    const auto point = event ? LocalPointOf(*event, *GetTransform()) : std::nullopt;
    std::vector<std::string> hit; // listeners may change the text
    for (const HyperlinkInfo& link : hrefInfos)
        if (point &&
            std::ranges::any_of(link.clickAreas, [&](const ClickAreas& area) { return IsInside(area, *point); }))
            hit.push_back(link.linkUrl);
    for (const std::string& href : hit)
        (*onHrefClick)(href);
    if (hit.empty())
        (*onNormalTextClick)();
}

// A click raises onHrefClick and does not itself call this; a listener has to, if the address is
// to open.
void HyperlinkText::OnHyperlinkTextInfo(const std::string& href)
{
    tessel::Application::OpenUrl(href);
}

void HyperlinkText::OnCreate()
{
    Text::OnCreate();
    // Each listener from the template is copied into the event, beside those that code adds. They
    // belong to the event object that is there now: putting another in its place leaves them
    // behind.
    for (const tessel::TemplateListener& listener : onHrefClickCB)
        onHrefClick->Add([=](const std::string& href) { listener.Call({href}); });
    for (const tessel::TemplateListener& listener : onNormalTextClickCB)
        onNormalTextClick->Add([=] { listener.Call(); });
}

void DescribeHyperlinkText()
{
    using H = HyperlinkText;
    DescribeClickEvent<HrefClickEvent, const std::string&>("HyperlinkText.HrefClickEvent");
    DescribeClickEvent<NormalTextClickEvent>("HyperlinkText.NormalTextClickEvent");
    // The two Data entries are the listeners a template brings, which OnCreate reads once. The
    // properties give access to the events themselves, for listeners that scripts add later.
    tessel::Describe<H, tessel::Text>("HyperlinkText")
        .Data("onHrefClickCB", &H::onHrefClickCB)
        .Data("onNormalTextClickCB", &H::onNormalTextClickCB)
        .Property(
            "onHrefClick", +[](H& self) { return self.onHrefClick; },
            +[](H& self, SharedRecord<HrefClickEvent> event) { self.onHrefClick = event; })
        .Property(
            "onNormalTextClick", +[](H& self) { return self.onNormalTextClick; },
            +[](H& self, SharedRecord<NormalTextClickEvent> event) { self.onNormalTextClick = event; })
        .Method("OnPointerClick", &H::OnPointerClick)
        .Method("OnHyperlinkTextInfo", &H::OnHyperlinkTextInfo);
}
