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

/// The pictures by which all screens show the same things. None when there is no such picture.
namespace ruvo::Def {

host::SpritePtr GetBattleRuvoIcon(int32_t species);
host::SpritePtr GetNatureIcon(Nature nature);
host::Color GetNatureColor(Nature nature, bool isLight);
/// Numbers and words that tell what the player lacks, on a dark ground.
inline constexpr host::Color lackingColor{1, 0.62f, 0.62f, 1};
/// The crown for a good shift, measured by the largest one of the species.
host::SpritePtr GetAttributeCrown(int32_t shift, int32_t largestShift);
host::SpritePtr GetEggIcon(int32_t grade);
/// Where creatures of this nature are shown.
std::string GetEnvPath(Nature nature);

host::SpritePtr GetSkillIcon(const RuvoSkillData* skill);
host::SpritePtr GetSkillIcon(int32_t skillId);
/// A ball of the ball board.
host::SpritePtr GetQuellarIcon(Command ball, bool isGray);

/// A blank picture for items that have none.
host::SpritePtr GetItemIcon(int32_t itemId);
host::SpritePtr GetCurrencyIcon(CurrencyType currency);

host::SpritePtr GetAllianceSkillIcon(AllianceSkillType type, bool isLocked);
/// A part of a coat of arms, by its place in the list of such parts or by name.
host::SpritePtr GetCoatImage(CoatType type, int32_t index);
host::SpritePtr GetCoatImage(std::string_view name);
/// The sticker that a chat message stands for; none for ordinary words.
host::SpritePtr EmojiToSprite(std::string_view code);

}  // namespace ruvo::Def
