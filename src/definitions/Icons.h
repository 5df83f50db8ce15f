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

/// Shared icons and colours. The functions return null if the sprite doesn't exist.
namespace ruvo::Def {

host::SpritePtr GetBattleRuvoIcon(int32_t species);
host::SpritePtr GetNatureIcon(Nature nature);
host::Color GetNatureColor(Nature nature, bool isLight);
/// The text colour for insufficient resources on dark backgrounds.
inline constexpr host::Color shortageColor{1, 0.62f, 0.62f, 1};
/// Returns the crown for a shift, or null if the shift is too low. `maxShift` is the maximum for
/// the species.
host::SpritePtr GetAttributeCrown(int32_t shift, int32_t maxShift);
host::SpritePtr GetEggIcon(int32_t grade);
/// Returns the path of the 3D environment for creatures of this nature.
std::string GetEnvPath(Nature nature);

host::SpritePtr GetSkillIcon(const RuvoSkillData* skill);
host::SpritePtr GetSkillIcon(int32_t skillId);
/// Returns the icon of a ball on the ball board.
host::SpritePtr GetQuellarIcon(Command ball, bool isGray);

/// Returns a blank sprite for items without an icon.
host::SpritePtr GetItemIcon(int32_t itemId);
host::SpritePtr GetCurrencyIcon(CurrencyType currency);

host::SpritePtr GetAllianceSkillIcon(AllianceSkillType type, bool isLocked);
/// Return the sprite for a part of a coat of arms, either by its type and index or by its name.
host::SpritePtr GetCoatImage(CoatType type, int32_t index);
host::SpritePtr GetCoatImage(std::string_view name);
/// Returns the sticker for a chat message, or null if the message is ordinary text.
host::SpritePtr EmojiToSprite(std::string_view code);

}  // namespace ruvo::Def
