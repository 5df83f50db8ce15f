#pragma once

#include "wire/messages/InnerGamePacketType.h"
#include "wire/records/AllianceRecords.h"
#include "wire/records/DungeonRecords.h"
#include "wire/records/ProgressRecords.h"
#include "wire/records/SocialRecords.h"

/// Record types for server messages about the player's account.
namespace ruvo {

/// The fields common to all server messages. Decoded first to identify the message type.
struct MPSimpleIncomePacket {
    InnerGamePacketType type{};

    static constexpr auto fields = Fields(Field("type", &MPSimpleIncomePacket::type));
};

/// The server's error response for a rejected request.
struct MPError {
    /// The error code as a string.
    NullableText errorMsg;

    static constexpr auto fields = Fields(Field("message", &MPError::errorMsg));
};

/// A one-time password for signing in on another device.
struct MP_OTP {
    NullableText otppw;
    int64_t expireTime = 0;

    static constexpr auto fields =
        Fields(Field("otp", &MP_OTP::otppw).AsSecret(), Field("expiredate", &MP_OTP::expireTime));
};

struct MPTeamStruct {
    NullableText teamname;
    /// The creatures' UIDs. An empty string or sixteen zeros represent an empty slot.
    NullableList<NullableText> uids;

    static constexpr auto fields =
        Fields(Field("teamname", &MPTeamStruct::teamname), Field("uid", &MPTeamStruct::uids));
};

/// The player's complete data, sent by the server after a login.
struct MPProfile {
    NullableText uuid, alias;
    int32_t exp = 0, money = 0, gems = 0, trophies = 0, ruvoCapacity = 0, coupleRuvoCapacity = 0,
            pvpWinCombos = 0, aggressionCount = 0, shieldTimeStamp = 0, serverTimeStamp = 0;
    NullableList<std::optional<MPRuvoStruct>> ruvos;
    NullableList<std::optional<MPFriendStruct>> friends;
    NullableList<MPMail> mails;
    NullableList<std::optional<MPRuvoSnapshot>> onceRuvos;
    NullableList<MPTeamStruct> teams;
    NullableList<MPAuctionItemStruct> myAuctionItems;
    AllianceInfoUnion allianceInfo;
    int32_t allianceRole = 0;
    NullableList<MPDungeonFormat> completedDungeons;
    /// The battle to resume: a dungeon's ID, -1 for an invasion, -2 for a rescue, or 0 for none.
    int32_t resumedungeonid = 0;
    int32_t resumedungeonteam = 0;
    NullableList<std::optional<MPItemInstance>> inventory;
    int32_t tutorialStep = 0;
    NullableList<MPSPRankingHistoryStruct> rankingHistory;
    int32_t firstWinCapture = 0;
    NullableList<int32_t> finishPopupTutorial;
    std::optional<MPLastCoupleRecord> lastCoupleRecord;
    int32_t playerTitle = 0;
    NullableList<MPQuestGroupData> questEvent;
    NullableList<MPConditionalDungeonData> conditionalDungeons;

    static constexpr auto fields = Fields(
        Field("uuid", &MPProfile::uuid).AsSecret(), Field("alias", &MPProfile::alias),
        Field("exp", &MPProfile::exp), Field("money", &MPProfile::money),
        Field("gems", &MPProfile::gems), Field("trophies", &MPProfile::trophies),
        Field("ruvosCapacity", &MPProfile::ruvoCapacity),
        Field("coupleRuvosCapacity", &MPProfile::coupleRuvoCapacity),
        Field("winCombos", &MPProfile::pvpWinCombos),
        Field("aggressionCount", &MPProfile::aggressionCount),
        Field("shieldTimeStamp", &MPProfile::shieldTimeStamp),
        Field("servertime", &MPProfile::serverTimeStamp), Field("ruvos", &MPProfile::ruvos),
        Field("friends", &MPProfile::friends), Field("mails", &MPProfile::mails),
        Field("coupleRuvos", &MPProfile::onceRuvos), Field("teams", &MPProfile::teams),
        Field("myAuctionItems", &MPProfile::myAuctionItems),
        Field("alliance", &MPProfile::allianceInfo),
        Field("allianceRole", &MPProfile::allianceRole),
        Field("completedDungeon", &MPProfile::completedDungeons),
        Field("resumedungeonid", &MPProfile::resumedungeonid),
        Field("resumedungeonteam", &MPProfile::resumedungeonteam),
        Field("inventory", &MPProfile::inventory), Field("tutorialStep", &MPProfile::tutorialStep),
        Field("rankingHistory", &MPProfile::rankingHistory),
        Field("lastMustkippnapDate", &MPProfile::firstWinCapture),
        Field("finishPopupTutorial", &MPProfile::finishPopupTutorial),
        Field("lastCoupleRecord", &MPProfile::lastCoupleRecord),
        Field("title", &MPProfile::playerTitle), Field("quests", &MPProfile::questEvent),
        Field("conditionalDungeons", &MPProfile::conditionalDungeons));
};

using AccountRecords = WireTypes<MPSimpleIncomePacket, MPError, MP_OTP, MPTeamStruct, MPProfile>;

}  // namespace ruvo
