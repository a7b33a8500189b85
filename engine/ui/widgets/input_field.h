// Text that the player types. Positions count UTF-16 units.
#pragma once
#include "engine/assets/data_asset.h"
#include "engine/ui/text.h"
#include "engine/ui/widgets/selectable.h"

namespace tessel {

enum class ContentType { Standard, Password }; // a password shows one asterisk a unit
// What may be typed. An integer and a decimal may begin with a minus.
enum class CharacterFilter { Any, Integer, Decimal, Alphanumeric, Email };

// Takes each typed unit in place of the field: it inserts the unit itself, or does not.
class InputValidator : public DataAsset {
public:
    virtual char16_t Validate(std::u16string& text, int& caret, char16_t unit) = 0;
};

class InputField : public Selectable {
    // Shows the text; of a line that is too long, the part at the caret, or else its end. With its Wrap on it shows as
    // many lines as there is room for.
    REFERENCE(Text, Label, Show())
    REFERENCE(Graphic, Placeholder, Show()) // shown while there is none
    REFERENCE(InputValidator, Validator)
    PROPERTY(CharacterFilter, Filter, CharacterFilter::Any) // unless there is a validator
    PROPERTY(bool, MultiLine, false)                        // it takes line feeds
    PROPERTY(int, CaretWidth, 1)

public:
    const std::u16string& GetText() const { return m_Text; }
    void SetText(std::u16string text); // unchecked; tells of a change
    ContentType GetContentType() const { return m_ContentType; }
    void SetContentType(ContentType type);

    // The selection reaches from the anchor to the focus, where the caret is. Setting the caret selects nothing.
    int GetCaret() const { return m_Focus; }
    void SetCaret(int at) { m_Anchor = m_Focus = Within(at); }
    int GetSelectionAnchor() const { return m_Anchor; }
    void SetSelectionAnchor(int at) { m_Anchor = Within(at); }
    int GetSelectionFocus() const { return m_Focus; }
    void SetSelectionFocus(int at) { m_Focus = Within(at); }

    // As from a keyboard, in place of the selection. Each unit is checked; of a letter that is a pair of them, both are
    // taken or none. U+0008 deletes backwards; other control characters are dropped, but for the line feeds of a field
    // of several lines.
    void Type(const std::u16string& typed);

    Event<std::string> m_OnChanged; // once for all that is typed or pasted together
    Event<std::string> m_OnEndEdit; // when it is no longer selected
    // Answers the unit to insert; 0 drops it.
    Delegate<char16_t(const std::u16string& text, int at, char16_t unit)> m_OnValidate;

    void OnEnable() override;
    void OnLateFrame() override;

protected:
    void OnInput(PointerKind kind, const PointerData& event) override; // being selected selects all, a press nothing

private:
    int Within(int at) const;
    bool IsText(char16_t unit) const { return unit >= u' ' || (m_MultiLine && unit == u'\n'); }
    bool Insert(char16_t unit); // at the caret; false: refused
    bool InsertPair(char16_t first, char16_t second);
    void DeleteBackwards();
    void TellChange();
    int PositionAt(const PointerEvent& event) const;
    void Show();
    int PlaceToSee() const { return IsSelected() ? m_Focus : int(m_Text.size()); }
    std::u16string CutToLabel(const std::u16string& text);

    std::u16string m_Text;
    ContentType m_ContentType = ContentType::Standard;
    int m_Anchor = 0, m_Focus = 0;
    int m_Begin = 0;        // of the part that the label shows
    std::u16string m_Shown; // there, last
    int m_SeenPlace = 0;
    Vec2 m_SeenRoom{0};
};

void DescribeInputField();

} // namespace tessel
