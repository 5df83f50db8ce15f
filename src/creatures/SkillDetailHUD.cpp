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
/// The vertical distance from the target to the pointer, the icons' overhang below the bubble, and
/// the margin at the edges of the screen.
constexpr float pointerOffset = 20, iconsOverhang = 20, screenMargin = 5;

/// Returns the description of an alliance skill. Members of an alliance also see their current
/// bonus.
std::string GetAllianceSkillText(int32_t id) {
    const std::string text =
        LanguageMgr::getText("alliance/skill/description" + std::to_string(id));
    const AllianceManager& alliance = Me().Alliance();
    if (alliance.AllianceRole() == AllianceRole::kAUnknown ||
        alliance.AllianceRole() == AllianceRole::kAInReivew) {
        return text;
    }
    const auto info = alliance.GetFullInfo();
    const AllianceSkill* const allianceSkill = info ? info->skills.Find(id) : nullptr;
    const float multiplier = Service<StaticDataContainer>().GetAllianceSkillMultiFromExp(
        allianceSkill ? allianceSkill->exp : 0, static_cast<Def::AllianceSkillType>(id));
    return text + Format(" {0:0.#}%", 100 * multiplier);
}

}  // namespace

void SkillDetailHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnBg->Clicked, [this] { Dismiss(); });
}

void SkillDetailHUD::InitData(Vector2 newScreenPos, std::string_view text) {
    screenPos = newScreenPos;
    SetContent(text);
}

void SkillDetailHUD::InitData(Vector2 newScreenPos, SkillDetailType type, int32_t id) {
    screenPos = newScreenPos;
    SetContent(type, id);
}

void SkillDetailHUD::SetContent(SkillDetailType type, int32_t skillId) {
    if (type != SkillDetailType::RuvoSkill) return SetContent(GetAllianceSkillText(skillId));
    const RuvoSkillData* const skill = Service<StaticDataContainer>().SkillData().Find(skillId);
    SetContent(skill ? skill->GetSkillLang() : "?");
    skillIcons->SetData(skill);
}

void SkillDetailHUD::SetContent(std::string_view text) {
    txtContent->SetText(text);
    skillIcons->SetData(nullptr);
    SetContentPos();
    RefreshContentSize();
    PlayAnimation();
}

void SkillDetailHUD::SetContentPos() {
    const Vector2 pointerPosition = BG->ScreenToLocal(screenPos) - Vector2(0, pointerOffset);
    pointer->SetAnchoredPosition(pointerPosition);
    float x = pointerPosition.x + BG_PointDistanceX;
    const float left = x - content->Pivot().x * content->Width();
    const float right = left + content->Width();
    const float halfWidth = Trans2D().Width() / 2;
    if (left < -halfWidth) x += -halfWidth - left + screenMargin;
    if (right > halfWidth) x -= right - halfWidth + screenMargin;
    content->SetAnchoredPosition({x, pointerPosition.y + BG_PointerDistanceY});
}

void SkillDetailHUD::RefreshContentSize() {
    content->SetSize({content->Width(), txtContent->PreferredHeight() + BG_Border});
    // Moves the bubble up if the bubble or its icons would extend below the screen.
    const float minY = content->Height() + iconsOverhang + screenMargin - Trans2D().Height() / 2;
    const Vector2 offset(0, std::max(minY - content->AnchoredPosition().y, 0.0f));
    for (host::RectTransform* const part : {&*content, &*pointer}) {
        part->SetAnchoredPosition(part->AnchoredPosition() + offset);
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
SkillDetailHUD* PushTooltip(const host::Camera* uiCamera, Vector3 worldPos,
                            const Content&... content) {
    auto* const hud = OpenPopup<SkillDetailHUD>();
    if (hud)
        hud->InitData(Vector2(uiCamera ? uiCamera->WorldToScreen(worldPos) : worldPos), content...);
    return hud;
}

}  // namespace

SkillDetailHUD* PushSkillDetailHud(const host::Camera* uiCamera, Vector3 worldPos,
                                   std::string_view text) {
    return PushTooltip(uiCamera, worldPos, text);
}

SkillDetailHUD* PushSkillDetailHud(const host::Camera* uiCamera, Vector3 worldPos,
                                   SkillDetailHUD::SkillDetailType type, int32_t id) {
    return PushTooltip(uiCamera, worldPos, type, id);
}

SkillDetailHUD* PushSkillDetailHud(const host::Node& target, std::string_view text) {
    return PushTooltip(host::RectTransform::Of(&target)->GetCamera(),
                       target.transform.WorldPosition(), text);
}

SkillDetailHUD* PushSkillDetailHud(const host::Node& target, SkillDetailHUD::SkillDetailType type,
                                   int32_t id) {
    return PushTooltip(host::RectTransform::Of(&target)->GetCamera(),
                       target.transform.WorldPosition(), type, id);
}

}  // namespace Def
}  // namespace ruvo
