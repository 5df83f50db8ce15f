#include "battle/hud/UIBattleQTEGroup_VsIcon.h"

#include "base/Services.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Creatures.h"
#include "host/ui/Tweens.h"

namespace ruvo {

void UIBattleQTEGroup_VsIcon::OnCreated() {
    iconOriginalPos = iconLocator->AnchoredPosition();
    const host::RectTransform& portrait = icon->rectTransform();
    const host::Transform& transform = portrait.GetNode().transform;
    originalIcon = {Vector3(portrait.AnchoredPosition(), portrait.Depth()), transform.EulerAngles(),
                    transform.Scale()};
}

void UIBattleQTEGroup_VsIcon::SetIcon(int32_t speciesId) {
    icon->SetRuvo(speciesId);
    const RuvoUiDisplay& pose =
        Service<StaticDataContainer>().GetRuvoData()[std::max(speciesId, 1)].teamEditDisplay;
    const Vector3 position = pose.CalculatePosition(originalIcon.position);
    host::RectTransform& portrait = icon->rectTransform();
    portrait.SetAnchoredPosition(Vector2(position));
    portrait.SetDepth(position.z);
    host::Transform& transform = portrait.GetNode().transform;
    transform.SetRotation(pose.CalculateRotation(originalIcon.rotation));
    transform.SetScale(pose.CalculateScale(originalIcon.scale));
}

void UIBattleQTEGroup_VsIcon::ActiveShake(bool isActive) {
    host::Node& contentNode = content->GetNode();
    host::StopTweens(contentNode);
    content->SetAnchoredPosition(Vector2(0));
    if (isActive)
        host::PlayForever({host::ShakePosition(contentNode, 10, 3, host::ShakeFade::None)});
}

void UIBattleQTEGroup_VsIcon::UpdateIconPosition(bool isOrigin) {
    if (isOrigin) {
        iconLocator->SetAnchoredPosition(iconOriginalPos);
    } else {
        host::Play(host::MoveTo(*iconLocator, iconEndPos, 0.3f));
    }
}

}  // namespace ruvo
