#include "alliance/skills/waiting/AllianceSkillLayerIconGroup.h"

#include <cmath>
#include <numbers>

#include "definitions/Icons.h"
#include "host/device/Screen.h"
#include "ui/lists/WrapIndex.h"

namespace ruvo {

namespace {

constexpr int skillTypeCount = 7, iconCount = 3;
constexpr Vector2 iconMinSize(250, 226);
/// The distance between two icons.
constexpr float iconDis = 500;

Def::AllianceSkillType GetSkillType(int index) {
    return Def::AllianceSkillType{index + 1};
}

/// Scales and fades an image according to its distance from the centre. Images further away than
/// `maxDistance` are left unchanged.
void ScaleAndFadeByDistance(host::Image& image, float distance, float maxDistance,
                            float multiplier) {
    if (std::abs(distance) > maxDistance) return;
    const float proximity =
        std::sin((1 - std::abs(distance) / maxDistance) * std::numbers::pi_v<float> / 2);
    image.SetColor(image.GetColor().WithAlpha(0.2f + 0.8f * proximity));
    image.GetRectTransform().SetSize(iconMinSize * multiplier * (0.5f + 0.5f * proximity));
}

}  // namespace

void AllianceSkillLayerIconGroup::OnCreated() {
    for (int i = 0; i < iconCount; ++i) {
        icons[i] = iconGroup->Find(std::to_string(i))->Get<host::Image>();
    }
    Listen(btnL->Clicked, [this] { MoveIndex(-1); });
    Listen(btnR->Clicked, [this] { MoveIndex(1); });
    Listen(scrollArea->OnDragEvent,
           [this](const host::PointerPtr& pointer, DragDropArea&, DragDropArea::EventType type) {
               OnDragginIcon(pointer->position, type);
           });
    Init(GetSkillType(0));
}

void AllianceSkillLayerIconGroup::Init(Def::AllianceSkillType type) {
    midIconTypeIdx = 1;
    for (int i = 0; i < iconCount; ++i) {
        iconTypeIdx[i] = WrapIndex(static_cast<int>(type) - 2 + i, skillTypeCount);
        icons[i]->GetRectTransform().SetAnchoredPosition({iconDis * static_cast<float>(i - 1), 0});
    }
    RefreshIcons();
    MoveIcons(0);
}

void AllianceSkillLayerIconGroup::RefreshIcons() {
    for (int i = 0; i < iconCount; ++i) {
        icons[i]->SetSprite(Def::GetAllianceSkillIcon(GetSkillType(iconTypeIdx[i]), false));
    }
}

void AllianceSkillLayerIconGroup::MoveIcons(float distance) {
    for (const auto& icon : icons) {
        auto& rect = icon->GetRectTransform();
        rect.SetAnchoredPosition(rect.AnchoredPosition() + Vector2(distance, 0));
    }
    for (int i = 0; i < iconCount; ++i) WrapIcon(i);
    for (const auto& icon : icons) {
        ScaleAndFadeByDistance(*icon, icon->GetRectTransform().AnchoredPosition().x, iconDis, 2);
    }
}

void AllianceSkillLayerIconGroup::WrapIcon(int image) {
    constexpr float maxOffset = 650;
    auto& rect = icons[image]->GetRectTransform();
    if (std::abs(rect.AnchoredPosition().x) <= maxOffset) return;
    const int side = rect.AnchoredPosition().x > 0 ? 1 : -1;
    const int neighbour = WrapIndex(image + side, iconCount);
    midIconTypeIdx = WrapIndex(midIconTypeIdx - side, iconCount);
    iconTypeIdx[image] = WrapIndex(iconTypeIdx[neighbour] - side, skillTypeCount);
    rect.SetAnchoredPosition({icons[neighbour]->GetRectTransform().AnchoredPosition().x -
                                  static_cast<float>(side) * iconDis,
                              0});
    RefreshIcons();
}

void AllianceSkillLayerIconGroup::MoveIndex(int step) {
    if (tween.IsRunning()) return;
    const int target = WrapIndex(midIconTypeIdx + step, iconCount);
    const float distance = -icons[target]->GetRectTransform().AnchoredPosition().x;
    const auto movedDistance = std::make_shared<float>(0);
    const auto moveTo = [this, movedDistance](float newDistance) {
        MoveIcons(newDistance - std::exchange(*movedDistance, newDistance));
    };
    tween =
        host::Play(host::Change(
                       *this, [movedDistance] { return *movedDistance; }, moveTo, distance, 0.3f)
                       .Then([this] {
                           if (onChangeDisplay) {
                               onChangeDisplay(GetSkillType(iconTypeIdx[midIconTypeIdx]));
                           }
                       }));
}

void AllianceSkillLayerIconGroup::OnDragginIcon(Vector2 position, DragDropArea::EventType type) {
    constexpr float maxDragFraction = 0.15f, minSwipeDistance = 0.3f;
    if (tween.IsRunning()) return;
    if (type == DragDropArea::EventType::BeginDrag) {
        startPos = lastMove = position;
        totalMovedPrecent = 0;
    } else if (type == DragDropArea::EventType::Draging) {
        const float dragFraction = (position.x - lastMove.x) / Service<host::Screen>().Width();
        totalMovedPrecent += dragFraction;
        lastMove = position;
        const float resistance = std::abs(totalMovedPrecent) / maxDragFraction;
        if (resistance < 1) MoveIcons(dragFraction * iconDis * (1 - resistance));
    } else if (type == DragDropArea::EventType::PointerUp) {
        const float distance = position.x - startPos.x;
        totalMovedPrecent = 0;
        MoveIndex(distance > minSwipeDistance ? -1 : distance < -minSwipeDistance ? 1 : 0);
    }
}

void AllianceSkillLayerIconGroupv2::OnCreated() {
    loopView->SetDelegate(this);
    loopView->SetAutoScrollEnabled(true);
    loopView->ReloadData(true);
}

void AllianceSkillLayerIconGroupv2::Init(Def::AllianceSkillType type) {
    loopView->ReloadData(true);
    loopView->ScrollToDataIdx(1 - static_cast<int>(type));
}

int AllianceSkillLayerIconGroupv2::GetTotalCell() {
    return skillTypeCount;
}

LoopViewItem& AllianceSkillLayerIconGroupv2::OnCellCreate(LoopView& view, int dataIdx) {
    auto& cell = view.AcquireCell<AllianceSkillLayerLoopViewItem>(
        "Prefab/Cell/AllianceSkillLayerLoopViewItem");
    cell.SetIconSprite(Def::GetAllianceSkillIcon(GetSkillType(dataIdx), false));
    return cell;
}

void AllianceSkillLayerIconGroupv2::OnCellMove(LoopView&, LoopViewItem& cell) {
    constexpr float multiplier = 1.5f;
    const float width = Service<host::Screen>().Width();
    const float maxDistance = (width + iconMinSize.x * multiplier) / 2;
    ScaleAndFadeByDistance(dynamic_cast<AllianceSkillLayerLoopViewItem&>(cell).GetIcon(),
                           cell.RectTran().LocalToScreen().x - width / 2, maxDistance, multiplier);
}

void AllianceSkillLayerIconGroupv2::OnScrollEnd(LoopView& view) {
    if (onChangeDisplay) onChangeDisplay(GetSkillType(view.DataMidIdx()));
}

}  // namespace ruvo
