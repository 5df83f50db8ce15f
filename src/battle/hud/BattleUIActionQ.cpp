#include "battle/hud/BattleUIActionQ.h"

#include <algorithm>
#include <utility>

#include "base/Log.h"
#include "base/Text.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "host/ui/Tweens.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

namespace {

constexpr float NormalScale = 0.6f, ActiveScale = 0.8f;
/// The minimum number of icons for which the queue reserves space.
constexpr int32_t minIconCount = 5;

}  // namespace

void BattleUIActionQ::OnCreated() {
    for (int32_t i = 0; i < minIconCount; ++i) iconPool.Release(CreateIcon());
}

BattleUIActionQ::Icon& BattleUIActionQ::CreateIcon() {
    const Icon* const iconTemplate =
        GetAssetsUtils::GetAsset<Icon>("Prefab/Cell/BattleActionQCharIcon");
    if (!iconTemplate) throw std::runtime_error("The icon template of the action queue is missing");
    Icon& icon = host::Clone(*iconTemplate, &container->GetNode());
    icon.rectTran().SetAnchors({0.5f, 1}, {0.5f, 1});
    return icon;
}

BattleUIActionQ::Icon& BattleUIActionQ::CreateCharAction(int32_t queueIndex) {
    Icon* const pooledIcon = iconPool.Acquire();
    Icon& icon = pooledIcon ? *pooledIcon : CreateIcon();
    icon.GetNode().SetSiblingIndex(container->GetNode().ChildCount() - 1);
    inUseIcon[queueIndex] = &icon;
    return icon;
}

void BattleUIActionQ::ReturnPool(int32_t queueIndex) {
    iconPool.Release(*inUseIcon.extract(queueIndex).mapped());
}

void BattleUIActionQ::Reset() {
    // Stops the merge animations, because they would return their icons to the pool a second time.
    for (host::TweenHandle& merge : mergeTweens) merge.Stop();
    mergeTweens.clear();
    combineAnimCount = 0;
    while (!inUseIcon.empty()) ReturnPool(inUseIcon.begin()->first);
    activingIcon = {-1, -1};
    lastActiveIconIndex = -1;
}

void BattleUIActionQ::CacheData(std::vector<BattleActionClipData> actions,
                                std::vector<std::vector<int32_t>> mergeGroups) {
    addData = std::move(actions);
    combineData = std::move(mergeGroups);
}

void BattleUIActionQ::PlayAddAction() {
    const auto count = static_cast<int32_t>(addData.size());
    const float height = container->Height();
    for (int32_t i = 0; i < count; ++i) {
        const BattleActionClipData& clip = addData[static_cast<std::size_t>(i)];
        Icon& icon = CreateCharAction(i);
        icon.SetIsEnemy(clip.side == Def::TeamSide::Enemy);
        const float fraction =
            static_cast<float>(i) / static_cast<float>(std::max(minIconCount, count) - 1);
        icon.rectTran().SetAnchoredPosition({-5, -height * (fraction * 0.95f + 0.025f)});
        icon.ScaleChange(NormalScale);
        if (clip.isFever) {
            icon.UseFeverIcon();
        } else {
            icon.SetRuvo(GetTeamLeaderPid(clip.side));
        }
    }
    if (handler) handler->OnAddActionEnd();
}

int32_t BattleUIActionQ::GetTeamLeaderPid(Def::TeamSide side) {
    const Battle& battle = MainGameMgr::Instance().GetBattle();
    const auto& team = battle.GetTeam(side);
    using enum Def::MainGameTeamLocator;
    for (const auto slot : {Mid, Left, Right}) {
        const ZeqCharacter* const character = team.GetCharacterByPos(slot);
        if (character && !character->IsDead()) return character->PetID();
    }
    return -1;
}

void BattleUIActionQ::PlayCombineAction() {
    for (const std::vector<int32_t>& queueIndices : combineData) MoveCombineAction(queueIndices);
    OnCombineAnimEnd();
}

void BattleUIActionQ::MoveCombineAction(const std::vector<int32_t>& queueIndices) {
    if (queueIndices.size() < 2) return;
    Icon& firstIcon = *inUseIcon.at(queueIndices[0]);
    const auto pulse = [&firstIcon](float scale) {
        return host::ScaleTo(firstIcon.GetNode(), Vector3(scale), 0.1f).Ease(host::Ease::OutCirc);
    };
    for (std::size_t i = 1; i < queueIndices.size(); ++i) {
        const int32_t queueIndex = queueIndices[i];
        Icon& icon = *inUseIcon.at(queueIndex);
        icon.GetNode().SetSiblingIndex(0);
        ++combineAnimCount;
        mergeTweens.push_back(
            host::Play(host::Pause(icon, 1),
                       host::MoveY(icon.rectTran(), firstIcon.rectTran().AnchoredPosition().y, 0.3f)
                           .Ease(host::Ease::InBack)
                           .Then([this, queueIndex] { ReturnPool(queueIndex); }),
                       pulse(ActiveScale), pulse(NormalScale).Then([this] {
                           --combineAnimCount;
                           OnCombineAnimEnd();
                       })));
    }
}

void BattleUIActionQ::OnCombineAnimEnd() {
    Log::Info(Format("[BattleUIActionQ] combineAnimCount:{0}", combineAnimCount));
    if (combineAnimCount == 0 && handler) handler->OnCombineActionEnd();
}

void BattleUIActionQ::HighlightActions(const BattleActionGroupData& group) {
    ActiveIcon(0, group);
    ActiveIcon(1, group);
}

void BattleUIActionQ::ActiveIcon(int32_t index, const BattleActionGroupData& group) {
    int32_t& active = activingIcon.at(static_cast<std::size_t>(index));
    if (const auto last = inUseIcon.find(active); last != inUseIcon.end()) {
        last->second->ScaleChange(NormalScale);
    }
    if (index >= group.group.size()) return;
    // Both sides may have acted at the same time, so the search starts after the last active icon.
    const auto next =
        std::find_if(inUseIcon.upper_bound(lastActiveIconIndex), inUseIcon.end(),
                     [&, time = group.group[index].time](const auto& entry) {
                         return addData[static_cast<std::size_t>(entry.first)].time == time;
                     });
    if (next == inUseIcon.end()) return;
    active = lastActiveIconIndex = next->first;
    next->second->ScaleChange(ActiveScale);
    next->second->GetNode().SetSiblingIndex(container->GetNode().ChildCount() - 1);
}

}  // namespace ruvo
