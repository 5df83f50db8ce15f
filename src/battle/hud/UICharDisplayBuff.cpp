#include "battle/hud/UICharDisplayBuff.h"

#include <algorithm>

#include "base/Services.h"
#include "definitions/CCSpriteController.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Skills.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

int32_t GetDisplayValue(const BattleDisplayBuff& buff, Def::SkillTypeGroup group) {
    using enum Def::SkillTypeGroup;
    switch (group) {
        case AD:
        case AR:
        case AP:
        case MR:
        case Accuracy:
        case Guard:
            return buff.level;
        case DamageReflect:
        case Shield:
        case NatureProtect:
        case Taunt:
            return buff.duration;
        default:
            return 1;
    }
}

}  // namespace

void UICharDisplayBuff::AddBuff(const BattleDisplayBuff& buff, Def::SkillTypeGroup group) {
    if (!data.contains(buff.skillTypeId)) displayOrder.push_back(buff.skillTypeId);
    data[buff.skillTypeId] = GetDisplayValue(buff, group);
    DisplayBuff(currentDisplayIndex);
    isPlayingAnim = true;
}

void UICharDisplayBuff::RemoveBuff(const BattleDisplayBuff& buff) {
    data.erase(buff.skillTypeId);
    std::erase(displayOrder, buff.skillTypeId);
    if (displayOrder.empty()) return Clear();
    if (currentDisplayIndex >= displayOrder.size()) currentDisplayIndex = 0;
    DisplayBuff(currentDisplayIndex);
}

void UICharDisplayBuff::Clear() {
    data.clear();
    displayOrder.clear();
    Reset();
    GetNode().SetActive(false);
}

void UICharDisplayBuff::Reset() {
    currentDisplayIndex = 0;
    currentTime = 0;
    canvasGroup->SetAlpha(0);
    isPlayingAnim = reverse = false;
}

void UICharDisplayBuff::DisplayBuff(std::size_t index) {
    const int32_t id = displayOrder.at(index);
    const int32_t value = data.at(id);
    imgIcon->SetSprite(GetBuffIcon(id));
    txtValue->SetText(std::to_string(std::abs(value)));
    // Debuffs have their number at the bottom.
    auto& rect = *host::RectTransform::Of(&txtValue->GetNode());
    const float anchorY = value < 0 ? 0 : 1;
    rect.SetAnchors({rect.AnchorMin().x, anchorY}, {rect.AnchorMax().x, anchorY});
    rect.SetPivot({rect.Pivot().x, anchorY});
    rect.SetAnchoredPosition({rect.AnchoredPosition().x, 0});
}

const host::SpritePtr& UICharDisplayBuff::GetBuffIcon(int32_t id) {
    const auto [cached, isNew] = cacheSprite.try_emplace(id);
    if (isNew) {
        const SkillTypeData* const skillType = Service<StaticDataContainer>().GetSkillTypeData(id);
        if (skillType)
            cached->second = Service<CCSpriteController>().getSpriteByName(skillType->icon);
    }
    return cached->second;
}

void UICharDisplayBuff::DisplayNextBuff() {
    currentDisplayIndex = (currentDisplayIndex + 1) % displayOrder.size();
    DisplayBuff(currentDisplayIndex);
}

void UICharDisplayBuff::OnFrame() {
    if (!isPlayingAnim) return;
    canvasGroup->SetAlpha(curve.Evaluate(currentTime));
    const float seconds = Service<host::Clock>().DeltaTime();
    currentTime = std::clamp(currentTime + (reverse ? -seconds : seconds), 0.0f, Duration);
    if (!reverse && currentTime >= Duration) {
        // A single buff stays visible.
        isPlayingAnim = displayOrder.size() > 1;
        canvasGroup->SetAlpha(curve.Evaluate(Duration));
        reverse = true;
    } else if (reverse && currentTime <= 0) {
        reverse = false;
        DisplayNextBuff();
    }
}

}  // namespace ruvo
