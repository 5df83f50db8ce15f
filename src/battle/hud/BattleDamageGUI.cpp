#include "battle/hud/BattleDamageGUI.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "base/Text.h"
#include "host/render/Cameras.h"
#include "host/ui/Tweens.h"

namespace ruvo {

void BattleDamageGUI::OnInstanceCreated() {
    // Whatever moves the camera or cuts to another view has done so by then.
    Keep(host::Application::Current().During(host::FramePhase::Particles, [this] {
        for (DamageTextDisplay* const text : ShownTexts()) text->StayWithCreature();
    }));
}

std::vector<DamageTextDisplay*> BattleDamageGUI::ShownTexts() const {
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
    spareTexts.Take(*txtTemplate, GetNode()).Init(*this, from, damageResult, creature);
}

float BattleDamageGUI::FindShift(const DamageTextDisplay& text) const {
    const auto own = text.Room();
    if (!own) return 0;
    std::vector<Rect> taken;
    std::vector<float> shifts{0};
    for (const DamageTextDisplay* const other : ShownTexts()) {
        if (other == &text) continue;
        const auto room = other->Room();
        if (!room || room->min.y > own->max.y || room->max.y < own->min.y) continue;
        taken.push_back(*room);
        shifts.insert(shifts.end(), {room->max.x - own->min.x, room->min.x - own->max.x});
    }
    const float edge = host::RectTransform::Of(&GetNode())->Width() / 2;
    const auto isFree = [&](float shift) {
        const float left = own->min.x + shift, right = own->max.x + shift;
        const auto isCovered = [&](const Rect& room) {
            return room.min.x < right - 1 && left + 1 < room.max.x;
        };
        const bool isInSight = left >= -edge && right <= edge;
        return (shift == 0 || isInSight) && std::ranges::none_of(taken, isCovered);
    };
    std::ranges::sort(shifts, {}, [](float shift) { return std::abs(shift); });
    // Where no room is left, numbers cover each other.
    const auto nearest = std::ranges::find_if(shifts, isFree);
    return nearest == shifts.end() ? 0 : *nearest;
}

std::optional<Vector2> BattleDamageGUI::PlaceOf(Vector3 point) const {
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
    if (body) creaturePlace = body->GetNode().transform.WorldPosition();
    canvasGroup->SetAlpha(0);
    txt->GetNode().SetActive(!damageResult.IsGuarded());
    imgGuard->SetActive(damageResult.IsGuarded());
    const auto& healed = damageResult.healed;
    const float amount = healed.value_or(damageResult.damage);
    txt->SetText(Format(healed ? "+{0}" : "{0}", amount));
    txt->SetColor(healed ? host::Color{0, 1, 0, 1} : host::white);
    const float size = static_cast<float>(Truncate(amount)) + 40;
    txt->SetFontSize(std::clamp(size, 40.0f, 160.0f));
    shift = 0;
    shift = layer.FindShift(*this);
    MovingUpAnimation();
}

std::optional<Rect> DamageTextDisplay::Room() const {
    const auto place = mgr->PlaceOf(fromWorldPos);
    if (!place || Presence() == 0) return std::nullopt;
    const host::Node& guard = *imgGuard;
    // Two numbers that touched would read as one.
    const float gap = txt->FontSize() / 4;
    const Vector2 size = guard.IsActive() ? host::RectTransform::Of(&guard)->Size()
                                          : Vector2(txt->PreferredWidth() + gap, txt->FontSize());
    const Vector2 middle = *place + Vector2(shift, 0);
    return Rect{middle - size / 2.0f, middle + size / 2.0f};
}

void DamageTextDisplay::MovingUpAnimation() {
    risen = 0;
    host::Play(host::FadeTo(*canvasGroup, 1, 0.2f));
    host::Play(host::Pause(*this, 0.7f)
                   .Ease(host::Ease::OutBounce)
                   .OnStep([this](float share) { risen = share; })
                   .Then([this] { FadingOutAnimation(); }));
}

void DamageTextDisplay::StayWithCreature() {
    if (creature) {
        const Vector3 now = creature->GetNode().transform.WorldPosition();
        fromWorldPos += now - std::exchange(creaturePlace, now);
    }
    constexpr float way = 0.5f;
    const auto place = mgr->PlaceOf(fromWorldPos + Vector3(0, way * risen, 0));
    GetNode().transform.SetScale(Vector3(place ? Presence() : 0));
    if (!place) return;
    // Large ones at the edge of the screen stay readable.
    const float room =
        (host::RectTransform::Of(&mgr->GetNode())->Width() - txt->PreferredWidth()) / 2;
    rect->SetAnchoredPosition(
        {std::clamp(place->x + shift, -std::max(room, 0.0f), std::max(room, 0.0f)), place->y});
}

float DamageTextDisplay::Presence() const {
    if (!creature) return 1;
    return creature->IsEnabled() ? creature->presence : 0;
}

void DamageTextDisplay::FadingOutAnimation() {
    constexpr float seconds = 0.3f;
    host::Play(host::FadeTo(*canvasGroup, 0, seconds));
    host::Play(host::Pause(*this, seconds).Then([this] { mgr->ReturnDamageText(*this); }));
}

}  // namespace ruvo
