#pragma once

#include <array>

#include "battle/rules/ZeqCharacter.h"
#include "creatures/GameCharacterGridViewItemCell.h"

namespace ruvo {

/// A creature's icon in the pause popup.
class BattleSettingIcon final : public host::Component {
public:
    void OnCreated() override;

    /// Shows the creature's icon, or a placeholder if `character` is null.
    void SetData(const ZeqCharacter* character);

private:
    host::Part<host::RectTransform> iconLocator{this, "IconLocator"};
    host::Ref<GameCharacterGridViewItemCell> ruvoIcon;
};

/// The icons of the player's creatures, with the selected one highlighted.
class BattleSettingIconGroup final : public host::Component {
public:
    /// Sets the creatures to show, from left to right. Null entries are empty slots.
    void Init(const std::array<ZeqCharacter*, 3>& list);
    void ChangeSelecting(std::size_t index);

private:
    host::Ref<host::Node> selecting;
    std::array<host::Part<BattleSettingIcon>, 3> icons{{{this, "L"}, {this, "M"}, {this, "R"}}};

public:
    static constexpr auto fields = Fields(Field("selecting", &BattleSettingIconGroup::selecting));
};

}  // namespace ruvo
