#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "definitions/def/Creatures.h"
#include "definitions/def/Items.h"
#include "definitions/def/Skills.h"
#include "definitions/def/Social.h"
#include "definitions/rows/Skills.h"
#include "host/render/Color.h"
#include "host/render/Sprite.h"

/// Functions and constants for shared icons and colours. Icon functions return null if the sprite
/// doesn't exist.
namespace ruvo::Def {

host::SpritePtr GetBattleRuvoIcon(int32_t species);
host::SpritePtr GetNatureIcon(Nature nature);
host::Color GetNatureColor(Nature nature, bool isLight);
/// The text colour for unaffordable prices and for creatures with no life points left.
inline constexpr host::Color warningColor{1, 0.62f, 0.62f, 1};
/// Returns the crown icon for an attribute's shift (inherited bonus), or null if the shift is too
/// low. `maxShift` is the species' maximum shift for the attribute.
host::SpritePtr GetAttributeCrown(int32_t shift, int32_t maxShift);
host::SpritePtr GetEggIcon(int32_t grade);
/// Returns the path of the 3D environment template for creatures of this nature.
std::string GetEnvPath(Nature nature);

host::SpritePtr GetSkillIcon(const RuvoSkillData* skill);
host::SpritePtr GetSkillIcon(int32_t skillId);
/// Returns the icon for a ball on the ball board.
host::SpritePtr GetQuellarIcon(Command ball, bool isGray);

/// Returns the item's icon, or a blank sprite if it has none.
host::SpritePtr GetItemIcon(int32_t itemId);
host::SpritePtr GetCurrencyIcon(CurrencyType currency);

host::SpritePtr GetAllianceSkillIcon(AllianceSkillType type, bool isLocked);
/// Returns the sprite for a part of a coat of arms.
host::SpritePtr GetCoatImage(CoatType type, int32_t index);
/// Returns the coat of arms sprite with the given name.
host::SpritePtr GetCoatImage(std::string_view name);
/// Returns the sticker with the given chat code, or null if `code` is ordinary text.
host::SpritePtr EmojiToSprite(std::string_view code);

}  // namespace ruvo::Def
