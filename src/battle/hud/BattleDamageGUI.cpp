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
        for (DamageTextDisplay* const text : VisibleTexts()) text->FollowCreature();
    }));
}

std::vector<DamageTextDisplay*> BattleDamageGUI::VisibleTexts() const {
    std::vector<DamageTextDisplay*> shown;
    for (int i = 0; i < GetNode().ChildCount(); ++i) {
        const host::Node& child = GetNode().Child(i);
        auto* const text = child.Get<DamageTextDisplay>();
        if (text && child.IsActive()) shown.push_back(text);
    }
    return shown;
}

void BattleDamageGUI::ShowDamage(const DamageData& damageResult, Vector3 from,
                                 const host::ModelRenderer* creature) {
    textPool.Take(*txtTemplate, GetNode()).Init(*this, from, damageResult, creature);
}

float BattleDamageGUI::FindHorizontalOffset(const DamageTextDisplay& text) const {
    const auto own = text.GetBounds();
    if (!own) return 0;
    std::vector<Rect> taken;
    std::vector<float> shifts{0};
    for (const DamageTextDisplay* const other : VisibleTexts()) {
        if (other == &text) continue;
        const auto area = other->GetBounds();
        if (!area || area->min.y > own->max.y || area->max.y < own->min.y) continue;
        taken.push_back(*area);
        shifts.insert(shifts.end(), {area->max.x - own->min.x, area->min.x - own->max.x});
    }
    const float edge = host::RectTransform::Of(&GetNode())->Width() / 2;
    const auto isFree = [&](float shift) {
        const float left = own->min.x + shift, right = own->max.x + shift;
        const auto isCovered = [&](const Rect& area) {
            return area.min.x < right - 1 && left + 1 < area.max.x;
        };
        const bool isInSight = left >= -edge && right <= edge;
        return (shift == 0 || isInSight) && std::ranges::none_of(taken, isCovered);
    };
    std::ranges::sort(shifts, {}, [](float shift) { return std::abs(shift); });
    // Allows overlaps if there is no space left.
    const auto nearest = std::ranges::find_if(shifts, isFree);
    return nearest == shifts.end() ? 0 : *nearest;
}

std::optional<Vector2> BattleDamageGUI::WorldToLayer(Vector3 point) const {
    const host::Camera* const camera = Service<host::Cameras>().Main();
    if (!camera) return std::nullopt;
    const Vector3 seen = camera->ToScreen(point);
    if (seen.z <= 0) return std::nullopt;
    const auto& layer = *host::RectTransform::Of(&GetNode());
    const Vector2 place = layer.FromScreen(Vector2(seen));
    if (!layer.GetRect().Contains(place)) return std::nullopt;
    return place - layer.GetRect().Center();
}

void DamageTextDisplay::Init(BattleDamageGUI& layer, Vector3 from, const DamageData& damageResult,
                             const host::ModelRenderer* body) {
    mgr = &layer;
    fromWorldPos = from;
    creature = body;
    if (body) creaturePosition = body->GetNode().transform.WorldPosition();
    canvasGroup->SetAlpha(0);
    txt->GetNode().SetActive(!damageResult.IsGuarded());
    imgGuard->SetActive(damageResult.IsGuarded());
    const auto& healed = damageResult.healedAmount;
    const float amount = healed.value_or(damageResult.damage);
    txt->SetText(Format(healed ? "+{0}" : "{0}", amount));
    txt->SetColor(healed ? host::Color{0, 1, 0, 1} : host::white);
    const float size = static_cast<float>(Truncate(amount)) + 40;
    txt->SetFontSize(std::clamp(size, 40.0f, 160.0f));
    horizontalOffset = 0;
    horizontalOffset = layer.FindHorizontalOffset(*this);
    MovingUpAnimation();
}

std::optional<Rect> DamageTextDisplay::GetBounds() const {
    const auto place = mgr->WorldToLayer(fromWorldPos);
    if (!place || CreatureOpacity() == 0) return std::nullopt;
    const host::Node& guard = *imgGuard;
    // Without a gap, two numbers would look like one.
    const float gap = txt->FontSize() / 4;
    const Vector2 size = guard.IsActive() ? host::RectTransform::Of(&guard)->Size()
                                          : Vector2(txt->PreferredWidth() + gap, txt->FontSize());
    const Vector2 middle = *place + Vector2(horizontalOffset, 0);
    return Rect{middle - size / 2.0f, middle + size / 2.0f};
}

void DamageTextDisplay::MovingUpAnimation() {
    riseProgress = 0;
    host::Play(host::FadeTo(*canvasGroup, 1, 0.2f));
    host::Play(host::Pause(*this, 0.7f)
                   .Ease(host::Ease::OutBounce)
                   .OnStep([this](float progress) { riseProgress = progress; })
                   .Then([this] { FadingOutAnimation(); }));
}

void DamageTextDisplay::FollowCreature() {
    if (creature) {
        const Vector3 now = creature->GetNode().transform.WorldPosition();
        fromWorldPos += now - std::exchange(creaturePosition, now);
    }
    constexpr float riseHeight = 0.5f;
    const auto place = mgr->WorldToLayer(fromWorldPos + Vector3(0, riseHeight * riseProgress, 0));
    GetNode().transform.SetScale(Vector3(place ? CreatureOpacity() : 0));
    if (!place) return;
    // Keeps wide numbers on the screen.
    const float maxX =
        (host::RectTransform::Of(&mgr->GetNode())->Width() - txt->PreferredWidth()) / 2;
    rect->SetAnchoredPosition(
        {std::clamp(place->x + horizontalOffset, -std::max(maxX, 0.0f), std::max(maxX, 0.0f)),
         place->y});
}

float DamageTextDisplay::CreatureOpacity() const {
    if (!creature) return 1;
    return creature->IsEnabled() ? creature->opacity : 0;
}

void DamageTextDisplay::FadingOutAnimation() {
    constexpr float seconds = 0.3f;
    host::Play(host::FadeTo(*canvasGroup, 0, seconds));
    host::Play(host::Pause(*this, seconds).Then([this] { mgr->ReturnDamageText(*this); }));
}

}  // namespace ruvo
