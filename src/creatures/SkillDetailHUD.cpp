#include "creatures/SkillDetailHUD.h"

#include <algorithm>

#include "alliance/model/AllianceManager.h"
#include "base/Text.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Skills.h"
#include "host/ui/Tweens.h"
#include "player/model/ProfileManager.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

namespace {

constexpr float BG_Border = 34.5f;
constexpr float BG_PointerDistanceY = -27;
constexpr float BG_PointDistanceX = -11;
/// The vertical distances from the target to the pointer and from the bubble to the icons, and the
/// margin at the edges of the screen.
constexpr float pointerOffset = 20, iconsOffset = 20, screenMargin = 5;

/// Returns the description of an alliance skill. Members of an alliance also see their current
/// bonus.
std::string AllianceSkillText(int32_t id) {
    const std::string text =
        LanguageMgr::getText("alliance/skill/description" + std::to_string(id));
    const AllianceManager& alliance = Me().Alliance();
    if (alliance.AllianceRole() == AllianceRole::kAUnknown ||
        alliance.AllianceRole() == AllianceRole::kAInReivew) {
        return text;
    }
    const auto info = alliance.FullInfo();
    const AllianceSkill* const learned = info ? info->skills.Find(id) : nullptr;
    const float multiplier = Service<StaticDataContainer>().GetAllianceSkillMultiFromExp(
        learned ? learned->exp : 0, static_cast<Def::AllianceSkillType>(id));
    return text + Format(" {0:0.#}%", 100 * multiplier);
}

}  // namespace

void SkillDetailHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnBg->Clicked, [this] { Dismiss(); });
}

void SkillDetailHUD::InitData(Vector2 newScreenPos, std::string_view s) {
    screenPos = newScreenPos;
    SetContent(s);
}

void SkillDetailHUD::InitData(Vector2 newScreenPos, SkillDetailType type, int32_t id) {
    screenPos = newScreenPos;
    SetContent(type, id);
}

void SkillDetailHUD::SetContent(SkillDetailType type, int32_t skillId) {
    if (type != SkillDetailType::RuvoSkill) return SetContent(AllianceSkillText(skillId));
    const RuvoSkillData* const skill = Service<StaticDataContainer>().SkillData().Find(skillId);
    SetContent(skill ? skill->GetSkillLang() : "?");
    skillIcons->SetData(skill);
}

void SkillDetailHUD::SetContent(std::string_view s) {
    txtContent->SetText(s);
    skillIcons->SetData(nullptr);
    SetContentPos();
    RefreshContentSize();
    PlayAnimation();
}

void SkillDetailHUD::SetContentPos() {
    const Vector2 place = BG->FromScreen(screenPos) - Vector2(0, pointerOffset);
    pointer->SetAnchoredPosition(place);
    float x = place.x + BG_PointDistanceX;
    const float left = x - content->Pivot().x * content->Width();
    const float right = left + content->Width();
    const float half = Trans2D().Width() / 2;
    if (left < -half) x += -half - left + screenMargin;
    if (right > half) x -= right - half + screenMargin;
    content->SetAnchoredPosition({x, place.y + BG_PointerDistanceY});
}

void SkillDetailHUD::RefreshContentSize() {
    content->SetSize({content->Width(), txtContent->PreferredHeight() + BG_Border});
    // Moves the bubble up if the bubble or its icons would extend below the screen.
    const float lowest = content->Height() + iconsOffset + screenMargin - Trans2D().Height() / 2;
    const Vector2 lift(0, std::max(lowest - content->AnchoredPosition().y, 0.0f));
    for (host::RectTransform* const part : {&*content, &*pointer}) {
        part->SetAnchoredPosition(part->AnchoredPosition() + lift);
    }
}

void SkillDetailHUD::PlayAnimation() {
    host::Node& bubble = content->GetNode();
    host::StopTweens(bubble);
    bubble.transform.SetScale(Vector3(0));
    host::Play(host::ScaleTo(bubble, Vector3(1), 0.2f).Ease(host::Ease::OutBounce).InRealTime());
}

namespace Def {

namespace {

template <class... Content>
SkillDetailHUD* PushBubble(const host::Camera* uiCamera, Vector3 worldPos,
                           const Content&... content) {
    auto* const hud = OpenPopup<SkillDetailHUD>();
    if (hud) hud->InitData(Vector2(uiCamera ? uiCamera->ToScreen(worldPos) : worldPos), content...);
    return hud;
}

}  // namespace

SkillDetailHUD* PushSkillDetailHud(const host::Camera* uiCamera, Vector3 worldPos,
                                   std::string_view s) {
    return PushBubble(uiCamera, worldPos, s);
}

SkillDetailHUD* PushSkillDetailHud(const host::Camera* uiCamera, Vector3 worldPos,
                                   SkillDetailHUD::SkillDetailType type, int32_t id) {
    return PushBubble(uiCamera, worldPos, type, id);
}

SkillDetailHUD* PushSkillDetailHud(const host::Node& touched, std::string_view s) {
    return PushBubble(host::RectTransform::Of(&touched)->GetCamera(),
                      touched.transform.WorldPosition(), s);
}

SkillDetailHUD* PushSkillDetailHud(const host::Node& touched, SkillDetailHUD::SkillDetailType type,
                                   int32_t id) {
    return PushBubble(host::RectTransform::Of(&touched)->GetCamera(),
                      touched.transform.WorldPosition(), type, id);
}

}  // namespace Def
}  // namespace ruvo
