#pragma once

#include <array>

#include "battle/rules/ZeqCharacter.h"
#include "creatures/GameCharacterGridViewItemCell.h"

namespace ruvo {

/// A creature of the battle as the other screens show it.
class BattleSettingIcon final : public host::Component {
public:
    void OnCreated() override;

    /// None looks unknown.
    void SetData(const ZeqCharacter* character);

private:
    host::Part<host::RectTransform> iconLocator{this, "IconLocator"};
    host::Ref<GameCharacterGridViewItemCell> ruvoIcon;
};

/// The player's creatures, with a mark on the chosen one.
class BattleSettingIconGroup final : public host::Component {
public:
    /// From left to right, none for a free place.
    void Init(const std::array<ZeqCharacter*, 3>& list);
    void ChangeSelecting(std::size_t idx);

private:
    host::Ref<host::Node> selecting;
    std::array<host::Part<BattleSettingIcon>, 3> icons{{{this, "L"}, {this, "M"}, {this, "R"}}};

public:
    static constexpr auto fields = Fields(Field("selecting", &BattleSettingIconGroup::selecting));
};

}  // namespace ruvo
