#pragma once

#include "battle/presentation/CharacterControl.h"
#include "battle/presentation/MainGameRuvoPositionHandler.h"
#include "core/SingletonBehaviour.h"

namespace ruvo {

/// The factory and registry for the creatures' bodies on the battlefield.
class ZeqCharacter3DManager : public SingletonBehaviour<ZeqCharacter3DManager>,
                              public IBattleBodies {
public:
    void Init(MainGameRuvoPositionHandler& places) { positionHandler = &places; }

    /// Creates the creature's body in its slot, replacing the previous one, if any. Returns null if
    /// the model doesn't exist.
    CharacterControl* CreateCharacter3D(const std::string& src, ZeqCharacter& character);
    /// Returns null if the creature has no body.
    CharacterControl* GetCharacter(const ZeqCharacter& character) const;
    void OnBuffChange(const ZeqCharacter& character, const BattleDisplayBuff& buff);
    /// Removes the bodies that have faded out.
    void CleanUpHideCharacter();

    CharacterBody* GetBody(const ZeqCharacter& character) const override {
        return GetCharacter(character);
    }
    CharacterBody& GetTeamMidPoint(Def::TeamSide side) const override {
        return positionHandler->GetTeamMidPoint(side);
    }
    std::vector<CharacterBody*> GetBodies() const override;

private:
    static CharacterControl* Create(const std::string& src, ZeqCharacter& character);

    host::Ref<MainGameRuvoPositionHandler> positionHandler;
    /// Keyed by `BattleUID`.
    std::map<int32_t, host::Ref<CharacterControl>> mCharacters;
};

}  // namespace ruvo
