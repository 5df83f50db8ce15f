#include "battle/hud/UIBattleBallRecord.h"

#include "definitions/Icons.h"
#include "host/ui/Tweens.h"

namespace ruvo {

void UIBattleBallRecordSlot::ActiveIcon(bool isVisible) {
    icon->GetNode().SetActive(isVisible);
    particle->GetNode().SetActive(isVisible);
}

void UIBattleBallRecordSlot::SetIcon(host::SpritePtr sprite) {
    particle->StopEmitting();
    host::Node& node = icon->GetNode();
    host::StopTweens(node);
    icon->SetSprite(std::move(sprite));
    icon->SetColor(host::white.WithAlpha(0));
    node.transform.SetScale(Vector3(2));
    constexpr float seconds = 0.3f;
    host::Play(host::ColorTo(*icon, host::white, seconds).Ease(host::Ease::InSine));
    host::Play(host::ScaleTo(node, Vector3(1), seconds).Ease(host::Ease::InSine).OnStart([this] {
        particle->Play();
    }));
}

std::vector<UIBattleBallRecordSlot*> UIBattleBallRecord::GetSlots() const {
    return GetNode().GetAllInChildren<UIBattleBallRecordSlot>();
}

void UIBattleBallRecord::SetSlotActive(int32_t count) {
    for (UIBattleBallRecordSlot* const slot : GetSlots()) slot->SetCross(count-- <= 0);
}

void UIBattleBallRecord::AddBall(int32_t index, int32_t ballId) {
    const auto slots = GetSlots();
    if (index < 0 || index >= std::ssize(slots)) return;
    UIBattleBallRecordSlot& slot = *slots[static_cast<std::size_t>(index)];
    slot.SetIcon(Def::GetQuellarIcon(Def::Command(ballId), false));
    slot.ActiveIcon(true);
}

void UIBattleBallRecord::ClearCommand() {
    for (UIBattleBallRecordSlot* const slot : GetSlots()) slot->ActiveIcon(false);
}

}  // namespace ruvo
