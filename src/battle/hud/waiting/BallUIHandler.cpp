#include "battle/hud/waiting/BallUIHandler.h"

#include "base/Services.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Icons.h"
#include "host/time/Tween.h"

namespace ruvo {

void BallUIHandler::OnCreated() {
    SetActiveHints(false);
    if (!hintsGroup) return;
    for (host::Image* const frame : hintsGroup->GetNode().GetAllInChildren<host::Image>()) {
        frame->SetSprite(Service<CCSpriteController>().getSpriteByName("UI_Battle_Select"));
    }
}

void BallUIHandler::SetActiveHints(bool active) {
    if (hintsGroup) hintsGroup->GetNode().SetActive(active);
}

void BallUIHandler::SetColor(int32_t ballId) {
    image->SetSprite(Def::GetQuellarIcon(Def::Command(ballId), false));
}

void BallUIHandler::SetSize(Vector2 size) {
    image->GetRectTransform().SetSizeDelta(size);
}

void BallUIHandler::SetSkillIcon(int32_t index) {
    if (skillIcon.empty() || index < 0) return;
    image->SetSprite(skillIcon[static_cast<std::size_t>(index) % skillIcon.size()]);
}

void BallUIHandler::ScaleUpAnimation() {
    GetNode().transform.SetScale(Vector3(0));
    host::Play(host::ScaleTo(GetNode(), Vector3(1), 0.3f).Ease(host::Ease::OutBounce));
}

}  // namespace ruvo
