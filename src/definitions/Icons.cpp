#include "definitions/Icons.h"

#include <algorithm>
#include <array>
#include <charconv>

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Formulas.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/UIExtraData.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Items.h"

namespace ruvo::Def {

namespace {

host::SpritePtr Find(std::string_view name) {
    return Service<CCSpriteController>().getSpriteByName(name);
}

host::SpritePtr FindSticker(int32_t number) {
    return Find(Format("sticker-{0:000}", number));
}

host::SpritePtr CreateBlankIcon() {
    host::Bitmap white(1, 1);
    white.data = {0xFFFFFFFF};
    return std::make_shared<host::Sprite>("", std::make_shared<host::Texture>(std::move(white)));
}

}  // namespace

host::SpritePtr GetBattleRuvoIcon(int32_t species) {
    const auto& data = Service<StaticDataContainer>();
    return Find("battle_charicon_" + data.GetRuvoData()[std::max(species, 1)].modelName);
}

host::SpritePtr GetNatureIcon(Nature nature) {
    switch (nature) {
        case Nature::Fire:
            return Find("Common_Element_Fire");
        case Nature::Wood:
            return Find("Common_Element_Wood");
        case Nature::Ground:
            return Find("Common_Element_Soil");
        case Nature::Water:
            return Find("Common_Element_Water");
        default:
            return Find("Common_Element_qsm");
    }
}

host::Color GetNatureColor(Nature nature, bool isLight) {
    const auto chooseColor = [&](UiColorCode dark, UiColorCode light) {
        return Service<UIExtraData>().GetUiColorCode(isLight ? light : dark);
    };
    using enum UiColorCode;
    switch (nature) {
        case Nature::Fire:
            return chooseColor(com_nature_fire, com_nature_fire_l);
        case Nature::Wood:
            return chooseColor(com_nature_wood, com_nature_wood_l);
        case Nature::Ground:
            return chooseColor(com_nature_ground, com_nature_ground_l);
        case Nature::Water:
            return chooseColor(com_nature_water, com_nature_water_l);
        default:
            return chooseColor(com_nature_unknown, com_nature_unknown_1);
    }
}

host::SpritePtr GetAttributeCrown(int32_t shift, int32_t maxShift) {
    switch (GetAttributeCrownLv(shift, maxShift)) {
        case RuvoCrownLv::None:
            return nullptr;
        case RuvoCrownLv::Bronze:
            return Find("UI_Status_Icon_Bronze");
        case RuvoCrownLv::Silver:
            return Find("UI_Status_Icon_Silver");
        case RuvoCrownLv::Gold:
            return Find("UI_Status_Icon_Gold");
    }
    return nullptr;
}

host::SpritePtr GetEggIcon(int32_t grade) {
    return Find(Format("UI_Hatch_Eggs_Lv{0}", grade));
}

std::string GetEnvPath(Nature nature) {
    const std::string folder = "Prefab/CharacterStatus/";
    switch (nature) {
        case Nature::Fire:
            return folder + "stage-fire";
        case Nature::Wood:
            return folder + "stage-grass";
        case Nature::Ground:
            return folder + "stage-land";
        case Nature::Water:
            return folder + "stage-water";
        default:
            return folder;
    }
}

host::SpritePtr GetSkillIcon(const RuvoSkillData* skill) {
    if (!skill) return Find("skicon_unknow");
    return Find(Format("skicon_{0}_{1}", skill->skillType, skill->isTypeAP ? 1 : 0));
}

host::SpritePtr GetSkillIcon(int32_t skillId) {
    return GetSkillIcon(Service<StaticDataContainer>().SkillData().Find(skillId));
}

host::SpritePtr GetQuellarIcon(Command ball, bool isGray) {
    const auto find = [&](std::string_view name) {
        return Find(std::string(name) + (isGray ? "_g" : ""));
    };
    switch (ball) {
        case Command::Fever:
            return find("Element_Fever");
        case Command::Fire:
            return find("Element_Fire");
        case Command::Wood:
            return find("Element_Wood");
        case Command::Ground:
            return find("Element_Soil");
        case Command::Water:
            return find("Element_Water");
        case Command::AD:
            return find("Element_ad");
        case Command::AP:
            return find("Element_ap");
    }
    return nullptr;
}

host::SpritePtr GetItemIcon(int32_t itemId) {
    const ItemData& item = Service<StaticDataContainer>().GetItemData()[itemId];
    switch (item.category) {
        case ItemCategory::Coins:
            return Find("UI_Icon_Coins_Big");
        case ItemCategory::Gems:
            return Find("UI_Icon_Diamond_Big");
        case ItemCategory::RuvoSnapshot:
        case ItemCategory::Ruvo:
            return GetBattleRuvoIcon(item.refId);
        case ItemCategory::Egg:
            return GetEggIcon(item.refId);
        case ItemCategory::ItemExpx2:
            return Find("UI_Shop_Icon_Exp");
        case ItemCategory::RuvoCapacity:
            return Find("UI_Shop_Icon_Ruvo");
        case ItemCategory::RuvoSnapshotCapacity:
            return Find("UI_Shop_Icon_Couple_Camp");
        case ItemCategory::Shield:
            return Find(Format("UI_Shield_Icon{0:00}", item.refId));
        case ItemCategory::ItemCoinsx2:
            return Find("UI_Shop_Icon_Coins");
        case ItemCategory::RecoverPvP:
            return Find("UI_Shop_Icon_PVP");
        case ItemCategory::Trophy:
            return Find("UI_PVP_Icon_Cups");
        case ItemCategory::LpPotion:
            return Find(Format("UI_Shop_Icon_Lp{0:00}", item.refId));
        case ItemCategory::DoubleExpMoney:
            return Find("items_expcoins");
        case ItemCategory::DoubleFever:
            return Find("items_speedup");
        case ItemCategory::FriendlyCommand:
            return Find("items_element_up");
        case ItemCategory::DNAStone:
            return Find("items_dna_ring");
        case ItemCategory::SkillStone:
            return Find("items_skills");
        case ItemCategory::AttrStone:
            return Find("items_1st");
        case ItemCategory::None:
        case ItemCategory::SpeedUpItem:
        case ItemCategory::AuctionCapacity:
            break;
    }
    return CreateBlankIcon();
}

host::SpritePtr GetCurrencyIcon(CurrencyType currency) {
    switch (currency) {
        case CurrencyType::Coins:
            return Find("UI_Icon_Coins_Big");
        case CurrencyType::Gem:
            return Find("UI_Icon_Diamond_Big");
    }
    return nullptr;
}

host::SpritePtr GetAllianceSkillIcon(AllianceSkillType type, bool isLocked) {
    constexpr std::array<std::string_view, 8> names = {"",    "Exp", "Coin",      "Hp",
                                                       "Atk", "Def", "Magic_Atk", "Magic_Def"};
    const auto index = static_cast<std::size_t>(type);
    if (index < 1 || index >= names.size()) return nullptr;
    return Find(Format("UI_AllienceSkill_Icon_{0}{1}", names[index], isLocked ? "Lock" : ""));
}

host::SpritePtr GetCoatImage(CoatType type, int32_t index) {
    const auto& names = Service<UIExtraData>().GetCoatData(type);
    const auto i = static_cast<std::size_t>(index);
    return i < names.size() ? Find(names[i]) : nullptr;
}

host::SpritePtr GetCoatImage(std::string_view name) {
    return Find(name);
}

host::SpritePtr EmojiToSprite(std::string_view code) {
    // The first 20 codes are looked up by index. All others contain the sticker's number.
    constexpr std::span<const std::string_view> indexedCodes = std::span(EmojiCode).first(20);
    const auto found = std::ranges::find(indexedCodes, code);
    if (found != indexedCodes.end())
        return FindSticker(static_cast<int32_t>(found - indexedCodes.begin()) + 1);

    if (!code.starts_with('[') || !code.ends_with(']')) return nullptr;
    constexpr std::string_view ignoredCharacters = "[] \t";
    const std::size_t start = code.find_first_not_of(ignoredCharacters);
    if (start == code.npos) return nullptr;
    code = code.substr(start, code.find_last_not_of(ignoredCharacters) + 1 - start);
    if (code.starts_with('+')) code.remove_prefix(1);
    int32_t number = 0;
    const auto [end, error] = std::from_chars(code.data(), code.data() + code.size(), number);
    return error == std::errc() && end == code.data() + code.size() ? FindSticker(number) : nullptr;
}

}  // namespace ruvo::Def
