#pragma once

#include <array>
#include <cstdint>
#include <string_view>

/// Enumerations and constants for alliances, friends, mail, chat and rankings.
namespace ruvo::Def {

/// The type of bonus provided by an alliance skill. The values are alliance skill IDs.
enum class AllianceSkillType : int32_t {
    Exp = 1,
    Coins = 2,
    HP = 3,
    AD = 4,
    PR = 5,
    AP = 6,
    MR = 7
};

enum class AllianceMemeberSortingMode : int32_t { kMember = 0, kInvitation = 1 };

enum class AllianceMemeberSortingOptions : int32_t {
    kMemberLevel = 0,
    kMemberRole = 1,
    kMemberLastLogin = 2,
    kMemberBattleScore = 3,
    kMemberDonate = 4
};

/// The fields of an alliance profile update request. The values are field indices.
enum class AllianceInfoUpdateFlags : int32_t { intro = 1, icon = 3, inviteMode = 4, Total = 5 };

/// The parts of a coat of arms.
enum class CoatType : int32_t { BG = 0, Pattern = 1, Icon = 2, Total = 3 };

/// Indices into the array that describes a coat of arms.
enum class CoatIndex : int32_t {
    BG = 0,
    BG_Color = 1,
    Pattern = 2,
    Pattern_Color = 3,
    Icon = 4,
    Icon_Color = 5,
    TOTAL = 6
};

enum class FriendsPage : int32_t {
    FriendListPage = 0,
    FriendRequestPage = 1,
    FriendInvitPage = 2,
    TotalFriendPage = 3
};

enum class MailPage : int32_t { SystemMailPage = 0, MailPage = 1, CachePage = 2 };

/// The reward status of a monthly ranking.
enum class SPRankingStatus : int32_t { NotClaim = 0, Claimed = 1, NoReward = 2, Calculating = 3 };

/// The type of achievement counted by a monthly ranking.
enum class SPRankingType : int32_t {
    RealtimeCapture = 1,
    RealtimeWin = 2,
    Couple = 3,
    HatchSuccessful = 4,
    MarketSoldRuvo = 5
};

enum class PlatformType : int32_t { Unknonw = 0, Android = 1, IOS = 2 };

/// The sticker codes for chat messages, in the order shown in the sticker picker.
inline constexpr std::array<std::string_view, 60> EmojiCode = {
    "🙋",   "😊",   "💪",   "👍",   "👎",   "👏",   "👋",   "🙆",   "🙅",   "🙇",   "🙏",   "🙌",
    "😂",   "😍",   "😱",   "😠",   "😭",   "😎",   "[!]",  "[?]",  "[21]", "[22]", "[23]", "[24]",
    "[25]", "[26]", "[27]", "[28]", "[29]", "[30]", "[31]", "[32]", "[33]", "[34]", "[35]", "[36]",
    "[37]", "[38]", "[39]", "[40]", "[41]", "[42]", "[43]", "[44]", "[45]", "[46]", "[47]", "[48]",
    "[49]", "[50]", "[51]", "[52]", "[53]", "[54]", "[55]", "[56]", "[57]", "[58]", "[59]", "[60]"};

}  // namespace ruvo::Def
