#include "player/model/NetProfile.h"

#include "base/Log.h"
#include "connection/model/answers/NetBSONParser.h"

namespace ruvo {

using namespace NetBSONParser;

namespace {

/// Parses a list and skips invalid entries. Throws if the list is missing. Otherwise, the player
/// would appear to have lost everything in it.
template <class Record, class Parse>
auto ParseAndSkipInvalid(const NullableList<Record>& records, const Parse& parse) {
    return ParseAll(Require(records), parse, InvalidRecordPolicy::Skip);
}

std::shared_ptr<SimpleAllianceInfo> ParseOwnAlliance(const MPProfile& record) {
    switch (AllianceRole{record.allianceRole}) {
        case AllianceRole::kAUnknown:
            return nullptr;
        case AllianceRole::kAInReivew:
            return ParseSimpleAllianceInfo(record.allianceInfo);
        default:
            return ParseAllianceInfo(record.allianceInfo, InvalidRecordPolicy::Skip);
    }
}

/// Parses the player's alliance. If it is invalid, the player is treated as having no alliance.
void TryParseOwnAlliance(const MPProfile& record, NetProfile& profile) {
    try {
        profile.allianceInfo = ParseOwnAlliance(record);
        profile.allianceRole = AllianceRole{record.allianceRole};
    } catch (const std::exception& error) {
        Log::Exception("Ignoring the invalid data of the player's alliance", error);
    }
}

}  // namespace

NetProfile NetProfile::Parse(const MPProfile& record) {
    NetProfile profile;
    profile.uuid = Require(record.uuid);
    profile.alias = OrEmpty(record.alias);
    profile.exp = record.exp;
    profile.money = record.money;
    profile.gems = record.gems;
    profile.trophies = record.trophies;
    profile.ruvoCapacity = record.ruvoCapacity;
    profile.coupleRuvoCapacity = record.coupleRuvoCapacity;
    profile.pvpWinCombos = record.pvpWinCombos;
    profile.aggressionCount = record.aggressionCount;
    profile.shieldTimeStamp = record.shieldTimeStamp;
    profile.serverTimeStamp = record.serverTimeStamp;
    profile.firstWinCapture = record.firstWinCapture;
    profile.resumeDungeonid = record.resumedungeonid;
    profile.resumeDungeonTeam = record.resumedungeonteam;
    profile.tutorialStep = record.tutorialStep;
    profile.finishPopupTutorial = OrEmpty(record.finishPopupTutorial);
    profile.playerTitle = record.playerTitle;

    profile.ruvos = ParseAndSkipInvalid(record.ruvos, ParseRuvo);
    profile.onceRuvos = ParseAndSkipInvalid(record.onceRuvos, ParseRuvoSnapShot);
    for (const MPTeamStruct& team : Require(record.teams)) {
        profile.teams.push_back(ParseTeam(team, static_cast<int32_t>(profile.teams.size())));
    }
    profile.inventory = ParseAndSkipInvalid(record.inventory, ParseItem);
    profile.friends = ParseAndSkipInvalid(record.friends, ParseFriend);
    profile.mails = ParseAndSkipInvalid(record.mails, [](const MPMail& mail) {
        return ParseMail(mail, InvalidRecordPolicy::Skip);
    });
    profile.myAuctionItems = ParseAndSkipInvalid(record.myAuctionItems, ParseAuctionItem);
    TryParseOwnAlliance(record, profile);

    profile.completedDungeons = Require(record.completedDungeons);
    profile.conditionalDungeon = OrEmpty(record.conditionalDungeons);
    profile.quests = ParseQuestDataEvents(Require(record.questEvent));
    profile.rankingHistory = ParseAndSkipInvalid(record.rankingHistory, ParseSPRankingHistory);
    if (record.lastCoupleRecord) {
        profile.lastCoupleRecord = ParseMPLastCoupleRecord(*record.lastCoupleRecord);
    }
    return profile;
}

}  // namespace ruvo
