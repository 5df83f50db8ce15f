#include "player/model/NetProfile.h"

#include "base/Log.h"
#include "connection/model/answers/NetBSONParser.h"

namespace ruvo {

using namespace NetBSONParser;

namespace {

/// Without one of these lists, the player would seem to have lost what stands in it.
template <class Record, class Parse>
auto ParseKnown(const NullableList<Record>& records, const Parse& parse) {
    return ParseAll(Needed(records), parse, UnknownIds::LeaveOut);
}

std::shared_ptr<SimpleAllianceInfo> ParseOwnAlliance(const MPProfile& record) {
    switch (AllianceRole{record.allianceRole}) {
        case AllianceRole::kAUnknown:
            return nullptr;
        case AllianceRole::kAInReivew:
            return ParseSimpleAllianceInfo(record.allianceInfo);
        default:
            return ParseAllianceInfo(record.allianceInfo, UnknownIds::LeaveOut);
    }
}

/// One that can't be read counts as none.
void ReadOwnAlliance(const MPProfile& record, NetProfile& profile) {
    try {
        profile.allianceInfo = ParseOwnAlliance(record);
        profile.allianceRole = AllianceRole{record.allianceRole};
    } catch (const std::exception& error) {
        Log::Exception("The player's alliance is left out", error);
    }
}

}  // namespace

NetProfile NetProfile::Parse(const MPProfile& record) {
    NetProfile profile;
    profile.uuid = Needed(record.uuid);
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

    profile.ruvos = ParseKnown(record.ruvos, ParseRuvo);
    profile.onceRuvos = ParseKnown(record.onceRuvos, ParseRuvoSnapShot);
    for (const MPTeamStruct& team : Needed(record.teams)) {
        profile.teams.push_back(ParseTeam(team, static_cast<int32_t>(profile.teams.size())));
    }
    profile.inventory = ParseKnown(record.inventory, ParseItem);
    profile.friends = ParseKnown(record.friends, ParseFriend);
    profile.mails = ParseKnown(
        record.mails, [](const MPMail& mail) { return ParseMail(mail, UnknownIds::LeaveOut); });
    profile.myAuctionItems = ParseKnown(record.myAuctionItems, ParseAuctionItem);
    ReadOwnAlliance(record, profile);

    profile.completedDungeons = Needed(record.completedDungeons);
    profile.conditionalDungeon = OrEmpty(record.conditionalDungeons);
    profile.quests = ParseQuestDataEvents(Needed(record.questEvent));
    profile.rankingHistory = ParseKnown(record.rankingHistory, ParseSPRankingHistory);
    if (record.lastCoupleRecord) {
        profile.lastCoupleRecord = ParseMPLastCoupleRecord(*record.lastCoupleRecord);
    }
    return profile;
}

}  // namespace ruvo
