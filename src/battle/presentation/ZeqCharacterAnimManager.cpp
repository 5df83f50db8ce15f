#include "battle/presentation/ZeqCharacterAnimManager.h"

#include "battle/presentation/FeverAnim.h"
#include "battle/presentation/MeleeAnim.h"
#include "battle/presentation/RangedAnim.h"
#include "battle/presentation/RushAnim.h"
#include "battle/presentation/ZeqCharacter3DManager.h"
#include "battle/rules/flow/MainGameMgr.h"

namespace ruvo {

using Def::SkillAnimType;

void ZeqCharacterAnimManager::OnCreated() {
    host::Node& node = GetNode();
    character = node.Get<CharacterControl>();
    auto& melee = node.Add<MeleeAnim>();
    auto& ranged = node.Add<RangedAnim>();
    auto& rush = node.Add<RushAnim>();
    auto& rushThrough = node.Add<RushThroughAnim>();
    // `RangedAOE` shares the handler for ranged attacks.
    animHandlers = {&melee, &ranged, &rush, &rushThrough, &ranged, &node.Add<FeverAnim>()};
    for (const auto& handler : animHandlers) handler->SetListener(*this);
}

BaseAttackAnimHandlerAbstract* ZeqCharacterAnimManager::GetHandler(SkillAnimType type) const {
    const auto index = static_cast<std::size_t>(type);
    return index < animHandlers.size() ? animHandlers[index].Get() : nullptr;
}

bool ZeqCharacterAnimManager::CanAnimateAttacks() const {
    // Without a battle, the creature is in a preview, where it can always attack.
    const auto* const battle = MainGameMgr::TryGetInstance();
    const bool isAttackPhase =
        !battle || battle->CurrentGameState() == MainGameMgr::GameState::AttackPlaybackStart;
    return isAttackPhase && !character->IsDead() && GetNode().IsActiveInHierarchy();
}

bool ZeqCharacterAnimManager::PlayAttackAnim(const RuvoAnimStaticData& charAnimData,
                                             const ZeqCharacter& target,
                                             IZeqCharacterAnimHandler& displayHandler) {
    BaseAttackAnimHandlerAbstract* const handler = GetHandler(charAnimData.skillAnimType);
    CharacterControl* const targetBody = ZeqCharacter3DManager::Instance().GetCharacter(target);
    if (!handler || !targetBody || !CanAnimateAttacks()) return false;
    if (!handler->Reset(*character, charAnimData, *targetBody)) return false;
    Play(*handler, displayHandler);
    return true;
}

bool ZeqCharacterAnimManager::PlayFeverAttackAnim(host::Node& target,
                                                  IZeqCharacterAnimHandler& displayHandler) {
    BaseAttackAnimHandlerAbstract* const handler = GetHandler(SkillAnimType::Fever);
    if (!CanAnimateAttacks() || !handler->Reset(*character, target)) return false;
    Play(*handler, displayHandler);
    return true;
}

void ZeqCharacterAnimManager::Play(BaseAttackAnimHandlerAbstract& handler,
                                   IZeqCharacterAnimHandler& displayHandler) {
    ResetAnim();
    currentDisplayHandler = &displayHandler;
    currentAnimHandler = &handler;
    handler.Play();
}

void ZeqCharacterAnimManager::ResetAnim() {
    currentDisplayHandler = nullptr;
    if (currentAnimHandler) currentAnimHandler->Stop();
}

void ZeqCharacterAnimManager::OnAttackAnimEnd() {
    currentAnimHandler = nullptr;
    if (currentDisplayHandler) currentDisplayHandler->OnAnimationEnd(*character);
}

void ZeqCharacterAnimManager::EventAnim_OnHit() {
    if (currentDisplayHandler) currentDisplayHandler->AnimEvent_OnHit(*character);
}

}  // namespace ruvo
