/*
 * Builds, tracks and closes the login's screens. CreateUI goes through Open to Init, which copies
 * the template below a shared root, stretches it, fills in its texts and lets the derived screen
 * set itself up; closing runs back through DestroyUI and OnDying. The open screens and the root
 * are shared by the whole file and held by Ref, which turns empty when its object is destroyed.
 * Button handlers hold such a Ref as well, so a click that comes after the closing does nothing.
 * Texts, toasts and the lock are passed on to UILoginController, whose instance must exist by
 * then.
 */
#include "src/login/screens/ui_login_base.h"

#include "engine/scene/time.h"
#include "engine/ui/widgets/input_field.h"
#include "src/base/log/log_wrapper.h"
#include "src/login/ui_login_controller.h"
#include "src/ui/core/ui_helper.h"
#include "src/ui/text/ui_localization_text.h"
#include "src/ui/text/ui_localized_tmp.h"

#include <algorithm>

using tessel::Ref, tessel::SceneObject, tessel::UiTransform;

namespace {

constexpr tessel::Vec2 kLargestRoot{2539, 1439}; // the backdrops are painted for no more

// Entries turn null when their screens are destroyed; DestroyUI sweeps them out. A screen on which
// Init is called directly is not listed.
std::vector<Ref<UILoginBase>> s_UIs; // all open screens but the main one
Ref<UiTransform> s_Root;

// Made for the first screen; it stays until the engine stops.
UiTransform* Root()
{
    if (s_Root)
        return s_Root.Get();
    SceneObject* canvas = UIHelper::GetGameObject(UILoginUIName::UILoginRoot);
    if (!canvas)
        return nullptr;
    canvas->GetTransform()->SetParent(nullptr);
    canvas->KeepAcrossScenes();
    s_Root = dynamic_cast<UiTransform*>(canvas->GetTransform()->Find("ROOT"));
    if (!s_Root) {
        LogWrapper::LogError("[QOVA]", UILoginUIName::UILoginRoot, "has no rectangle \"ROOT\"");
        // Removes the half-made canvas, so that the next screen can try again from the start.
        UIHelper::DestroyGameObject(canvas);
        return nullptr;
    }
    const tessel::Rect rect = s_Root->GetLocalRect();
    // Shrinks the root but does not enlarge it: at 2560 by 1440 the deltas are -21 and -1, at 1280
    // by 720 both are 0.
    s_Root->SetSizeDelta({std::min(0.0f, kLargestRoot.x - rect.width), std::min(0.0f, kLargestRoot.y - rect.height)});
    return s_Root.Get();
}

constexpr float kTolerance = 0.01f; // of a text's size

// Lays the text out without truncation, so that lines beyond the rectangle are reported too. Then
// each line must fit the width, and the heights are taken off the room in order: with 50 units and
// lines of 20, the third line leaves about -10 and fails.
bool Fits(const tessel::Text& label, const std::u16string& text)
{
    tessel::TextSettings settings = label.GetSettings();
    settings.m_Truncate = false;
    tessel::TextLayout layout;
    layout.Populate(text, settings);
    float room = settings.m_Rect.height + kTolerance;
    return std::ranges::all_of(layout.GetLines(), [&](const tessel::TextLine& line) {
        const bool isFirst = &line == &layout.GetLines().front(); // it is always shown
        room -= line.m_Height;
        return line.m_Width <= settings.m_Rect.width + kTolerance && (isFirst || room >= 0);
    });
}

// Shortens the text to at most `length` units and adds the ellipsis. Spaces before it are dropped,
// so "ab cd" cut at 3 gives "ab…"; a leading surrogate is dropped too, as it would stand without
// its other half.
std::u16string Cut(const std::u16string& text, size_t length)
{
    while (length > 0 && (text[length - 1] == u' ' || (text[length - 1] & 0xFC00) == 0xD800)) // or half of a pair
        --length;
    return text.substr(0, length) + u"…";
}

// Wraps an action for a listener. The click hook, which gets the sound setting, runs before the
// action and also when there is none.
auto Handler(Ref<UILoginBase> screen, UILoginBase::Action action, bool isPlayAudio)
{
    return [=](SceneObject*) {
        if (!screen)
            return;
        BeforeClickHook{nullptr, isPlayAudio}.Proc();
        if (action)
            action();
    };
}

} // namespace

bool UILoginBase::Open(UILoginBase* screen)
{
    // Listed before Init, because a failing Init destroys the screen and DestroyUI then removes
    // the entry again.
    s_UIs.emplace_back(screen);
    return screen->Init();
}

void UILoginBase::DestroyUI(UILoginBase* ui)
{
    tessel::DestroyNow(ui);
    // Has to follow the destruction, which is what turns the entry null.
    std::erase(s_UIs, nullptr);
}

std::vector<Ref<UILoginBase>> UILoginBase::GetUI(std::string_view name)
{
    std::vector<Ref<UILoginBase>> screens;
    std::ranges::copy_if(s_UIs, std::back_inserter(screens), [&](auto& screen) { return screen->UIName() == name; });
    return screens;
}

void UILoginBase::DestroyAll()
{
    // The list is emptied first, since DestroyUI erases from it during the loop. An entry already
    // closed by another screen is null by its turn, which DestroyUI accepts.
    for (const auto& screen : std::exchange(s_UIs, {}))
        DestroyUI(screen.Get());
}

bool UILoginBase::Init()
{
    // Each of these steps yields none if the one before did, so the single test of mUIView covers
    // a missing root, template, rectangle and view.
    mUI = Root() ? UIHelper::GetGameObject(UIName()) : nullptr;
    auto* rect = mUI ? mUI->Get<UiTransform>() : nullptr;
    mUIView = rect ? mUI->Get<UIView>() : nullptr;
    if (!mUIView) {
        LogWrapper::LogError("[QOVA] no screen can be built from", UIName(), ": it needs a rectangle and a UIView");
        Toast("str_login_screen_error_tips");
        Destroy();
        return false;
    }
    mUI->SetName(UIName());
    rect->SetParent(Root(), false);
    rect->SetLocalScale(tessel::Vec3(1));
    // Anchors at opposite corners and no size difference make the screen fill the root.
    rect->SetAnchorMin({0, 0});
    rect->SetAnchorMax({1, 1});
    rect->SetSizeDelta({0, 0});
    // Comes before OnInit, so a screen can replace the template's texts with its own.
    Localize();
    OnInit();
    return true;
}

void UILoginBase::OnDying()
{
    // Runs while the screen's objects still exist. After a failed Init there may be none, so
    // OnDestroy must not rely on them.
    OnDestroy();
    UIHelper::DestroyGameObject(mUI.Get());
}

void UILoginBase::Localize() const
{
    // Markers without a key or without a label beside them are left alone.
    for (const UILoginLocalization* marker : mUI->AllInChildren<UILoginLocalization>(true))
        if (auto* label = marker->GetOwner()->Get<tessel::Text>(); label && !marker->Key().empty())
            label->SetText(tessel::ToUtf16(GetString(marker->Key())));
}

SceneObject* UILoginBase::RootCanvas()
{
    return s_Root ? s_Root->GetParent()->GetOwner() : nullptr;
}

std::string UILoginBase::GetString(const std::string& key)
{
    return UILoginController::Instance()->Get(key);
}

void UILoginBase::ShowToast(const std::string& msg)
{
    UILoginController::Instance()->ShowToast(msg);
}

void UILoginBase::ShowFailure(const AccountAnswer& answer)
{
    UILoginController::Instance()->ShowErrorCodeTips(answer.retCode, answer.thirdCode);
}

void UILoginBase::Lock()
{
    UILoginController::Instance()->Lock();
}

void UILoginBase::UnLock(bool force)
{
    UILoginController::Instance()->UnLock(force);
}

SceneObject* UILoginBase::Part(const std::string& name) const
{
    SceneObject* part = mUIView ? mUIView->GetGameObject(name) : nullptr;
    // Logged only when there is a view; a screen without one has already reported its failure in
    // Init.
    if (!part && mUIView)
        LogWrapper::LogError("[QOVA] the view of", UIName(), "lists no object", name);
    return part;
}

bool UILoginBase::IsShown(const std::string& name) const
{
    const SceneObject* part = Part(name);
    return part && part->GetActive();
}

// Works out the seconds left from the clock and not from counted frames, and calls `show` when the
// number changes. From 3 it shows 3 at once, 2 after one second, 1 after two, and ends after three
// without showing 0.
tessel::Routine UILoginBase::CountDown(int seconds, std::function<void(int left)> show)
{
    const double begin = tessel::Time::SinceStart();
    for (int left = seconds, shown = 0; left > 0; left = seconds - int(tessel::Time::SinceStart() - begin)) {
        if (std::exchange(shown, left) != left)
            show(left);
        co_await tessel::NextFrame{};
    }
}

void UILoginBase::SetLabel(const std::string& name, const std::string& text) const
{
    const SceneObject* part = Part(name);
    // An object may carry either kind of label; the advanced one is preferred.
    if (auto* advanced = part ? part->Get<UILocalizedTMP>() : nullptr)
        advanced->SetText(text);
    else if (auto* label = part ? Part<UILocalizationText>(name) : nullptr)
        label->SetText(text);
}

// Finds the longest cut that fits by halving. `fits` is the best length known and `tooLong` one
// known to fail, at first the whole text. With 10 letters and room for 6 it tries 5, 7 and 6 and
// stops with 6. If not even one letter fits, the ellipsis stands alone.
void UILoginBase::MarkCut(tessel::Text* label)
{
    if (!label || !label->GetTruncate() || Fits(*label, label->GetText()))
        return;
    const std::u16string whole = label->GetText();
    size_t fits = 0, tooLong = whole.size();
    while (tooLong - fits > 1) {
        const size_t length = (fits + tooLong) / 2;
        (Fits(*label, Cut(whole, length)) ? fits : tooLong) = length;
    }
    label->SetText(Cut(whole, fits));
}

std::string UILoginBase::Typed(const std::string& name) const
{
    const auto* field = Part<tessel::InputField>(name);
    return field ? tessel::ToUtf8(field->GetText()) : "";
}

UIView* UILoginBase::AddRow(const std::string& pattern) const
{
    const SceneObject* content = Part("Content");
    // The pattern must have a UIView, as the copy's view is what the caller gets.
    if (!content || !Part<UIView>(pattern))
        return nullptr;
    SceneObject* row = tessel::Clone(*Part(pattern), content->GetTransform());
    row->SetActive(true);
    return row->Get<UIView>();
}

void UILoginBase::RegisterButtonOnClickEvent(SceneObject* go, Action onClick, bool isPlayAudio)
{
    if (auto* listener = UIEventTriggerListener::Get(go))
        listener->onClick = Handler(this, std::move(onClick), isPlayAudio);
}

void UILoginBase::RegisterButtonEvent(SceneObject* go, Action downEvent, Action upEvent, bool isPlayAudio)
{
    if (auto* listener = UIEventTriggerListener::Get(go)) {
        // The press is silent, so that a full click sounds once, on release.
        listener->onDown = Handler(this, std::move(downEvent), false);
        listener->onUp = Handler(this, std::move(upEvent), isPlayAudio);
    }
}

// Both handlers share the flag through the pointer. With two fingers down, the first release
// clears it and acts; the second finds it false and returns.
void UILoginBase::OnRelease(const std::string& name, const std::string& pressedLook, Action action, bool isPlayAudio)
{
    const auto isHeld = std::make_shared<bool>(false); // of several fingers the first to leave acts
    const auto press = [=, this] { Show(pressedLook, *isHeld = true); };
    const auto release = [=, this] {
        if (!std::exchange(*isHeld, false))
            return;
        Show(pressedLook, false);
        action();
    };
    Show(pressedLook, false);
    RegisterButtonEvent(Part(name), press, release, isPlayAudio);
}

void UILoginBase::OnClickClose(const std::string& name, Action then)
{
    OnClick(name, [=, this] {
        Destroy();
        // The action is held by the handler itself and not by the screen that has just been
        // destroyed.
        if (then)
            then();
    });
}

void DescribeUILoginLocalization()
{
    tessel::Describe<UILoginLocalization, tessel::Component>("UILoginLocalization")
        .Data("mKey", &UILoginLocalization::mKey)
        .Property("Key", &UILoginLocalization::Key);
}
