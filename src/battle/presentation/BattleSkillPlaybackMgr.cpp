#include "battle/presentation/BattleSkillPlaybackMgr.h"

#include "base/Log.h"
#include "base/Text.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

constexpr std::array displayNames = {"Buff",  "Debuff",    "SingleAttack", "AOE",
                                     "Fever", "ActionEnd", "Normal_Total", "RoundEnd"};

}  // namespace

BattleSkillPlaybackMgr::BattleSkillPlaybackMgr() {
    const auto add = [this]<class Handler>(std::type_identity<Handler>, DisplayType type) {
        handler[static_cast<std::size_t>(type)] = std::make_unique<Handler>(*this, type);
    };
    add(std::type_identity<SkillDisplayBuffHandler>(), DisplayType::Buff);
    add(std::type_identity<SkillDisplayBuffHandler>(), DisplayType::Debuff);
    add(std::type_identity<SkillDisplaySingleHandler>(), DisplayType::SingleAttack);
    add(std::type_identity<SkillDisplayAOEHandler>(), DisplayType::AOE);
    add(std::type_identity<SkillDisplayFeverHandler>(), DisplayType::Fever);
    add(std::type_identity<SkillDisplayActionEndHandler>(), DisplayType::ActionEnd);
    add(std::type_identity<SkillDisplayRoundEndHandler>(), DisplayType::RoundEnd);
}

void BattleSkillPlaybackMgr::Init(Battle& value, MainGameRuvoPositionHandler& places) {
    battle = &value;
    positions = &places;
}

void BattleSkillPlaybackMgr::PlaySkillAnimation(BattleDisplayDetailData detail, Callback onEnd) {
    if (onDisplayEnd) throw std::logic_error("A step of the battle is being shown already.");
    if (detail.type == DisplayType::Normal_Total) return onEnd();
    onDisplayEnd = std::move(onEnd);
    currentDisplay = detail.type;
    seconds = 0;
    SetLogDetail(Format("<color=#00ffffff>[BattleSkillPlaybackMgr] PlaySkillAnimation:{0}</color>",
                        displayNames[static_cast<std::size_t>(detail.type)]));
    HandlerOf(currentDisplay).Play(std::move(detail));
}

void BattleSkillPlaybackMgr::OnDisplayHandleFinish() {
    if (onDisplayEnd) std::exchange(onDisplayEnd, nullptr)();
}

void BattleSkillPlaybackMgr::OnFrame() {
    constexpr float longest = 30;
    if (!onDisplayEnd || (seconds += Service<host::Clock>().DeltaTime()) < longest) return;
    ++stuckSteps;
    Log::Warning(Format("The step {0} of a battle did not end by itself.",
                        displayNames[static_cast<std::size_t>(currentDisplay)]));
    HandlerOf(currentDisplay).End();
}

void BattleSkillPlaybackMgr::Stop() {
    if (std::exchange(onDisplayEnd, nullptr)) HandlerOf(currentDisplay).End();
}

}  // namespace ruvo
