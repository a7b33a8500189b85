#include "engine/ui/stack_layout.h"

#include "engine/core/type.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/ui_transform.h"

#include <algorithm>

namespace tessel {

namespace {
std::vector<StackLayout*> s_Running;
} // namespace

void StackLayout::OnEnable()
{
    s_Running.push_back(this);
}
void StackLayout::OnDisable()
{
    std::erase(s_Running, this);
}

void StackLayout::Arrange()
{
    const Placement own = GetTransform()->Place();
    const int axis = m_Vertical ? 1 : 0;
    std::vector<std::pair<UiTransform*, Placement>> children;
    float length = -m_Spacing;
    for (int i = 0; i < GetTransform()->ChildCount(); ++i)
        if (auto* child = dynamic_cast<UiTransform*>(GetTransform()->Child(i));
            child && child->GetOwner()->GetActive()) {
            children.emplace_back(child, child->PlaceIn(own));
            length += children.back().second.m_Size[axis] + m_Spacing;
        }
    const float centre = (0.5f - own.m_Pivot[axis]) * own.m_Size[axis];
    float at = centre - length / 2;
    if (m_Vertical)
        std::reverse(children.begin(), children.end());
    for (auto& [child, place] : children) {
        Vec2 position = child->GetAnchoredPosition();
        position[axis] = at + place.m_Size[axis] * place.m_Pivot[axis] - child->AnchorIn(own)[axis];
        child->SetAnchoredPosition(position);
        at += place.m_Size[axis] + m_Spacing;
    }
}

void StackLayout::ArrangeBelow(SceneObject& root)
{
    for (StackLayout* layout : root.AllInChildren<StackLayout>())
        layout->Arrange();
}

void StackLayout::ArrangeAll()
{
    for (StackLayout* layout : s_Running)
        layout->Arrange();
}

void DescribeStackLayout()
{
    Describe<StackLayout, Component>("StackLayout")
        .Stored("Vertical", &StackLayout::GetVertical, &StackLayout::SetVertical)
        .Stored("Spacing", &StackLayout::GetSpacing, &StackLayout::SetSpacing);
}

} // namespace tessel
