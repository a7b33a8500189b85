/*
 * Lays a text and its copy one pitch apart in a frame and moves both to the left with tweens. Each
 * text first slides once from its start; when that tween completes, an endless one takes over from
 * the place behind the other text. RevolvingText does this once, in OnStart, while
 * RevolvingTextWithDynamicScroll stops, measures and begins again at each refresh. Widths have to
 * be settled before the copy is made and Revolve is called, since the places and the durations are
 * computed from them.
 */
#include "src/ui/text/effects/revolving_text.h"

#include "engine/scene/component_faults.h"
#include "engine/ui/content_fitter.h"
#include "src/ui/core/game_object_helper.h"
#include "src/ui/text/rich/ui_rich_text.h"
#include "src/ui/text/ui_link_selector_tmp.h"

using namespace tessel;

namespace {

void Fit(Text& text, FitMode mode)
{
    ContentFitter& fitter = GameObjectHelper::GetOrAdd<ContentFitter>(*text.GetOwner());
    fitter.SetHorizontal(mode);
    fitter.Apply();
}

float WidthOf(const Component& component)
{
    return component.GetTransform()->GetSize().x;
}

// The handler of the text itself hears of a link that is tapped in the copy: clones have none.
template <class T, class Handler>
void HandLinksOn(const Text& copy, ARevolvingText& frame, Handler T::*handler)
{
    T* from = copy.GetOwner()->Get<T>();
    // A handler that is there already stays, so calling MakeCopy again for a kept copy does not
    // wrap it a second time.
    if (from && !(from->*handler))
        from->*handler = [frame = Ref<ARevolvingText>(&frame), handler](const std::string& link) {
            // The target's handler is looked up at the tap, so one that a script sets or replaces
            // after the copy was made is still called.
            const Text* target = frame ? frame->RevolvingTarget.Get() : nullptr;
            if (T* to = target ? target->GetOwner()->Get<T>() : nullptr; to && to->*handler)
                (to->*handler)(link);
        };
}

// What scripts have changed since the copy was made. Not the opacity, which may be on its way.
void HandLookOn(const Text& target, Text& copy)
{
    const Color tint = target.GetTint();
    copy.SetTint({tint.r, tint.g, tint.b, copy.GetTint().a});
    copy.SetFont(target.GetFont());
    copy.SetFontSize(target.GetFontSize());
    copy.SetStyle(target.GetStyle());
}

} // namespace

bool ARevolvingText::HasTarget() const
{
    // A copy of the frame's own object would bring this component again, and so on.
    return RevolvingTarget && RevolvingTarget->GetRect() && !GetTransform()->IsChildOf(RevolvingTarget->GetTransform());
}

void ARevolvingText::ReportFaults() const
{
    if (!HasTarget() || !(Speed > 0))
        LogFault(*this, HasTarget() ? "needs a Speed above 0" : "needs a child text as its RevolvingTarget");
}

Text* ARevolvingText::MakeCopy()
{
    // A copy that exists is kept, whatever the target says now; the caller brings its text and
    // look up to date or destroys it first.
    if (!textCopy)
        if (const SceneObject* targetCopy = Clone(*RevolvingTarget->GetOwner(), GetTransform()))
            textCopy = targetCopy->Get<Text>();
    if (textCopy) {
        HandLinksOn(*textCopy, *this, &UIRichText::onHrefClick);
        HandLinksOn(*textCopy, *this, &UILocalizedTMP::onHrefClick);
        HandLinksOn(*textCopy, *this, &UILinkSelectorTMP::m_LinkSelectHandler);
    }
    return textCopy.Get();
}

void ARevolvingText::Revolve(float frameWidth, float textWidth)
{
    if (!RevolvingTarget || !textCopy) // making the copy has run scripts
        return;
    // A frame of 200 and a text of 100 with Spacing 0 give a gap of 50 and a pitch of 150. The
    // text starts at -50, flush with the left edge, the copy at 100, and each has left at -150.
    const float realSpacing = std::max((frameWidth - textWidth) / 2, Spacing), pitch = textWidth + realSpacing;
    const float start = (textWidth - frameWidth) / 2, end = -(frameWidth + textWidth) / 2;
    Transform &target = *RevolvingTarget->GetTransform(), &copy = *textCopy->GetTransform();
    const Vec3 at = target.GetLocalPosition();
    target.SetLocalPosition({start, at.y, at.z});
    copy.SetLocalPosition({start + pitch, at.y, at.z});
    // Both already stand at their starts; going on would divide by the speed in Slide.
    if (!(Speed > 0))
        return;
    // The restart is two pitches behind the end: with the numbers above a text jumps from -150 to
    // 150, while the other one is at 0, a pitch ahead of it.
    Slide(tweenerTarget, target, end + 2 * pitch, end);
    Slide(tweenerCopy, copy, end + 2 * pitch, end);
}

void ARevolvingText::Slide(std::shared_ptr<Tween>& tweener, Transform& text, float restart, float end)
{
    auto slide = [&text, end, speed = Speed] {
        // The duration follows from the distance still to go, so the shorter first way and the
        // full round run at the same speed.
        auto tween = Tween::MoveLocalX(&text, end, (text.GetLocalPosition().x - end) / speed);
        tween->SetEase(Ease::Linear);
        return tween;
    };
    // This first tween must not loop, as it would jump back to the start and not to the place
    // behind the other text.
    tweener = slide();
    // A tween completes only while its transform lives; `tweener` is ours, and may be gone.
    tweener->OnComplete([self = Ref<Component>(this), &tweener, &text, slide, restart] {
        const Vec3 at = text.GetLocalPosition();
        text.SetLocalPosition({restart, at.y, at.z});
        // The position has to be set before this call, which reads it for the duration of the full
        // round.
        const auto endless = slide();
        endless->LoopForever();
        // Stop can then kill the endless tween, too.
        if (self)
            tweener = endless;
    });
}

void ARevolvingText::Stop()
{
    for (const auto& tweener : {tweenerTarget, tweenerCopy})
        if (tweener)
            tweener->Kill();
}

void RevolvingText::OnStart()
{
    ReportFaults();
    if (!HasTarget())
        return;
    Fit(*RevolvingTarget, FitMode::Preferred);
    // Measured after Fit, which has just given the target its preferred width.
    const float width = WidthOf(*RevolvingTarget);
    // Destroying it empties the reference, so MakeCopy clones the target with the text it has now.
    if (textCopy) // that of the frame from which this one was cloned
        DestroyNow(textCopy->GetOwner());
    MakeCopy();
    Revolve(WidthOf(*this), width);
}

void RevolvingTextWithDynamicScroll::OnRefreshRevolving()
{
    // OnCreate and OnEnable refresh without a report, so a wrong setup is not reported several
    // times as the component comes up.
    ReportFaults();
    Refresh();
}

void RevolvingTextWithDynamicScroll::Refresh()
{
    Stop();
    // The copy is kept for later, but a text that now fits must not be seen twice.
    if (textCopy)
        textCopy->SetText(u"");
    if (!HasTarget())
        return;
    UiTransform& rect = *RevolvingTarget->GetRect();
    const float width = RevolvingTarget->GetPreferredWidth();
    const float frameWidth = useMaxWidth ? std::min(width, maxWidth) : WidthOf(*this);
    GameObjectHelper::GetOrAdd<LayoutElement>(*GetOwner()).SetPreferredWidth(frameWidth);

    // A text exactly as wide as the frame stands still.
    const bool standsStill = width <= frameWidth || !rect.GetOwner()->IsActiveInHierarchy();
    Fit(*RevolvingTarget, standsStill ? FitMode::Free : FitMode::Preferred);
    if (standsStill) {
        rect.SetSize(0, frameWidth);
        rect.SetAnchoredPosition(Vec2(0));
    } else {
        rect.SetLocalPosition(Vec3(0));
    }
    // The layout has to be done before MakeCopy, so that the clone starts with the final size.
    LayoutQueue::RebuildNow(&rect);
    if (standsStill)
        return;
    // A kept copy was emptied above and gets its text back here.
    if (Text* copy = MakeCopy(); copy && RevolvingTarget)
        copy->SetText(RevolvingTarget->GetSourceText());
    if (textCopy && RevolvingTarget)
        HandLookOn(*RevolvingTarget, *textCopy);
    Revolve(frameWidth, width);
}

void DescribeRevolvingTexts()
{
    using Dynamic = RevolvingTextWithDynamicScroll;
    Describe<ARevolvingText, Component>("ARevolvingText")
        .Data("RevolvingTarget", &ARevolvingText::RevolvingTarget)
        .Data("Spacing", &ARevolvingText::Spacing)
        .Data("Speed", &ARevolvingText::Speed)
        .Data("textCopy", &ARevolvingText::textCopy); // a clone of the frame has one already
    Describe<RevolvingText, ARevolvingText>("RevolvingText");
    Describe<Dynamic, ARevolvingText>("RevolvingTextWithDynamicScroll")
        .Data("useMaxWidth", &Dynamic::useMaxWidth)
        .Data("maxWidth", &Dynamic::maxWidth)
        .Method("OnRefreshRevolving", &Dynamic::OnRefreshRevolving);
}
