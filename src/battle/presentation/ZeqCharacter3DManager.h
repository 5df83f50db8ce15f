#pragma once

#include "battle/presentation/CharacterControl.h"
#include "battle/presentation/MainGameRuvoPositionHandler.h"
#include "core/SingletonBehaviour.h"

namespace ruvo {

/// Gives the creatures of a battle their bodies and finds them.
class ZeqCharacter3DManager : public SingletonBehaviour<ZeqCharacter3DManager>,
                              public IBattleBodies {
public:
    void Init(MainGameRuvoPositionHandler& places) { positionHandler = &places; }

    /// A body on the creature's place, instead of one that it had. None when its model is missing.
    CharacterControl* CreateCharacter3D(const std::string& src, ZeqCharacter& character);
    /// None for a creature without a body.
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
    /// By `BattleUID`.
    std::map<int32_t, host::Ref<CharacterControl>> mCharacters;
};

}  // namespace ruvo
