#include "src/base/game_tool.h"

using tessel::SceneObject;

void GameTool::SetActive(bool bActive, SceneObject* obj)
{
    if (!obj)
        return;
    obj->SetActive(bActive);
    if (!bActive)
        return;
    tessel::Transform* transform = obj->GetTransform();
    for (int i = 0; i < transform->ChildCount(); ++i)
        if (transform->Child(i)->GetOwner()->GetActive())
            return;
    for (int i = 0; i < transform->ChildCount(); ++i)
        SetActive(true, transform->Child(i)->GetOwner());
}

void GameTool::SetActive(bool bActive, const std::vector<SceneObject*>& objs)
{
    for (SceneObject* obj : objs)
        SetActive(bActive, obj);
}

void GameTool::SetLayer(SceneObject* go, int layer)
{
    go->SetLayer(layer);
    for (int i = 0; i < go->GetTransform()->ChildCount(); ++i)
        SetLayer(go->GetTransform()->Child(i)->GetOwner(), layer);
}

std::vector<std::u16string> GameTool::BreakLines(const std::u16string& tx, int len)
{
    std::vector<std::u16string> lines(1);
    if (len < 2)
        return lines;
    auto mayStandAtTheEnd = [](char16_t unit) {
        return std::u16string_view(u" !,.\"'").find(unit) != std::u16string_view::npos;
    };
    int width = 0;
    char16_t before = ' ';
    for (char16_t unit : tx) {
        if (unit == '\n') {
            lines.emplace_back();
            width = 0;
            continue;
        }
        const int columns = unit < 128 ? 1 : 2;
        width += columns;
        if (width <= len) {
            lines.back() += unit;
        } else {
            const bool stays = mayStandAtTheEnd(unit) && !mayStandAtTheEnd(before);
            if (stays)
                lines.back() += unit;
            lines.emplace_back(stays ? u"" : std::u16string(1, unit));
            width = columns; // also when it stayed behind
        }
        before = unit;
    }
    return lines;
}
