#include "battle/presentation/ZeqCharacter3DManager.h"

#include "battle/presentation/ParticleMgr.h"
#include "creatures/body/CreatureModels.h"

namespace ruvo {

namespace {

void Remove(CharacterControl& body) {
    ParticleMgr::Instance().StopAllInChildren(body.GetNode());
    body.GetNode().Destroy();
}

}  // namespace

CharacterControl* ZeqCharacter3DManager::Create(const std::string& modelName,
                                                ZeqCharacter& character) {
    AnimatControl* const model = Def::GetRuvo3DModelInstance(modelName);
    if (!model) return nullptr;
    host::Node& node = model->GetNode();
    auto& body = node.Add<CharacterControl>();
    body.Init(character);
    return &body;
}

CharacterControl* ZeqCharacter3DManager::CreateCharacter3D(const std::string& modelName,
                                                           ZeqCharacter& character) {
    if (CharacterControl* const previousBody = GetCharacter(character)) Remove(*previousBody);
    CharacterControl* const body = Create(modelName, character);
    mCharacters[character.BattleUID()] = body;
    if (!body) return nullptr;
    positionHandler->PutCharacterToLocator(*body, character.TeamSide(), character.CurrentLocator());
    return body;
}

CharacterControl* ZeqCharacter3DManager::GetCharacter(const ZeqCharacter& character) const {
    const auto found = mCharacters.find(character.BattleUID());
    return found == mCharacters.end() ? nullptr : found->second.Get();
}

std::vector<CharacterBody*> ZeqCharacter3DManager::GetBodies() const {
    std::vector<CharacterBody*> bodies;
    for (const auto& [uid, body] : mCharacters) {
        if (body && !body->HasFadedOut()) bodies.push_back(body.Get());
    }
    return bodies;
}

void ZeqCharacter3DManager::UpdateBuffEffect(const ZeqCharacter& character,
                                             const BattleDisplayBuff& buff) {
    CharacterControl* const body = GetCharacter(character);
    if (!body) return;
    if (buff.level != 0 && buff.duration != 0) {
        body->DisplayBuffParticle(buff);
    } else {
        body->StopBuffParticle(buff);
    }
}

void ZeqCharacter3DManager::CleanUpHideCharacter() {
    std::erase_if(mCharacters, [](const auto& entry) {
        const host::Ref<CharacterControl>& body = entry.second;
        if (body && !body->HasFadedOut()) return false;
        if (body) Remove(*body);
        return true;
    });
}

}  // namespace ruvo
