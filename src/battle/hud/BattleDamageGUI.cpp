#include "battle/hud/BattleDamageGUI.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "base/Text.h"
#include "host/render/Cameras.h"
#include "host/ui/Tweens.h"

namespace ruvo {

void BattleDamageGUI::OnInstanceCreated() {
    // This phase runs after the camera has reached its final position for the frame.
    Keep(host::Application::Current().Subscribe(host::FramePhase::Particles, [this] {
        for (DamageTextDisplay* const text : GetVisibleTexts()) text->FollowCreature();
    }));
}

std::vector<DamageTextDisplay*> BattleDamageGUI::GetVisibleTexts() const {
    std::vector<DamageTextDisplay*> visibleTexts;
    for (int i = 0; i < GetNode().ChildCount(); ++i) {
        const host::Node& child = GetNode().Child(i);
        auto* const text = child.Get<DamageTextDisplay>();
        if (text && child.IsActive()) visibleTexts.push_back(text);
    }
    return visibleTexts;
}

void BattleDamageGUI::ShowDamage(const DamageData& damageResult, Vector3 from,
                                 const host::ModelRenderer* creatureRenderer) {
    textPool.Acquire(*txtTemplate, GetNode()).Init(*this, from, damageResult, creatureRenderer);
}

float BattleDamageGUI::FindHorizontalOffset(const DamageTextDisplay& text) const {
    const auto bounds = text.GetBounds();
    if (!bounds) return 0;
    std::vector<Rect> occupiedAreas;
    std::vector<float> candidateOffsets{0};
    for (const DamageTextDisplay* const other : GetVisibleTexts()) {
        if (other == &text) continue;
        const auto area = other->GetBounds();
        if (!area || area->min.y > bounds->max.y || area->max.y < bounds->min.y) continue;
        occupiedAreas.push_back(*area);
        candidateOffsets.insert(candidateOffsets.end(),
                                {area->max.x - bounds->min.x, area->min.x - bounds->max.x});
    }
    const float halfWidth = host::RectTransform::Of(&GetNode())->Width() / 2;
    const auto isFree = [&](float offset) {
        const float left = bounds->min.x + offset, right = bounds->max.x + offset;
        const auto isCovered = [&](const Rect& area) {
            return area.min.x < right - 1 && left + 1 < area.max.x;
        };
        const bool isOnScreen = left >= -halfWidth && right <= halfWidth;
        return (offset == 0 || isOnScreen) && std::ranges::none_of(occupiedAreas, isCovered);
    };
    std::ranges::sort(candidateOffsets, {}, [](float offset) { return std::abs(offset); });
    // Allows overlaps if there is no space left.
    const auto nearestOffset = std::ranges::find_if(candidateOffsets, isFree);
    return nearestOffset == candidateOffsets.end() ? 0 : *nearestOffset;
}

std::optional<Vector2> BattleDamageGUI::WorldToLayer(Vector3 point) const {
    const host::Camera* const camera = Service<host::Cameras>().Main();
    if (!camera) return std::nullopt;
    const Vector3 screenPoint = camera->WorldToScreen(point);
    if (screenPoint.z <= 0) return std::nullopt;
    const auto& layer = *host::RectTransform::Of(&GetNode());
    const Vector2 position = layer.ScreenToLocal(Vector2(screenPoint));
    if (!layer.GetRect().Contains(position)) return std::nullopt;
    return position - layer.GetRect().Center();
}

void DamageTextDisplay::Init(BattleDamageGUI& layer, Vector3 from, const DamageData& damageResult,
                             const host::ModelRenderer* renderer) {
    damageLayer = &layer;
    fromWorldPos = from;
    creatureRenderer = renderer;
    if (renderer) lastCreaturePosition = renderer->GetNode().transform.WorldPosition();
    canvasGroup->SetAlpha(0);
    amountText->GetNode().SetActive(!damageResult.IsMiss());
    imgGuard->SetActive(damageResult.IsMiss());
    const auto& healedAmount = damageResult.healedAmount;
    const float amount = healedAmount.value_or(damageResult.damage);
    amountText->SetText(Format(healedAmount ? "+{0}" : "{0}", amount));
    amountText->SetColor(healedAmount ? host::Color{0, 1, 0, 1} : host::white);
    const float size = static_cast<float>(Truncate(amount)) + 40;
    amountText->SetFontSize(std::clamp(size, 40.0f, 160.0f));
    horizontalOffset = 0;
    horizontalOffset = layer.FindHorizontalOffset(*this);
    MovingUpAnimation();
}

std::optional<Rect> DamageTextDisplay::GetBounds() const {
    const auto position = damageLayer->WorldToLayer(fromWorldPos);
    if (!position || GetCreatureOpacity() == 0) return std::nullopt;
    const host::Node& guardNode = *imgGuard;
    // Without a gap, two numbers would look like one.
    const float gap = amountText->FontSize() / 4;
    const Vector2 size = guardNode.IsActive()
                             ? host::RectTransform::Of(&guardNode)->Size()
                             : Vector2(amountText->PreferredWidth() + gap, amountText->FontSize());
    const Vector2 center = *position + Vector2(horizontalOffset, 0);
    return Rect{center - size / 2.0f, center + size / 2.0f};
}

void DamageTextDisplay::MovingUpAnimation() {
    riseProgress = 0;
    host::Play(host::FadeTo(*canvasGroup, 1, 0.2f));
    host::Play(host::Pause(*this, 0.7f)
                   .Ease(host::Ease::OutBounce)
                   .OnUpdate([this](float progress) { riseProgress = progress; })
                   .Then([this] { FadingOutAnimation(); }));
}

void DamageTextDisplay::FollowCreature() {
    if (creatureRenderer) {
        const Vector3 currentPosition = creatureRenderer->GetNode().transform.WorldPosition();
        fromWorldPos += currentPosition - std::exchange(lastCreaturePosition, currentPosition);
    }
    constexpr float riseHeight = 0.5f;
    const auto position =
        damageLayer->WorldToLayer(fromWorldPos + Vector3(0, riseHeight * riseProgress, 0));
    GetNode().transform.SetScale(Vector3(position ? GetCreatureOpacity() : 0));
    if (!position) return;
    // Keeps wide numbers on the screen.
    const float maxX =
        (host::RectTransform::Of(&damageLayer->GetNode())->Width() - amountText->PreferredWidth()) /
        2;
    rect->SetAnchoredPosition(
        {std::clamp(position->x + horizontalOffset, -std::max(maxX, 0.0f), std::max(maxX, 0.0f)),
         position->y});
}

float DamageTextDisplay::GetCreatureOpacity() const {
    if (!creatureRenderer) return 1;
    return creatureRenderer->IsEnabled() ? creatureRenderer->opacity : 0;
}

void DamageTextDisplay::FadingOutAnimation() {
    constexpr float seconds = 0.3f;
    host::Play(host::FadeTo(*canvasGroup, 0, seconds));
    host::Play(host::Pause(*this, seconds).Then([this] { damageLayer->ReturnDamageText(*this); }));
}

}  // namespace ruvo
