/*
 * Walks scene trees to switch, layer or copy objects, and cuts or breaks UTF-16 text to a width.
 * The copying overloads build on one another: one clones and names, the others then move or turn
 * the result. Text is measured in one of two ways: by columns, unit by unit, or by words, which
 * WordsOf splits first. The two meet in BreakLineDe, where a text of one word is broken by
 * columns.
 */
#include "src/base/game_tool.h"

#include "engine/data/text.h"
#include "engine/device/system_info.h"

using tessel::SceneObject;

void GameTool::SetActive(bool bActive, SceneObject* obj)
{
    if (!obj)
        return;
    obj->SetActive(bActive);
    if (!bActive)
        return;
    tessel::Transform* transform = obj->GetTransform();
    // The children's own flags are asked before the first is changed. A single active child ends
    // the call, so a mix of active and inactive children stays as it was.
    for (int i = 0; i < transform->ChildCount(); ++i)
        if (transform->Child(i)->GetOwner()->GetActive())
            return;
    for (int i = 0; i < transform->ChildCount(); ++i)
        SetActive(true, transform->Child(i)->GetOwner());
}

void GameTool::SetLayer(SceneObject* go, int layer)
{
    go->SetLayer(layer);
    for (int i = 0; i < go->GetTransform()->ChildCount(); ++i)
        SetLayer(go->GetTransform()->Child(i)->GetOwner(), layer);
}

SceneObject* GameTool::Inst(const SceneObject* go, Transform* parent)
{
    SceneObject* copy = tessel::Clone(*go, parent);
    if (copy) // its own callbacks may have ended it
        copy->SetName(go->GetName());
    return copy;
}
SceneObject* GameTool::Inst(const SceneObject* go, tessel::Vec3 posi, Transform* parent)
{
    SceneObject* copy = Inst(go, parent);
    if (copy)
        copy->GetTransform()->SetPosition(posi);
    return copy;
}
SceneObject* GameTool::Inst(const SceneObject* go, tessel::Quat rota, Transform* parent)
{
    SceneObject* copy = Inst(go, parent);
    if (copy)
        copy->GetTransform()->SetRotation(rota);
    return copy;
}
SceneObject* GameTool::Inst(const SceneObject* go, tessel::Vec3 posi, tessel::Quat rota, Transform* parent)
{
    SceneObject* copy = Inst(go, posi, parent);
    if (copy)
        copy->GetTransform()->SetRotation(rota);
    return copy;
}

namespace {

int ColumnsOf(char16_t unit)
{
    return unit == '\n' ? 0 : GameTool::IsAsc(unit) ? 1 : 2;
}

// A cheap upper bound of two columns a unit: "abc" fits 6 for certain. With 5 the answer is no
// although it takes 3, and the caller's slower way then keeps it whole.
bool FitsWhole(const std::u16string& tx, int len)
{
    return len < 0 || size_t(len) >= 2 * tx.size();
}

std::vector<std::u16string> WordsOf(const std::u16string& tx)
{
    std::vector<std::u16string> words(1);
    for (size_t i = 0; i < tx.size(); ++i) {
        // A blank beside a line feed starts no word, as the feed already does: "one \n two" gives
        // "one" and "two". Two blanks in a row do leave an empty word between them.
        const bool isBlankAtFeed =
            tx[i] == ' ' && ((i + 1 < tx.size() && tx[i + 1] == '\n') || (i > 0 && tx[i - 1] == '\n'));
        if (tx[i] != ' ' && tx[i] != '\n')
            words.back() += tx[i];
        else if (!isBlankAtFeed)
            words.emplace_back();
    }
    return words;
}

} // namespace

std::u16string GameTool::ValidLen(const std::u16string& tx, int len)
{
    if (FitsWhole(tx, len))
        return tx;
    size_t end = 0;
    // The width grows before the comparison, so the unit that exceeds it is left out. For "a\nbc"
    // and 2 it runs 1, 1, 2, 3, and three units are kept.
    for (int width = 0; end < tx.size() && (width += ColumnsOf(tx[end])) <= len;)
        ++end;
    return tx.substr(0, end);
}

std::vector<std::u16string> GameTool::BreakLines(const std::u16string& tx, int len)
{
    std::vector<std::u16string> lines(1);
    // A wide unit needs two columns, so below that the text is dropped and one empty line is the
    // answer.
    if (len < 2)
        return lines;
    int width = 0;
    char16_t before = ' ';
    for (char16_t unit : tx) {
        if (unit == '\n') {
            lines.emplace_back();
            width = 0;
            continue;
        }
        width += ColumnsOf(unit);
        if (width <= len) {
            lines.back() += unit;
        } else {
            // Traced with "ab,cd" and 2: the comma makes 3 and stays, the new line starts empty at
            // width 1, c fills it, and d opens the next.
            const bool stays = IsBlankDot(unit) && !IsBlankDot(before);
            if (stays)
                lines.back() += unit;
            lines.emplace_back(stays ? u"" : std::u16string(1, unit));
            width = ColumnsOf(unit); // also when it stayed behind
        }
        before = unit;
    }
    return lines;
}

std::u16string GameTool::BreakLineComm(const std::u16string& tx, int len)
{
    return FitsWhole(tx, len) ? tx : Concat(BreakLines(tx, len));
}

std::vector<std::u16string> GameTool::BreakLinesDe(const std::u16string& tx, int len)
{
    std::vector<std::u16string> lines;
    std::u16string line;
    for (const std::u16string& word : WordsOf(tx)) {
        // An overlong word is not cut. When it comes first, the still empty line is handed over
        // ahead of it: "endless one" and 5 give "", "endless" and "one".
        if (len < int(line.size() + word.size()))
            lines.push_back(std::exchange(line, u""));
        line += (line.empty() ? u"" : u" ") + word;
    }
    if (!line.empty())
        lines.push_back(line);
    return lines;
}

std::u16string GameTool::BreakLineDe(const std::u16string& tx, int len)
{
    const auto words = WordsOf(tx);
    if (words.size() < 2)
        return BreakLine(words[0], len);
    std::u16string text;
    int width = 0;
    for (const std::u16string& word : words) {
        if (len < int(word.size()) + width) {
            text += '\n';
            width = 0;
        }
        text += word + u" ";
        width += int(word.size()) + 1;
    }
    return text;
}

std::u16string GameTool::Concat(const std::vector<std::u16string>& texts)
{
    std::u16string all;
    // The first text is known by its address, so a later one with equal content still gets its
    // line feed.
    for (const std::u16string& text : texts)
        all += (&text == &texts.front() ? u"" : u"\n") + text;
    return all;
}

std::string GameTool::SysInfo()
{
    using S = tessel::SystemInfo;
    return tessel::Format("Model: {0}\nMEID: {1}\nSys: {2}\nCPU: {3}\nMemory: {4} MB\n", S::GetDeviceModel(),
                          S::GetDeviceId(), S::GetOperatingSystem(), S::GetProcessorType(), S::GetMemoryMb()) +
           tessel::Format("GPU: {0} @ {1}\nGPUID: {2}-{3}\nShaderLv: {4}\nImgEffect: {5}\n", S::GetGraphicsName(),
                          S::GetGraphicsVendor(), S::GetGraphicsId(), S::GetGraphicsVendorId(), S::GetShaderLevel(),
                          S::GetImageEffects() ? "True" : "False");
}
