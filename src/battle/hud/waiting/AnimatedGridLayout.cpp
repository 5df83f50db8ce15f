#include "battle/hud/waiting/AnimatedGridLayout.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "host/ui/Tweens.h"

namespace ruvo {

void AnimatedGridLayout::OnCreated() {
    Init();
}

void AnimatedGridLayout::Init() {
    for (host::RectTransform* const cell : GetChildren()) {
        InitCell(*cell);
        cell->SetAnchoredPosition(GetPosition(cell->GetNode().SiblingIndex()));
    }
}

void AnimatedGridLayout::InitCell(host::RectTransform& cell) const {
    // The edges at which the row of cells starts, indexed by `Direction`.
    constexpr Vector2 edges[] = {{0.5f, 1}, {0.5f, 0}, {1, 0.5f}, {0, 0.5f}};
    const Vector2 edge = edges[static_cast<int>(direction)];
    cell.SetAnchors(edge, edge);
    cell.SetPivot(edge);
    cell.SetSizeDelta(cellInitSize);
    cell.SetDepth(0);
}

void AnimatedGridLayout::AddCell(host::RectTransform& cell) {
    host::Node& node = cell.GetNode();
    node.SetParent(&GetNode());
    node.SetSiblingIndex(GetNode().ChildCount() - 1);
    InitCell(cell);
    node.transform.SetScale(Vector3(1));
    cell.SetAnchoredPosition(GetNewCellPos());

    for (host::RectTransform* const child : GetChildren()) {
        const Vector2 position = GetPosition(child->GetNode().SiblingIndex());
        host::StopTweens(child->GetNode());
        if (skipAnimation) {
            child->SetAnchoredPosition(position);
        } else if (std::abs(child->AnchoredPosition()[GetAxis()] - position[GetAxis()]) > 0.001f) {
            AnimateCell(*child);
        }
    }
}

void AnimatedGridLayout::AnimateCell(host::RectTransform& cell) {
    const float position = GetPosition(cell.GetNode().SiblingIndex())[GetAxis()];
    const auto createTween = GetAxis() == 0 ? host::MoveX : host::MoveY;
    host::Play(
        createTween(cell, position, animateTime, host::Snapping::None).Ease(host::Ease::InSine));
}

void AnimatedGridLayout::OnRemoveCell(host::RectTransform& cell) {
    host::StopTweens(cell.GetNode());
}

Vector2 AnimatedGridLayout::GetPosition(int32_t index) const {
    Vector2 position = offset;
    position[GetAxis()] =
        (static_cast<float>(index) * CellStride() + offset[GetAxis()]) * DirectionSign();
    return position;
}

Vector2 AnimatedGridLayout::GetNewCellPos() const {
    Vector2 position = offset;
    float start = Length();
    const auto children = GetChildren();
    if (children.size() > 1) {
        // Cells that are added in quick succession start one behind the other.
        const float previousOffset = children[children.size() - 2]->AnchoredPosition()[GetAxis()];
        start = std::max(start, std::abs(previousOffset) + CellStride());
    }
    position[GetAxis()] = start * DirectionSign();
    return position;
}

std::vector<host::RectTransform*> AnimatedGridLayout::GetChildren() const {
    std::vector<host::RectTransform*> children;
    for (int i = 0; i < GetNode().ChildCount(); ++i) {
        if (auto* const rect = host::RectTransform::Of(&GetNode().Child(i))) {
            children.push_back(rect);
        }
    }
    return children;
}

void BattleInputGrid::Init() {
    maxChildCount = RoundHalfEven((Length() - offset[GetAxis()]) / CellStride());
    AnimatedGridLayout::Init();
}

void BattleInputGrid::AddCell(host::RectTransform& cell) {
    DisableImage();
    AnimatedGridLayout::AddCell(cell);
}

void BattleInputGrid::DisableImage() {
    const int32_t excessCount = GetNode().ChildCount() - maxChildCount;
    if (excessCount <= 0) return;
    GetNode().Child(excessCount - 1).SetActive(false);
    for (const auto& system : {particle, particle2}) {
        if (system) system->Emit(1);
    }
}

Vector2 BattleInputGrid::GetPosition(int32_t index) const {
    const int32_t excessCount = std::max(0, GetNode().ChildCount() - maxChildCount);
    return AnimatedGridLayout::GetPosition(index - excessCount);
}

void BattlePrefillGrid::AnimateCell(host::RectTransform& cell) {
    if (cell.GetNode().SiblingIndex() == 0) {
        host::Play(host::ResizeTo(cell, nextBallSize, animateTime).Ease(host::Ease::InSine));
    }
    AnimatedGridLayout::AnimateCell(cell);
}

Vector2 BattlePrefillGrid::GetPosition(int32_t index) const {
    float precedingLength = 0;
    if (index > 0) {
        precedingLength = nextBallSize.y + spacing + static_cast<float>(index - 1) * CellStride();
    }
    return {offset.x, (precedingLength + offset.y) * DirectionSign()};
}

}  // namespace ruvo
