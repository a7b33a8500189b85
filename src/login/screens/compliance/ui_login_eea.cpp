/*
 * Takes a date of birth from three lists and sends it to the compliance service. The days depend
 * on the other two lists and are filled again whenever one of those changes, so the three
 * positions always make a real date. Confirm sets a guard, starts a timer and sends; when the
 * timer runs out, GiveUp lifts the guard for another try.
 */
#include "src/login/screens/compliance/ui_login_eea.h"

#include "engine/data/calendar.h"
#include "engine/ui/widgets/dropdown.h"
#include "src/base/log/log_wrapper.h"
#include "src/login/login_manager.h"
#include "src/login/login_report.h"
#include "src/login/screens/compliance/scroll_to_row.h"

using tessel::Dropdown;

namespace {

constexpr int kFirstYear = 1910;

// The chosen position stays while there is one; otherwise the first is chosen.
void Fill(Dropdown& list, int first, int last)
{
    const Dropdown::Options options;
    for (int number = first; number <= last; ++number)
        options.Add(tessel::DropdownOption{tessel::ToUtf16(std::to_string(number))});
    list.SetOptions(options);
}

void ScrollToChoice(tessel::SceneObject* opened)
{
    const Dropdown& list = *opened->Get<Dropdown>();
    tessel::UiTransform* content = list.GetOpenContent();
    const int child = list.GetValue() + 1; // behind the pattern of the options
    // If the list is not open or has no such row, it stays where it is.
    if (content && child < content->ChildCount())
        ScrollToRow(*content, static_cast<tessel::UiTransform&>(*content->Child(child)));
}

} // namespace

void UILoginEEA::OnInit()
{
    OnRelease("CancelBtn", "CancelBtnClick", {this, &UILoginEEA::Cancel});
    mYearDropDown = Part<Dropdown>("Year");
    mMonthDropDown = Part<Dropdown>("Month");
    mDayDropDown = Part<Dropdown>("Day");
    // "ConfirmBtn" is bound after this check, so Confirm and FillDays can use the lists without
    // testing them. Cancelling works even if a list is missing.
    if (!mYearDropDown || !mMonthDropDown || !mDayDropDown)
        return;
    OnRelease("ConfirmBtn", "ConfirmBtnClick", {this, &UILoginEEA::Confirm});
    // The running year is not offered, so every year has all its months and no day lies ahead.
    Fill(*mYearDropDown, kFirstYear, tessel::DateTime::Now().GetDate().m_Year - 1);
    Fill(*mMonthDropDown, 1, 12);
    // Reads the chosen year and month, so those lists must be filled first.
    FillDays();
    for (const auto& list : {mYearDropDown, mMonthDropDown})
        list->m_OnChanged.Add([self = tessel::Ref(this)](int) {
            if (self)
                self->FillDays();
        });
    for (const auto& list :
         {mYearDropDown, mMonthDropDown, mDayDropDown}) // the listener comes after the list's own click
        UIEventTriggerListener::Get(list->GetOwner())->onClick = ScrollToChoice;
}

void UILoginEEA::FillDays()
{
    // Positions count from 0: year 106 and month 1 mean February 2016, which gets 29 days.
    Fill(*mDayDropDown, 1,
         tessel::Calendar::DaysInMonth(kFirstYear + mYearDropDown->GetValue(), 1 + mMonthDropDown->GetValue()));
}

void UILoginEEA::Confirm()
{
    // Reads and sets the guard in one step, so a second press ends here until GiveUp clears it.
    if (std::exchange(mHasSendMsg, true))
        return LogWrapper::LogDebug("Has send eea msg");
    // Positions 106, 1 and 0 give "2016-02-01".
    const std::string birthday = tessel::Format("{0}-{1:00}-{2:00}", kFirstYear + mYearDropDown->GetValue(),
                                                1 + mMonthDropDown->GetValue(), 1 + mDayDropDown->GetValue());
    StartRoutine(GiveUp());
    LoginManager::ComplianceCommitBirthday(birthday);
    ReportLogin("AckBirth", {birthday});
}

tessel::Routine UILoginEEA::GiveUp()
{
    co_await tessel::RealSeconds(float(AuthHelper::TimeOutSec));
    LogWrapper::LogError("[QOVA] the SDK's compliance service has not answered");
    mHasSendMsg = false;
    ShowFailure({});
}

void UILoginEEA::Cancel()
{
    LoginManager::ComplianceProfile();
    Destroy();
}
