/*
 * After a click, takes the selection away and gives it back a frame later, with the caret where
 * the click put it. OnPointer notes caret and selection on press and click; SelectAnew hides the
 * caret and selects the object again. That brings a Select event, whose PutCaretBack restores
 * positions and width.
 */
#include "src/ui/widgets/input/click_select_input_field.h"

#include "engine/core/log.h"
#include "engine/scene/component_faults.h"

void ClickSelectInputField::OnStart()
{
    inputField = GetOwner()->Get<tessel::InputField>();
    eventSystem = tessel::EventSystem::Current();
    if (inputField)
        caretWidth = inputField->GetCaretWidth();
    else
        LogFault(*this, "needs an InputField");
}

void ClickSelectInputField::OnPointer(tessel::PointerKind kind, const tessel::PointerData&)
{
    // Without a field, which OnStart has reported, events are ignored.
    if (!inputField)
        return;
    // A press selects the field before its click comes: what is put back in between must be the press's own caret.
    if (kind == tessel::PointerKind::Down || kind == tessel::PointerKind::Click) {
        caretPosition = inputField->GetCaret();
        selectionAnchorPosition = inputField->GetSelectionAnchor();
        selectionFocusPosition = inputField->GetSelectionFocus();
    }
    if (kind == tessel::PointerKind::Click) {
        StartRoutine(SelectAnew());
    } else if (kind == tessel::PointerKind::Select) {
        tessel::Log::Write(tessel::LogKind::Message, "OnSelect:" + GetOwner()->GetName());
        StartRoutine(PutCaretBack());
    }
}

tessel::Routine ClickSelectInputField::SelectAnew()
{
    // Checked before the width goes to 0, as nothing would select the field again and bring the
    // caret back.
    if (!eventSystem)
        co_return;
    inputField->SetCaretWidth(0);
    eventSystem->SetSelected(nullptr);
    co_await tessel::NextFrame();
    // The event system may have gone during the wait.
    if (eventSystem)
        eventSystem->SetSelected(GetOwner());
}

tessel::Routine ClickSelectInputField::PutCaretBack()
{
    // Waits until the frame ends, so that what the selection does to the caret in this frame is
    // overwritten.
    co_await tessel::EndOfFrame();
    if (!inputField)
        co_return;
    inputField->SetCaret(caretPosition);
    inputField->SetSelectionAnchor(selectionAnchorPosition);
    inputField->SetSelectionFocus(selectionFocusPosition);
    inputField->SetCaretWidth(caretWidth);
}

void DescribeClickSelectInputField()
{
    tessel::Describe<ClickSelectInputField, tessel::Component>("ClickSelectInputField");
}
