#pragma once

#include "battle/presentation/CharacterControl.h"
#include "battle/presentation/MainGameRuvoPositionHandler.h"
#include "core/SingletonBehaviour.h"

namespace ruvo {

/// Creates and manages the creatures' bodies on the battlefield.
class ZeqCharacter3DManager : public SingletonBehaviour<ZeqCharacter3DManager>,
                              public IBodyRegistry {
public:
    void Init(MainGameRuvoPositionHandler& formation) { positionHandler = &formation; }

    /// Creates the creature's body in its slot, replacing any existing body. Returns null if the
    /// model doesn't exist.
    CharacterControl* CreateCharacter3D(const std::string& modelName, ZeqCharacter& character);
    /// Returns the creature's body, or null if it has none.
    CharacterControl* GetCharacter(const ZeqCharacter& character) const;
    void UpdateBuffEffect(const ZeqCharacter& character, const BattleDisplayBuff& buff);
    /// Destroys the bodies that have faded out.
    void CleanUpHideCharacter();

    CharacterBody* GetBody(const ZeqCharacter& character) const override {
        return GetCharacter(character);
    }
    CharacterBody& GetTeamMidPoint(Def::TeamSide side) const override {
        return positionHandler->GetTeamMidPoint(side);
    }
    std::vector<CharacterBody*> GetBodies() const override;

private:
    static CharacterControl* Create(const std::string& modelName, ZeqCharacter& character);

    host::Ref<MainGameRuvoPositionHandler> positionHandler;
    /// The creatures' bodies, keyed by `BattleUID`.
    std::map<int32_t, host::Ref<CharacterControl>> mCharacters;
};

}  // namespace ruvo
