#include "battle/hud/UIBattleBallRecord.h"

#include "definitions/Icons.h"
#include "host/ui/Tweens.h"

namespace ruvo {

void UIBattleBallRecordSlot::ActiveIcon(bool on) {
    icon->GetNode().SetActive(on);
    particle->GetNode().SetActive(on);
}

void UIBattleBallRecordSlot::SetIcon(host::SpritePtr spr) {
    particle->StopEmitting();
    host::Node& node = icon->GetNode();
    host::StopTweens(node);
    icon->SetSprite(std::move(spr));
    icon->SetColor(host::white.WithAlpha(0));
    node.transform.SetScale(Vector3(2));
    constexpr float seconds = 0.3f;
    host::Play(host::ColorTo(*icon, host::white, seconds).Ease(host::Ease::InSine));
    host::Play(host::ScaleTo(node, Vector3(1), seconds).Ease(host::Ease::InSine).OnStart([this] {
        particle->Play();
    }));
}

std::vector<UIBattleBallRecordSlot*> UIBattleBallRecord::Slots() const {
    return GetNode().GetAllInChildren<UIBattleBallRecordSlot>();
}

void UIBattleBallRecord::SetSlotActive(int32_t count) {
    for (UIBattleBallRecordSlot* const slot : Slots()) slot->SetCross(count-- <= 0);
}

void UIBattleBallRecord::Add(int32_t idx, int32_t ballid) {
    const auto slots = Slots();
    if (idx < 0 || idx >= std::ssize(slots)) return;
    UIBattleBallRecordSlot& slot = *slots[static_cast<std::size_t>(idx)];
    slot.SetIcon(Def::GetQuellarIcon(Def::Command(ballid), false));
    slot.ActiveIcon(true);
}

void UIBattleBallRecord::ClearCommand() {
    for (UIBattleBallRecordSlot* const slot : Slots()) slot->ActiveIcon(false);
}

}  // namespace ruvo
