/*
 * Holds the text that a player edits, with its caret and selection, and writes the part that fits
 * into a label. Typed units run through Type, which hands them to Insert, InsertPair or
 * DeleteBackwards and calls TellChange once if the text has changed. Show gets the visible part
 * from CutToLabel; m_Begin records where it starts, which PositionAt needs to turn a press into a
 * position in the text. Moving the caret shows nothing by itself: OnLateFrame notices it.
 */
#include "engine/ui/widgets/input_field.h"

#include "engine/data/letters.h"
#include "engine/ui/content_fitter.h"

#include <algorithm>

namespace tessel {

namespace {

constexpr char16_t kJoiner = 0x200D; // of the parts of an emoji; unseen itself

// Empty text is ruled out first, as size() - 1 would wrap round to a huge index.
bool EndsInPair(std::u16string_view text)
{
    return !text.empty() && IsSecondHalf(text, text.size() - 1);
}

// Judges one unit by its place and the text so far, not by the finished result: a lone "-" passes
// as an integer, since its digits are still to come.
bool Admits(CharacterFilter filter, std::u16string_view text, int at, char16_t unit)
{
    const bool isDigit = unit >= u'0' && unit <= u'9';
    const bool isLetter = (unit >= u'a' && unit <= u'z') || (unit >= u'A' && unit <= u'Z');
    const auto isFirst = [&](char16_t sign) { return unit == sign && text.find(sign) == text.npos; };
    switch (filter) {
    case CharacterFilter::Integer:
    case CharacterFilter::Decimal:
        // Nothing goes in front of a leading minus: in "-5" with the caret at 0, a 3 would make
        // "3-5".
        if (at == 0 && text.starts_with(u'-'))
            return false;
        return isDigit || (at == 0 && unit == u'-') || (filter == CharacterFilter::Decimal && isFirst(u'.'));
    case CharacterFilter::Alphanumeric:
        return isDigit || isLetter;
    case CharacterFilter::Email:
        return isDigit || isLetter || isFirst(u'@') ||
               std::u16string_view(u".!#$%&'*+-/=?^_`{|}~").find(unit) != text.npos;
    default:
        return true;
    }
}

// The largest count for which it holds, as it does for all smaller ones.
template <class Holds>
int Most(int limit, Holds holds)
{
    // Steps double until one fails, then halve, so that a long text needs few measurements. With a
    // limit of 10 and 5 as the answer, the count goes to 1 and 3, 7 fails twice, 5 holds and 6
    // fails.
    int count = 0, step = 1;
    for (; count + step <= limit && holds(count + step); step *= 2)
        count += step;
    for (; step > 0; step /= 2)
        if (count + step <= limit && holds(count + step))
            count += step;
    return count;
}

} // namespace

void InputField::SetText(std::u16string text)
{
    // Equal text ends here, so a handler of m_OnChanged may write back what it was told without
    // going round for ever.
    if (text == m_Text)
        return;
    m_Text = std::move(text);
    m_Anchor = Within(m_Anchor);
    m_Focus = Within(m_Focus);
    TellChange();
}

void InputField::SetContentType(ContentType type)
{
    m_ContentType = type;
    Show();
}

void InputField::Type(const std::u16string& typed)
{
    const std::u16string units = typed, before = m_Text; // it may be the field's own text
    const int anchor = m_Anchor, focus = m_Focus, begin = std::min(anchor, focus);
    // The selection goes before the checks, so that they see the text without it: over a selected
    // "-5" one can type "-7", whose minus then meets an empty text.
    m_Text.erase(size_t(begin), size_t(std::abs(focus - anchor)));
    SetCaret(begin);
    const std::u16string unselected = anchor != focus ? m_Text : std::u16string();
    // True from the start without a selection, so that U+0008 deletes a letter. With one it is
    // false, and a first U+0008 only confirms that the selection is gone.
    bool isTaken = anchor == focus, isRefused = false; // the letter before
    // Asked again for each unit, since a validator runs code that may switch the field off midway.
    for (size_t i = 0; i < units.size() && IsRunning() && TakesInput(); ++i) {
        if (isRefused && IsInsideLetter(units, i))
            continue; // what joins it, as the signs within an emoji do, would stay there unseen
        const bool isJoined = i > 0 && units[i - 1] == kJoiner;
        if (units[i] == u'\b') {
            if (std::exchange(isTaken, true)) // else it has deleted the selection
                DeleteBackwards();
            isRefused = false;
        } else if (IsSecondHalf(units, i + 1)) {
            isRefused = !InsertPair(units[i], units[i + 1]);
            ++i;
        } else {
            isRefused = !Insert(units[i]);
        }
        isTaken |= !isRefused;
        // The first part of an emoji and its joiner may be in already when the next part is
        // refused; the joiner then goes too.
        if (isRefused && isJoined && std::u16string_view(m_Text).substr(0, size_t(m_Focus)).ends_with(kJoiner))
            DeleteBackwards();
    }
    if (!isTaken && m_Text == unselected) { // what is refused leaves the selection too
        m_Text = before;
        m_Anchor = anchor;
        m_Focus = focus;
    } else if (m_Text != before) {
        // Compared with the text at the start, so a letter typed and deleted in one call tells
        // nothing.
        TellChange();
    }
}

bool InputField::Insert(char16_t unit)
{
    if (IsText(unit) && m_OnValidate)
        unit = m_OnValidate(m_Text, m_Focus, unit);
    // Measured after m_OnValidate, whose handler may change the text. A Validator edits the text
    // itself and its answer is not used, so the length decides whether the unit was taken.
    const size_t before = m_Text.size();
    int caret = m_Focus;
    if (IsText(unit) && m_Validator)
        m_Validator->Validate(m_Text, caret, unit);
    else if (IsText(unit) && Admits(m_Filter, m_Text, caret, unit))
        m_Text.insert(size_t(caret++), 1, unit);
    SetCaret(caret);
    return m_Text.size() != before;
}

bool InputField::InsertPair(char16_t first, char16_t second)
{
    if (!Insert(first))
        return false;
    if (Insert(second))
        return true;
    DeleteBackwards(); // half a letter is none
    return false;
}

void InputField::DeleteBackwards()
{
    // Two units for a pair, else one, and none at the start of the text.
    const int units = EndsInPair(std::u16string_view(m_Text).substr(0, size_t(m_Focus))) ? 2 : std::min(m_Focus, 1);
    m_Text.erase(size_t(m_Focus - units), size_t(units));
    SetCaret(m_Focus - units);
}

void InputField::TellChange()
{
    Show();
    if (Alive())
        m_OnChanged(ToUtf8(m_Text));
}

void InputField::OnEnable()
{
    Selectable::OnEnable();
    Show();
}

void InputField::OnInput(PointerKind kind, const PointerData& event)
{
    if (kind == PointerKind::Select) {
        m_Anchor = 0;
        m_Focus = int(m_Text.size());
    } else if (kind == PointerKind::Down) {
        // Selectable selects the field before it passes the press on, so this caret replaces the
        // selection of the whole text.
        SetCaret(PositionAt(*event));
    } else if (kind == PointerKind::Deselect) {
        m_OnEndEdit(ToUtf8(m_Text));
    }
}

int InputField::Within(int at) const
{
    return std::clamp(at, 0, int(m_Text.size()));
}

int InputField::PositionAt(const PointerEvent& event) const
{
    const int end = int(m_Text.size());
    if (!m_Label)
        return end;
    const auto point = LocalPointOf(event, *m_Label->GetTransform());
    if (!point)
        return end;
    // The label counts from the start of its part, so m_Begin leads back to the whole text.
    const int at = Within(m_Begin + int(m_Label->GetLayout().PositionAt(*point)));
    return at + IsSecondHalf(m_Text, size_t(at)); // asterisks know no pairs
}

void InputField::Show()
{
    if (!IsRunning()) // a template fills the fields in any order: the text may come before it is known as a password
        return;
    if (m_Label) {
        m_Shown = CutToLabel(m_ContentType == ContentType::Password ? std::u16string(m_Text.size(), u'*') : m_Text);
        m_Label->SetText(m_Shown);
    }
    if (m_Placeholder)
        m_Placeholder->SetEnabled(m_Text.empty());
}

void InputField::OnLateFrame()
{
    // The caret and the label's size change without a call to Show, so both are compared with what
    // was last shown.
    if (!m_Label || (PlaceToSee() == m_SeenPlace && m_Label->GetLocalRect().Size() == m_SeenRoom))
        return;
    // A script may show the text in a form of its own.
    if (m_Shown.size() < m_Text.size() || m_Label->GetSourceText() == m_Shown)
        Show();
}

std::u16string InputField::CutToLabel(const std::u16string& text)
{
    // The place and the room are noted before any return, or OnLateFrame would find them changed
    // in each frame.
    const int size = int(text.size()), place = m_SeenPlace = PlaceToSee();
    const int first = std::max(place - 1, 0), last = std::min(place + 1, size); // the letters beside the caret
    const Vec2 room = m_SeenRoom = m_Label->GetLocalRect().Size();
    TextSettings settings = m_Label->GetSettings();
    const float line = TextLayout::PreferredHeight(u"", settings);
    // Wrapping is forced on for measuring: a part that is too wide breaks into another line and so
    // exceeds the height. A label that does not wrap itself is allowed one line.
    const float height = std::exchange(settings.m_Wrap, true) ? std::max(room.y, line) : line;
    const auto fits = [&](int begin, int end) {
        const std::u16string_view part = std::u16string_view(text).substr(size_t(begin), size_t(end - begin));
        return TextLayout::PreferredHeight(part, settings) <= height;
    };
    const int before = std::exchange(m_Begin, 0);
    // The whole text is shown, with m_Begin at 0, also when the label has no width yet or a fitter
    // sizes it.
    if (m_MultiLine || room.x <= 0 || m_Label->GetOwner()->Get<ContentFitter>() || fits(0, size))
        return text;

    const auto beginFor = [&](int end) { return end - Most(end, [&](int count) { return fits(end - count, end); }); };
    // The part stays where it was while the caret is within it, and otherwise moves just far
    // enough.
    m_Begin = std::min(before, first);
    if (!fits(m_Begin, last))
        m_Begin = beginFor(last);
    int end = last + Most(size - last, [&](int count) { return fits(m_Begin, last + count); });
    if (end == size) // no room stays empty behind it
        m_Begin = beginFor(size);
    // Both ends draw in so as not to cut a letter, but not past the letters beside the caret.
    while (m_Begin < first && IsInsideLetter(text, size_t(m_Begin)))
        ++m_Begin;
    while (end > last && IsInsideLetter(text, size_t(end)))
        --end;
    return text.substr(size_t(m_Begin), size_t(end - m_Begin));
}

void DescribeInputField()
{
    Describe<ContentType>("ContentType")
        .Constant("Standard", ContentType::Standard)
        .Constant("Password", ContentType::Password);
    Describe<CharacterFilter>("CharacterFilter")
        .Constant("Any", CharacterFilter::Any)
        .Constant("Integer", CharacterFilter::Integer)
        .Constant("Decimal", CharacterFilter::Decimal)
        .Constant("Alphanumeric", CharacterFilter::Alphanumeric)
        .Constant("Email", CharacterFilter::Email);
    Describe<InputValidator, DataAsset>("InputValidator");
    using F = InputField;
    // Templates fill the fields by these names, so a renamed one no longer matches them.
    Describe<F, Selectable>("InputField")
        .Stored("Label", &F::GetLabel, &F::SetLabel)
        .Stored("Placeholder", &F::GetPlaceholder, &F::SetPlaceholder)
        .Stored("Validator", &F::GetValidator, &F::SetValidator)
        .Stored("ContentType", &F::GetContentType, &F::SetContentType)
        .Stored("Filter", &F::GetFilter, &F::SetFilter)
        .Stored("MultiLine", &F::GetMultiLine, &F::SetMultiLine)
        .Stored("Text", &F::GetText, &F::SetText)
        .Stored("CaretWidth", &F::GetCaretWidth, &F::SetCaretWidth)
        .Property("Caret", &F::GetCaret, &F::SetCaret)
        .Property("SelectionAnchor", &F::GetSelectionAnchor, &F::SetSelectionAnchor)
        .Property("SelectionFocus", &F::GetSelectionFocus, &F::SetSelectionFocus)
        .Data("OnChanged", &F::m_OnChanged)
        .Data("OnEndEdit", &F::m_OnEndEdit)
        .Data("OnValidate", &F::m_OnValidate)
        .Method("Type", &F::Type);
}

} // namespace tessel
