#include "battle/hud/BattleDamageGUI.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "host/render/Cameras.h"
#include "host/ui/Tweens.h"

namespace ruvo {

void BattleDamageGUI::ShowDamage(const DamageData& damageResult, Vector3 from) {
    spareTexts.Take(*txtTemplate, GetNode()).Init(*this, from, damageResult);
}

std::optional<Vector2> BattleDamageGUI::PlaceOf(Vector3 point) const {
    const host::Camera* const camera = Service<host::Cameras>().Main();
    if (!camera) return std::nullopt;
    const Vector3 seen = camera->ToScreen(point);
    if (seen.z <= 0) return std::nullopt;
    const auto& layer = *host::RectTransform::Of(&GetNode());
    return layer.FromScreen(Vector2(seen)) - layer.GetRect().Center();
}

void DamageTextDisplay::Init(BattleDamageGUI& layer, Vector3 from, const DamageData& damageResult) {
    mgr = &layer;
    fromWorldPos = from;
    GetNode().transform.SetScale(Vector3(1));
    canvasGroup->SetAlpha(0);
    txt->GetNode().SetActive(damageResult.isHit);
    imgGuard->SetActive(!damageResult.isHit);
    const auto& healed = damageResult.healed;
    const float amount = healed.value_or(damageResult.damage);
    txt->SetText(Format(healed ? "+{0}" : "{0}", amount));
    txt->SetColor(healed ? host::Color{0, 1, 0, 1} : host::white);
    const float size = static_cast<float>(Truncate(amount)) + 40;
    txt->SetFontSize(std::clamp(size, 40.0f, 160.0f));
    MovingUpAnimation();
}

void DamageTextDisplay::MovingUpAnimation() {
    SetPos(fromWorldPos);
    host::Play(host::FadeTo(*canvasGroup, 1, 0.2f));
    host::Play(host::Pause(*this, 0.7f)
                   .Ease(host::Ease::OutBounce)
                   .OnStep([this](float share) {
                       constexpr float rise = 0.5f;
                       SetPos(fromWorldPos + Vector3(0, rise * share, 0));
                   })
                   .Then([this] { FadingOutAnimation(); }));
}

void DamageTextDisplay::SetPos(Vector3 point) {
    const auto place = mgr->PlaceOf(point);
    if (!place) return;
    // Large ones at the edge of the screen stay readable.
    const float room =
        (host::RectTransform::Of(&mgr->GetNode())->Width() - txt->PreferredWidth()) / 2;
    rect->SetAnchoredPosition(
        {std::clamp(place->x, -std::max(room, 0.0f), std::max(room, 0.0f)), place->y});
}

void DamageTextDisplay::FadingOutAnimation() {
    host::Play(host::FadeTo(*canvasGroup, 0, 0.3f).Then([this] { mgr->ReturnDamageText(*this); }));
}

}  // namespace ruvo
