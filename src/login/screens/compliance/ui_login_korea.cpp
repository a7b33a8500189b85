/*
 * Shows the agreements and decides which of two closing buttons is offered. The visible marks are
 * themselves the state: required ones can only be switched on, optional ones toggle, and a
 * yes-or-no question shows one of a pair. Each required agreement goes through Agree, which has
 * RefreshButtons count the marks again. Both closing buttons lead to the same AgreeKorea.
 */
#include "src/login/screens/compliance/ui_login_korea.h"

#include "src/app/engine_game_helper.h"
#include "src/login/login_manager.h"
#include "src/login/screens/ui_login_tips.h"

#include <algorithm>

namespace {

// A mark that shows is an agreement: there is no other state.
constexpr const char* kRequiredMarks[] = {"manYesChoice", "conYesChoice1", "othYesChoice1", "othYesChoice2"};
constexpr const char* kDetailPanels[] = {"A", "B", "C"};
constexpr std::pair<const char*, const char*> kDetailsOfReviews[] = {{"manReview", "A"},  {"conReview1", "A"},
                                                                     {"conReview2", "A"}, {"volReview", "B"},
                                                                     {"othReview1", "C"}, {"othReview2", "C"}};

} // namespace

void UILoginKorea::OnInit()
{
    Show("voco", false);
    Show("conPanleDelete", false);
    Show("conPanleNew", true);

    Show("manYesChoice", false);
    Show("manNoChoice", false);
    OnClick("manYes", [this] { Agree("manYesChoice"); });
    // Refusing sets no mark; it brings up the warning.
    OnClick("manNo", Warn);
    BindYesOrNo("1");
    BindYesOrNo("2");
    BindRequired("conclick1", "conYesChoice1");
    BindOptional("conclick2", "conYesChoice2");
    BindOptional("conclicknew3", "conYesChoicenew3");
    BindRequired("othclick1", "othYesChoice1");
    BindRequired("othclick2", "othYesChoice2");

    for (const auto& review : kDetailsOfReviews)
        OnClick(review.first, [this, panel = review.second] { ShowDetails(panel); });
    OnClick("ABC", [this] { ShowDetails(""); });
    for (const char* panel : kDetailPanels)
        OnClick(panel, nullptr); // or the click would reach "ABC"
    ShowDetails("");

    OnClickClose("AgreedBtn", LoginManager::AgreeKorea); // to everything at once
    OnClickClose("ConfirmBtn", LoginManager::AgreeKorea);
    RefreshButtons();
}

void UILoginKorea::BindRequired(const std::string& control, const std::string& mark)
{
    Show(mark, false);
    // The first click agrees. Once the mark shows, a click cannot take it off and warns instead.
    OnClick(control, [this, mark] { IsShown(mark) ? Warn() : Agree(mark); });
}

void UILoginKorea::BindYesOrNo(const std::string& number)
{
    // Holds copies, because the click handlers run long after this call. For "1" it switches
    // "volYesChoice1" and "volNoChoice1".
    const auto mark = [this, number](ClickState answer) {
        Show("volYesChoice" + number, answer == ClickState::True);
        Show("volNoChoice" + number, answer == ClickState::False);
    };
    // Matches neither answer, so both marks start hidden. After the first click exactly one of
    // them shows.
    mark(ClickState::Invalid);
    OnClick("volYes" + number, [mark] { mark(ClickState::True); });
    OnClick("volNo" + number, [mark] { mark(ClickState::False); });
}

void UILoginKorea::BindOptional(const std::string& control, const std::string& mark)
{
    Show(mark, false);
    // The buttons need no refresh here, as optional marks are not among the required ones.
    OnClick(control, [this, mark] { Show(mark, !IsShown(mark)); });
}

void UILoginKorea::Agree(const std::string& mark)
{
    Show(mark, true);
    RefreshButtons();
}

void UILoginKorea::RefreshButtons()
{
    // With three of the four marks "AgreedBtn" stays; the fourth swaps it for "ConfirmBtn". The
    // two never show together.
    const bool isComplete = std::ranges::all_of(kRequiredMarks, [this](const char* mark) { return IsShown(mark); });
    Show("AgreedBtn", !isComplete);
    Show("ConfirmBtn", isComplete);
}

void UILoginKorea::ShowDetails(std::string_view panel)
{
    Show("ABC", !panel.empty());
    // Compares the text and not the pointers, since `panel` is a string_view. An empty one matches
    // no name and so hides every panel.
    for (const char* name : kDetailPanels)
        Show(name, name == panel);
}

// The first choice has no action, so the marks stay as they are; the second quits the application.
void UILoginKorea::Warn()
{
    UILoginTips::Ask(GetString("str_login_southkorea_agreement_terms_disagree_tips"),
                     {"str_login_southkorea_agreement_terms_disagree_tips_cancel"},
                     {"str_login_southkorea_agreement_terms_disagree_tips_exit", EngineGameHelper::QuitApp});
}
