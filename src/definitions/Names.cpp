#include "definitions/Names.h"

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/LanguageMgr.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Items.h"

namespace ruvo::Def {

namespace {

std::string Text(std::string_view key) {
    return LanguageMgr::getText(key);
}

std::string Text(std::string_view key, int32_t number) {
    return Text(Format(key, number));
}

}  // namespace

std::string GetRuvoName(int32_t species) {
    return Text("common/ruvo/{0}", species);
}

std::string GetEggName(int32_t grade) {
    return Text("hatch/eggName{0}", grade);
}

std::string GetAttributeLabel(RuvoAttributeType attribute) {
    switch (attribute) {
        case RuvoAttributeType::HP:
            return Text("common/hp");
        case RuvoAttributeType::AD:
            return Text("common/atk");
        case RuvoAttributeType::AP:
            return Text("common/ap");
        case RuvoAttributeType::PR:
            return Text("common/ar");
        case RuvoAttributeType::MR:
            return Text("common/mr");
    }
    return "";
}

std::string GetTeamPowerText(int32_t power) {
    return Format("{0}: {1}", Text("common/battleValue"), power);
}

std::string GetItemName(int32_t itemId) {
    const ItemData& item = Service<StaticDataContainer>().GetItemData()[itemId];
    switch (item.category) {
        case ItemCategory::RuvoSnapshot:
        case ItemCategory::Ruvo:
            return GetRuvoName(item.refId);
        case ItemCategory::Egg:
            return GetEggName(item.refId);
        case ItemCategory::SpeedUpItem:
            return Text("common/SpeedUpItem/{0}", item.refId);
        case ItemCategory::ItemExpx2:
            return Text("common/ItemExpx2/{0}", item.refId);
        case ItemCategory::RuvoCapacity:
            return Text("common/RuvoCapacity/{0}", item.refId);
        case ItemCategory::RuvoSnapshotCapacity:
            return Text("common/RuvoSnapshotCapacity/{0}", item.refId);
        case ItemCategory::AuctionCapacity:
            return Text("common/AuctionCapacity/{0}", item.refId);
        case ItemCategory::Shield:
            return Text("common/Shield/{0}", item.refId);
        case ItemCategory::ItemCoinsx2:
            return Text("common/ItemCoinsx2/{0}", item.refId);
        case ItemCategory::RecoverPvP:
            return Text("common/RecoverPvP/{0}", item.refId);
        case ItemCategory::Coins:
        case ItemCategory::Gems:
        case ItemCategory::Trophy:
        case ItemCategory::LpPotion:
        case ItemCategory::DoubleExpMoney:
        case ItemCategory::DoubleFever:
        case ItemCategory::FriendlyCommand:
        case ItemCategory::DNAStone:
        case ItemCategory::SkillStone:
        case ItemCategory::AttrStone:
            return Text("common/item/{0}", itemId);
        case ItemCategory::None:
            break;
    }
    return "";
}

std::string GetItemDescription(int32_t itemId) {
    return Format(Text("common/item_desc/{0}", itemId),
                  Service<StaticDataContainer>().GetItemData()[itemId].amount);
}

std::string GetShopItemName(int32_t shopId) {
    return Text("common/shopitem/{0}", shopId);
}

std::string GetCurrencyName(CurrencyType currency) {
    switch (currency) {
        case CurrencyType::Coins:
            return Text("common/item/{0}", CoinItemId);
        case CurrencyType::Gem:
            return Text("common/item/{0}", GemItemId);
    }
    return "";
}

std::string GetAllianceSkillName(AllianceSkillType skill) {
    switch (skill) {
        case AllianceSkillType::Exp:
            return Text("alliance/skill/nameExp");
        case AllianceSkillType::Coins:
            return Text("alliance/skill/nameCoin");
        case AllianceSkillType::HP:
            return Text("alliance/skill/nameHP");
        case AllianceSkillType::AD:
            return Text("alliance/skill/nameAD");
        case AllianceSkillType::PR:
            return Text("alliance/skill/namePR");
        case AllianceSkillType::AP:
            return Text("alliance/skill/nameAP");
        case AllianceSkillType::MR:
            return Text("alliance/skill/nameMR");
    }
    return "";
}

std::string GetAllianceRole(AllianceRole role) {
    switch (role) {
        case AllianceRole::kAMember:
            return Text("alliance/job/member");
        case AllianceRole::kACoLeader:
            return Text("alliance/job/elite");
        case AllianceRole::kALeader:
            return Text("alliance/job/leader");
        default:
            return "";
    }
}

std::string GetAllianceStatus(AllianceInviteMode mode) {
    switch (mode) {
        case AllianceInviteMode::kInviteModeAuto:
            return Text("alliance/create/public");
        case AllianceInviteMode::kInviteModeReview:
            return Text("alliance/create/applyonly");
        case AllianceInviteMode::kInviteModePrivate:
            return Text("alliance/create/private");
    }
    return "";
}

std::string GetDungeonWinConditionText(const DungeonMission& mission) {
    const std::string text = Text("dungeon/mission/{0}", static_cast<int32_t>(mission.type));
    const auto parameter = [&](std::size_t index) {
        return index < mission.filter.size() ? mission.filter[index] : 0;
    };
    switch (mission.type) {
        case DungeonStarRewardType::MissionCountDown:
        case DungeonStarRewardType::MissionRound:
        case DungeonStarRewardType::MissionRoundNumCmd:
        case DungeonStarRewardType::MissionBattleNumCmd:
            return Format(text, parameter(0));
        case DungeonStarRewardType::MissionContainsSPRuvo:
        case DungeonStarRewardType::MissionNorContainsSPRuvo:
            return Format(text, GetRuvoName(parameter(0)));
        case DungeonStarRewardType::MissionTeamMember:
            return Format(text, parameter(0), Text("common/nature/{0}", parameter(1)));
        default:
            return text;
    }
}

}  // namespace ruvo::Def
