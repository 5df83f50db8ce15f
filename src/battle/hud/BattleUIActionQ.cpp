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
    for (int32_t i = 0; i < minIconCount; ++i) iconPool.Put(CreateIcon());
}

BattleUIActionQ::Icon& BattleUIActionQ::CreateIcon() {
    const Icon* const original =
        GetAssetsUtils::GetAsset<Icon>("Prefab/Cell/BattleActionQCharIcon");
    if (!original) throw std::runtime_error("The icon template of the action queue is missing");
    Icon& icon = host::Clone(*original, &container->GetNode());
    icon.rectTran().SetAnchors({0.5f, 1}, {0.5f, 1});
    return icon;
}

BattleUIActionQ::Icon& BattleUIActionQ::CreateCharAction(int32_t key) {
    Icon* const spare = iconPool.Take();
    Icon& icon = spare ? *spare : CreateIcon();
    icon.GetNode().SetSiblingIndex(container->GetNode().ChildCount() - 1);
    inUseIcon[key] = &icon;
    return icon;
}

void BattleUIActionQ::ReturnPool(int32_t key) {
    iconPool.Put(*inUseIcon.extract(key).mapped());
}

void BattleUIActionQ::Reset() {
    // Stops moving icons, which would otherwise return to the pool twice.
    for (host::TweenHandle& merge : mergeTweens) merge.Stop();
    mergeTweens.clear();
    combineAnimCount = 0;
    while (!inUseIcon.empty()) ReturnPool(inUseIcon.begin()->first);
    activingIcon = {-1, -1};
    lastActiveIconIndex = -1;
}

void BattleUIActionQ::CacheData(std::vector<BattleActionClipData> add,
                                std::vector<std::vector<int32_t>> combine) {
    addData = std::move(add);
    combineData = std::move(combine);
}

void BattleUIActionQ::PlayAddAction() {
    const auto count = static_cast<int32_t>(addData.size());
    const float height = container->Height();
    for (int32_t i = 0; i < count; ++i) {
        const BattleActionClipData& clip = addData[static_cast<std::size_t>(i)];
        Icon& icon = CreateCharAction(i);
        icon.SetBorder(clip.side == Def::TeamSide::Enemy);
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
        const ZeqCharacter* const one = team.GetCharacterByPos(slot);
        if (one && !one->IsDead()) return one->PetID();
    }
    return -1;
}

void BattleUIActionQ::PlayCombineAction() {
    for (const std::vector<int32_t>& places : combineData) MoveCombineAction(places);
    OnCombineAnimEnd();
}

void BattleUIActionQ::MoveCombineAction(const std::vector<int32_t>& places) {
    if (places.size() < 2) return;
    Icon& first = *inUseIcon.at(places[0]);
    const auto pulse = [&first](float scale) {
        return host::ScaleTo(first.GetNode(), Vector3(scale), 0.1f).Ease(host::Ease::OutCirc);
    };
    for (std::size_t i = 1; i < places.size(); ++i) {
        const int32_t key = places[i];
        Icon& icon = *inUseIcon.at(key);
        icon.GetNode().SetSiblingIndex(0);
        ++combineAnimCount;
        mergeTweens.push_back(
            host::Play(host::Pause(icon, 1),
                       host::MoveY(icon.rectTran(), first.rectTran().AnchoredPosition().y, 0.3f)
                           .Ease(host::Ease::InBack)
                           .Then([this, key] { ReturnPool(key); }),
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

void BattleUIActionQ::ActiveIcon(int32_t idx, const BattleActionGroupData& group) {
    int32_t& active = activingIcon.at(static_cast<std::size_t>(idx));
    if (const auto last = inUseIcon.find(active); last != inUseIcon.end()) {
        last->second->ScaleChange(NormalScale);
    }
    if (idx >= group.group.size()) return;
    // Both sides may have acted at the same time, so the search starts after the last active icon.
    const auto next =
        std::find_if(inUseIcon.upper_bound(lastActiveIconIndex), inUseIcon.end(),
                     [&, time = group.group[idx].time](const auto& entry) {
                         return addData[static_cast<std::size_t>(entry.first)].time == time;
                     });
    if (next == inUseIcon.end()) return;
    active = lastActiveIconIndex = next->first;
    next->second->ScaleChange(ActiveScale);
    next->second->GetNode().SetSiblingIndex(container->GetNode().ChildCount() - 1);
}

}  // namespace ruvo
