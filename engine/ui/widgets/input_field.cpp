#include "engine/ui/widgets/input_field.h"

#include <algorithm>

namespace tessel {

namespace {

bool EndsInPair(std::u16string_view text)
{
    return text.size() > 1 && (text.back() & 0xFC00) == 0xDC00 && (text[text.size() - 2] & 0xFC00) == 0xD800;
}

bool Admits(CharacterFilter filter, std::u16string_view text, int at, char16_t unit)
{
    const bool isDigit = unit >= u'0' && unit <= u'9';
    const bool isLetter = (unit >= u'a' && unit <= u'z') || (unit >= u'A' && unit <= u'Z');
    const auto isFirst = [&](char16_t sign) { return unit == sign && text.find(sign) == text.npos; };
    switch (filter) {
    case CharacterFilter::Integer:
    case CharacterFilter::Decimal:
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

} // namespace

void InputField::SetText(std::u16string text)
{
    if (text == m_Text)
        return;
    m_Text = std::move(text);
    m_Anchor = Within(m_Anchor);
    m_Focus = Within(m_Focus);
    Show();
    m_OnChanged(ToUtf8(m_Text));
}

void InputField::SetContentType(ContentType type)
{
    m_ContentType = type;
    Show();
}

void InputField::Type(const std::u16string& typed)
{
    for (char16_t unit : std::u16string(typed)) // it may be the field's own text
        if (IsRunning() && TakesInput())
            TypeUnit(unit);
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
        SetCaret(PositionAt(*event));
    } else if (kind == PointerKind::Deselect) {
        m_OnEndEdit(ToUtf8(m_Text));
    }
}

int InputField::Within(int at) const
{
    return std::clamp(at, 0, int(m_Text.size()));
}

void InputField::TypeUnit(char16_t unit)
{
    int caret = std::min(m_Anchor, m_Focus);
    std::u16string text = m_Text;
    text.erase(caret, std::abs(m_Focus - m_Anchor));
    const size_t rest = text.size();
    if (unit == u'\b') {
        if (m_Anchor == m_Focus && caret > 0) {
            const int units = EndsInPair(std::u16string_view(text).substr(0, caret)) ? 2 : 1;
            text.erase(caret -= units, units);
        }
    } else {
        if (IsText(unit) && m_OnValidate)
            unit = m_OnValidate(text, caret, unit);
        if (IsText(unit) && m_Validator)
            m_Validator->Validate(text, caret, unit);
        else if (IsText(unit) && Admits(m_Filter, text, caret, unit))
            text.insert(caret++, 1, unit);
        if (text.size() == rest) // what is refused leaves the selection too
            return;
    }
    m_Anchor = m_Focus = std::clamp(caret, 0, int(text.size()));
    SetText(std::move(text));
}

int InputField::PositionAt(const PointerEvent& event) const
{
    const int end = int(m_Text.size());
    if (!m_Label)
        return end;
    const auto point = LocalPointOf(event, *m_Label->GetTransform());
    if (!point)
        return end;
    const int at = Within(int(m_Label->GetLayout().PositionAt(*point)));
    return at < end && EndsInPair(std::u16string_view(m_Text).substr(0, at + 1)) ? at + 1 : at; // never inside a pair
}

void InputField::Show()
{
    if (!IsRunning()) // a template fills the fields in any order: the text may come before it is known as a password
        return;
    if (m_Label)
        m_Label->SetText(m_ContentType == ContentType::Password ? std::u16string(m_Text.size(), u'*') : m_Text);
    if (m_Placeholder)
        m_Placeholder->SetEnabled(m_Text.empty());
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
