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

void BattleSkillPlaybackMgr::Init(Battle& value, MainGameRuvoPositionHandler& formation) {
    battle = &value;
    positionHandler = &formation;
}

void BattleSkillPlaybackMgr::PlaySkillAnimation(BattleDisplayDetailData detail, Callback onEnd) {
    if (onStepEnd) throw std::logic_error("Another step of the battle is still playing");
    if (detail.type == DisplayType::Normal_Total) return onEnd();
    onStepEnd = std::move(onEnd);
    currentDisplay = detail.type;
    seconds = 0;
    SetLogDetail(Format("<color=#00ffffff>[BattleSkillPlaybackMgr] PlaySkillAnimation:{0}</color>",
                        displayNames[static_cast<std::size_t>(detail.type)]));
    GetHandler(currentDisplay).Play(std::move(detail));
}

void BattleSkillPlaybackMgr::OnDisplayHandleFinish() {
    if (onStepEnd) std::exchange(onStepEnd, nullptr)();
}

void BattleSkillPlaybackMgr::OnFrame() {
    constexpr float timeoutSeconds = 30;
    if (!onStepEnd || (seconds += Service<host::Clock>().DeltaTime()) < timeoutSeconds) return;
    ++timedOutStepCount;
    Log::Warning(Format("The battle step {0} has timed out",
                        displayNames[static_cast<std::size_t>(currentDisplay)]));
    GetHandler(currentDisplay).SkipToEnd();
}

void BattleSkillPlaybackMgr::Stop() {
    if (std::exchange(onStepEnd, nullptr)) GetHandler(currentDisplay).SkipToEnd();
}

}  // namespace ruvo
