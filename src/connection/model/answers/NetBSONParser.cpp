#include "connection/model/answers/NetBSONParser.h"

#include <algorithm>

#include "base/OneLine.h"
#include "base/Services.h"
#include "base/Text.h"
#include "core/DateTimeHelper.h"
#include "definitions/Formulas.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Items.h"
#include "definitions/rows/Social.h"
#include "dungeons/model/QuestManager.h"
#include "social/model/MailsManager.h"

namespace ruvo::NetBSONParser {

namespace {

/// The server's value for an empty slot in a team.
constexpr std::string_view emptySlot = "0000000000000000";

template <class Row>
const Row& RequireRow(const RowTable<Row>& table, int32_t id, std::string_view rowType) {
    const Row* row = table.Find(id);
    if (!row) throw std::out_of_range(Format("Unknown {0}: {1}", rowType, id));
    return *row;
}

const RuvoData& RequireSpecies(int32_t id) {
    return RequireRow(Service<StaticDataContainer>().GetRuvoData(), id, "species");
}

RuvoValues ParseRuvoValues(const MPBaseRuvoStruct& record) {
    RequireSpecies(record.id);
    RuvoValues values;
    values.id = record.id;
    values.exp = record.exp;
    values.firstOwnerAlias = ToOneLine(OrEmpty(record.firstOwnerAlias));
    values.skillIds = OrEmpty(record.skillIds);
    values.attributeShifts = {record.hpShift, record.attackShift, record.defenseShift,
                              record.abilityAttackShift, record.abilityDefenseShift};
    values.createTime = record.creationTime;
    return values;
}

void FillAllianceInfo(SimpleAllianceInfo& info, const MPAllianceInfoBase& record) {
    info.uid = OrEmpty(record.uid);
    info.alias = ToOneLine(OrEmpty(record.alias));
    info.owner = ToOneLine(OrEmpty(record.owner));
    info.trophies = record.trophies;
    info.inviteMode = AllianceInviteMode{record.inivitationMode};
    info.exp = std::max(record.exp, 0);
    info.membercount = record.membercount;
    info.icon = ParseBadge(Require(record.badge));
    info.intro = OrEmpty(record.intro);
}

template <class Variant>
const Variant& RequireVariant(const AllianceInfoUnion& record) {
    const auto* variant = record ? std::get_if<Variant>(&*record) : nullptr;
    if (!variant)
        throw MalformedDataError("A required value is missing from a message: " +
                                 std::string(wireName<Variant>));
    return *variant;
}

AllianceInfo::ProfileMap ParseProfilesByUid(
    const std::vector<MPAllianceProfileMemberStruct>& records, InvalidRecordPolicy policy) {
    AllianceInfo::ProfileMap profiles;
    for (auto& profile : ParseAll(records, ParseAllianceProfile, policy)) {
        if (profiles.Add(profile->UniqueIdentitifer(), profile)) continue;
        constexpr const char* problem = "An alliance lists a player twice";
        if (policy == InvalidRecordPolicy::Throw) throw MalformedDataError(problem);
        Log::Warning(problem);
    }
    return profiles;
}

}  // namespace

std::shared_ptr<Ruvo> ParseRuvo(const MPRuvoStruct& record) {
    RuvoValues values = ParseRuvoValues(record);
    values.lifePoint = record.lifePoint;
    values.maxLifePoint = record.maxLifePoint;
    values.hatchTime = record.hatchTime;
    values.lastBreedingTime = record.lastBreedingTime;
    values.lastInteractTime = record.lastInteractionTime;
    values.status = record.lastStatus;
    values.viewed = record.viewed;
    return std::make_shared<Ruvo>(Require(record.uid), std::move(values));
}

std::shared_ptr<RuvoSnapshot> ParseRuvoSnapShot(const MPRuvoSnapshot& record) {
    RuvoValues values = ParseRuvoValues(record);
    values.lifePoint = values.maxLifePoint = 1;
    return std::make_shared<RuvoSnapshot>(Require(record.uid), std::move(values));
}

ItemInstance ParseItem(const MPItemInstance& record) {
    const ItemData& row =
        RequireRow(Service<StaticDataContainer>().GetItemData(), record.itemType, "item");
    ItemInstance item{record.itemType, row.category, record.itemquantity};
    switch (row.category) {
        case Def::ItemCategory::RuvoSnapshot:
            item.extra = ParseRuvoSnapShot(Require(record.eggData));
            break;
        case Def::ItemCategory::Egg:
        case Def::ItemCategory::Ruvo:
            item.extra = ParseRuvo(Require(record.eggData2));
            break;
        default:
            break;
    }
    return item;
}

std::optional<UnfinishedEgg> ParseMPLastCoupleRecord(const MPLastCoupleRecord& record) {
    std::optional<Def::RuvoAttributeType> left, right;
    for (const auto& entry : OrEmpty(record.inheritUV)) {
        const MPLastCoupleRecordInheritUV& inherited = Require(entry);
        if (inherited.parent == 0) left = Def::ConvertToClientAttr(inherited.type);
        if (inherited.parent == 1) right = Def::ConvertToClientAttr(inherited.type);
    }
    const auto keepUVs = ParseAll(record.keepUVs, Def::ConvertToClientAttr);
    if (!left || !right) {
        Log::Warning("Ignoring the unfinished egg, because its data is incomplete");
        return {};
    }
    return UnfinishedEgg{OrEmpty(record.ruvoUID),
                         {*left, *right},
                         OrEmpty(record.keepSkills),
                         keepUVs,
                         record.trend,
                         record.rerollCount,
                         record.showDetail};
}

Team ParseTeam(const MPTeamStruct& record, int32_t index) {
    std::vector<std::string> members = ToStrings(Require(record.uids));
    std::ranges::replace(members, emptySlot, std::string());
    if (std::ssize(members) > Def::MaxTeamMemberCount) members.resize(Def::MaxTeamMemberCount);
    Team team(index);
    team.SetTeamName(ToOneLine(OrEmpty(record.teamname)));
    team.UpdateMember(members);
    return team;
}

std::shared_ptr<Friend> ParseFriend(const MPFriendStruct& record) {
    ProfileValues card;
    card.uniqueId = OrEmpty(record.uuid);
    card.alias = OrEmpty(record.alias);
    card.exp = record.exp;
    card.defaultPetId = record.petid;
    card.teamscore = record.teamscore;
    card.trophies = record.trophy;
    card.playerTitle = record.playerTitle;
    card.lastLoginTimeStamp = record.lastlogintimestamp;
    return std::make_shared<Friend>(
        std::move(card), Friend::FriendRelationShip{record.relationShip}, record.isonline);
}

std::shared_ptr<Mail> ParseMail(const MPMail& record, InvalidRecordPolicy policy) {
    auto mail = std::make_shared<Mail>();
    mail->id = OrEmpty(record.uid);
    mail->title = OrEmpty(record.title);
    mail->desc = OrEmpty(record.desc);
    mail->eFrom = OrEmpty(record.efrom);
    mail->gift = ParseAll(record.items, ParseItem, policy);
    mail->parameters = ToStrings(record.parameters);
    // The parameters of these mails contain a player's name, which must be a single line. Other
    // mails may have multi-line parameters.
    if (mail->title == MailsManager::MailInvadedTitle || mail->title == "mail/sold/title") {
        std::ranges::transform(mail->parameters, mail->parameters.begin(), ToOneLine);
    }
    mail->expireDate = record.expiredate;
    mail->createDate = record.createdate;
    return mail;
}

PublicProfile ParsePlayerRanking(const MPPlayerRankProfile& record, int32_t rank) {
    ProfileValues card;
    card.uniqueId = OrEmpty(record.uid);
    card.alias = OrEmpty(record.alias);
    card.exp = record.exp;
    card.defaultPetId = record.petId;
    card.teamscore = record.teamScore;
    card.trophies = record.trophies;
    card.rank = std::max(rank, 0);
    card.playerTitle = record.title;
    return PublicProfile(std::move(card));
}

SPRankingData ParseSPRanking(const MPSPRankingData& record) {
    return {ParsePlayerRanking(record.info, record.rank), std::max(record.rank, 0),
            std::max(record.value, 0)};
}

SPRankingHistoryData ParseSPRankingHistory(const MPSPRankingHistoryStruct& record) {
    return {record.scheduleid, Def::SPRankingStatus{record.status}, record.rank, record.value};
}

AuctionItem ParseAuctionItem(const MPAuctionItemStruct& record) {
    return {OrEmpty(record.uid), record.price};
}

AuctionSeller ParseAuctionSeller(const MPAuctionSellerStruct& record) {
    return {ParseRuvoSnapShot(Require(record.snapshot)), record.price,
            DateTimeHelper::FromUnixTime(int64_t{record.timeStamp})};
}

AuctionBuyer ParseAuctionBuyer(const MPAuctionBuyerStruct& record) {
    return {ParseRuvo(Require(record.ruvo)), record.price};
}

std::shared_ptr<SimpleAllianceInfo> ParseSimpleAllianceInfo(const AllianceInfoUnion& record) {
    auto info = std::make_shared<SimpleAllianceInfo>();
    FillAllianceInfo(*info, RequireVariant<MPSimpleAllianceInfoStruct>(record));
    return info;
}

std::shared_ptr<AllianceInfo> ParseAllianceInfo(const AllianceInfoUnion& record,
                                                InvalidRecordPolicy policy) {
    const auto& fullRecord = RequireVariant<MPAllianceInfo>(record);
    auto info = std::make_shared<AllianceInfo>();
    FillAllianceInfo(*info, fullRecord);
    info->member = ParseProfilesByUid(Require(fullRecord.members), policy);
    info->invitations = ParseProfilesByUid(OrEmpty(fullRecord.requests), policy);
    info->membercount = info->MemberCount();
    info->comments = ParseAll(fullRecord.comments, ParseAllianceBoardComment);
    info->eggs = ParseAll(fullRecord.eggs, ParseRuvo, policy);
    for (const AllianceSkill& skill : ParseAll(fullRecord.skillids, ParseAllianceSkill)) {
        if (!info->skills.Add(skill.id, skill)) {
            throw MalformedDataError("An alliance lists a skill twice");
        }
    }
    const int32_t skillCount = Service<StaticDataContainer>().GetAllianceSkillData().Count();
    for (int32_t id = 1; id < skillCount; ++id) info->skills.Add(id, {id, 0});
    return info;
}

std::shared_ptr<AllianceProfile> ParseAllianceProfile(const MPAllianceProfileMemberStruct& record) {
    ProfileValues card;
    card.uniqueId = OrEmpty(record.uid);
    card.alias = OrEmpty(record.alias);
    card.exp = record.exp;
    card.defaultPetId = record.defaultPetId;
    card.teamscore = record.teamScore;
    card.playerTitle = record.title;
    card.lastLoginTimeStamp = record.lastLoginTimeStamp;
    return std::make_shared<AllianceProfile>(std::move(card), AllianceRole{record.role},
                                             record.donte);
}

AllianceBoardComment ParseAllianceBoardComment(const MPAllianceBoardCommentStruct& record) {
    return {record.timestamp, OrEmpty(record.content), OrEmpty(record.speaker)};
}

AllianceSkill ParseAllianceSkill(const MPAllianceSkillStruct& record) {
    return {record.id, std::max(record.exp, 0)};
}

CoatOfArms ParseBadge(const std::vector<int32_t>& numbers) {
    CoatOfArms badge{};
    std::ranges::copy_n(numbers.begin(), std::min(std::ssize(numbers), std::ssize(badge)),
                        badge.begin());
    for (int32_t& number : badge) number = std::max(number, 0);
    return badge;
}

std::vector<PlayerQuestData> ParseQuestDataEvents(const std::vector<MPQuestGroupData>& groups) {
    const auto& rows = Service<StaticDataContainer>().Quests();
    std::vector<PlayerQuestData> quests;
    for (const MPQuestGroupData& group : groups) {
        const auto parse = [&](const MPQuestData& record) -> PlayerQuestData {
            RequireRow(rows, record.id, "quest");
            return {record.id,
                    group.groupId,
                    record.type,
                    record.current,
                    QuestState{record.state},
                    DateTimeHelper::FromUnixTime(int64_t{record.endTime})};
        };
        std::ranges::copy(ParseAll(group.detail, parse, InvalidRecordPolicy::Skip),
                          std::back_inserter(quests));
    }
    return quests;
}

Character ParseEnemy(const MPCharacterStruct& record) {
    Character enemy;
    enemy.level = record.lv;
    enemy.uid = std::to_string(record.id);
    enemy.id = record.id;
    enemy.attack = record.attack;
    enemy.defense = record.defense;
    enemy.abilityAttack = record.abilityAttack;
    enemy.abilityDefense = record.abilityDefense;
    enemy.hp = record.hp;
    enemy.ruvoUV = {record.hpShift, record.attackShift, record.defenseShift,
                    record.abilityAttackShift, record.abilityDefenseShift};
    enemy.skillList = OrEmpty(record.skillIds);
    enemy.nature = Def::Nature{record.nature};
    enemy.bodySize = RequireSpecies(record.id).bodySize;
    return enemy;
}

NetBattleData ParseBattleData(const MPBattleData& record) {
    NetBattleData battleData;
    battleData.order = record.order;
    battleData.position = Def::MainGameTeamLocator{record.position};
    battleData.enermy = ParseEnemy(record.enermy);
    return battleData;
}

AIStageSetting ParseAIStageSetting(const MPAIStruct& record) {
    AIStageSetting setting;
    setting.numCharTriggerCommand = record.numOfTrigger;
    setting.enforceSkills = OrEmpty(record.enforceSkill);
    const auto parse = [](const MPAIActionPeriodStruct& period) -> AIActionSequence {
        const std::vector<float>& range = Require(period.ranges.values);
        if (range.size() < 2)
            throw MalformedDataError("A range in the AI settings needs two values");
        return {static_cast<float>(period.frequency), {{range[0], range[1]}, 1.0f}};
    };
    setting.aiActionSequence = ParseAll(record.actionPeriods, parse);
    return setting;
}

}  // namespace ruvo::NetBSONParser
