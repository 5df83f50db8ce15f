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
            return buff.round;
        default:
            return 1;
    }
}

}  // namespace

void UICharDisplayBuff::AddBuff(const BattleDisplayBuff& buff, Def::SkillTypeGroup group) {
    if (!data.contains(buff.buffID)) displayOrder.push_back(buff.buffID);
    data[buff.buffID] = GetDisplayValue(buff, group);
    DisplayBuff(currentDisplayIdx);
    isPlayingAnim = true;
}

void UICharDisplayBuff::RemoveBuff(const BattleDisplayBuff& buff) {
    data.erase(buff.buffID);
    std::erase(displayOrder, buff.buffID);
    if (displayOrder.empty()) return Clear();
    if (currentDisplayIdx >= displayOrder.size()) currentDisplayIdx = 0;
    DisplayBuff(currentDisplayIdx);
}

void UICharDisplayBuff::Clear() {
    data.clear();
    displayOrder.clear();
    Reset();
    GetNode().SetActive(false);
}

void UICharDisplayBuff::Reset() {
    currentDisplayIdx = 0;
    currentTime = 0;
    canvasGroup->SetAlpha(0);
    isPlayingAnim = reverse = false;
}

void UICharDisplayBuff::DisplayBuff(std::size_t idx) {
    const int32_t id = displayOrder.at(idx);
    const int32_t value = data.at(id);
    imgIcon->SetSprite(GetBuffIcon(id));
    txtValue->SetText(std::to_string(std::abs(value)));
    // Debuffs have their number at the bottom.
    auto& rect = *host::RectTransform::Of(&txtValue->GetNode());
    const float edge = value < 0 ? 0 : 1;
    rect.SetAnchors({rect.AnchorMin().x, edge}, {rect.AnchorMax().x, edge});
    rect.SetPivot({rect.Pivot().x, edge});
    rect.SetAnchoredPosition({rect.AnchoredPosition().x, 0});
}

const host::SpritePtr& UICharDisplayBuff::GetBuffIcon(int32_t id) {
    const auto [cached, isNew] = cacheSprite.try_emplace(id);
    if (isNew) {
        const SkillTypeData* const row = Service<StaticDataContainer>().GetSkillTypeData(id);
        if (row) cached->second = Service<CCSpriteController>().getSpriteByName(row->icon);
    }
    return cached->second;
}

void UICharDisplayBuff::DisplayNextBuff() {
    currentDisplayIdx = (currentDisplayIdx + 1) % displayOrder.size();
    DisplayBuff(currentDisplayIdx);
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
