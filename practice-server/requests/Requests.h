#pragma once

#include "definitions/Quests.h"
#include "practice-server/PracticeServer.h"
#include "wire/records/SocialRecords.h"

/// How the practice server answers: one function for each request.
namespace ruvo::practice {

/// Packed or not, and far more than the game ever sends. A few packed bytes can become very many
/// values, and all others would wait until they are read.
inline constexpr int32_t largestRequest = 32 << 10;

/// Reads a request and calls its function. Fails when it can't be read, and then changes nothing.
void AnswerRequest(Client& client, const MessageBody& body);

/// What time has brought since the last request.
void CatchUp(Client& client);

struct RequestRow {
    InnerGamePacketType type;
    void (*answer)(Client& client, std::span<const uint8_t> plain);
};

/// The row of a function such as `void SendChat(Client&, const SimpleChatSend&)`.
template <auto function>
inline constexpr RequestRow rowOf =
    []<class Request>(void (*)(Client&, const Request&)) -> RequestRow {
    return {Request::TYPE, [](Client& client, std::span<const uint8_t> plain) {
                const auto request = DecodePlain<Request>(plain);
                client.Do([&] {
                    CatchUp(client);
                    client.server.Keep();
                    function(client, request);
                });
            }};
}(function);

std::span<const RequestRow> AccountRows();
std::span<const RequestRow> AllianceRows();
std::span<const RequestRow> BreedingRows();
std::span<const RequestRow> CaptiveRows();
std::span<const RequestRow> ChatRows();
std::span<const RequestRow> CreatureRows();
std::span<const RequestRow> DungeonRows();
std::span<const RequestRow> FriendRows();
std::span<const RequestRow> HatchRows();
std::span<const RequestRow> InvasionRows();
std::span<const RequestRow> LobbyRows();
std::span<const RequestRow> MailRows();
std::span<const RequestRow> MarketRows();
std::span<const RequestRow> QuestRows();
std::span<const RequestRow> RankingRows();
std::span<const RequestRow> ShopRows();

// What one feature does for the others.

/// The place of what has this value, in a list that begins with the highest. Equal ones share it.
int32_t RankOf(const auto& sorted, const auto& value, auto valueOf) {
    const auto first = std::ranges::lower_bound(sorted, value, std::greater(), valueOf);
    return static_cast<int32_t>(first - std::ranges::begin(sorted)) + 1;
}

/// A player as friends and lists see it.
MPFriendStruct Card(const PracticeServer& server, const Account& of, const Account& seenBy);
/// A name of up to 32 signs. Refuses what could pass for more than a name.
std::string CheckName(const NullableText& name);
/// Whether what a player writes to others has something to see and doesn't fill their screens.
bool IsReadable(std::string_view text);
/// That a player has come or gone.
void TellFriends(const PracticeServer& server, const Account& account, bool online);
/// To friends and to the alliance.
void ShowNewName(const PracticeServer& server, const Account& account);

/// What became of a player's creatures.
void ShowRuvos(const PracticeServer& server, const Account& owner,
               const std::vector<MPRuvoStruct>& ruvos);

MPMail MakeMail(const std::string& title, const std::vector<MPItemInstance>& gifts,
                const std::vector<std::string>& parameters);
void SendMail(const PracticeServer& server, Account& to, const MPMail& mail);

/// With the first request of a day comes what else comes with a login.
void GreetNewDay(const Client& client);
/// How often the player may still invade today.
void ShowInvasionsLeft(const PracticeServer& server, const Account& account);

/// Gives the player the quests of the day and of the events that are open. What is finished stays
/// until its reward is claimed.
void OpenQuests(Account& account);
/// Leaves out those whose number still has a reward to claim from an earlier turn: the player sees
/// one of each.
std::vector<MPQuestGroupData> VisibleQuests(const Account& account,
                                            std::vector<MPQuestGroupData> quests);
/// Quests that are new or have changed.
void ShowQuests(const PracticeServer& server, const Account& account,
                const std::vector<MPQuestGroupData>& changed);
/// What happens outside the dungeons counts for the quests of every event.
inline constexpr int32_t everyEvent = -1;
/// Brings the quests of a kind nearer to their end: those of the day, and those of the event.
/// Some count a certain species only.
void AdvanceQuests(const PracticeServer& server, Account& account, QuestType type, int32_t amount,
                   int32_t species = 0, int32_t event = everyEvent);
/// The levels that victors have gained by what they have learnt count in missions, too.
void CountLevels(const PracticeServer& server, Account& account,
                 std::span<const MPRuvoExpStruct> victors, int32_t learnt);
/// Refuses when the player may not enter it.
const DungeonLevelData& FindLevel(const Account& account, int32_t id);
/// The event dungeons that a player may enter, now or once they begin.
std::vector<MPConditionalDungeonData> OpenEvents(const Account& account);

/// A point in this month's contest, if it is about that.
void ScorePoint(Account& account, Def::SPRankingType type);
/// The player's places in the contests.
std::vector<MPSPRankingHistoryStruct> Standings(const PracticeServer& server,
                                                const Account& account);

/// A creature of the team that has lost goes to jail, and the winner gets a breeding partner. None
/// when it escapes, the winner has no room, or the team would have nobody left to fight.
std::optional<MPItemInstance> Capture(PracticeServer& server, Account& winner, const Account& loser,
                                      const std::vector<NullableText>& team, float rate);
/// Forgets the battle that was cut off when it can't go on: its event is over, its captive is free,
/// one of the team is away. The player has its boosts back.
void DropLostBattle(PracticeServer& server, Account& account);
/// Those whose time is over come home, whoever owns them.
void FreeCaptives(PracticeServer& server);
/// Creatures that nobody has fetched for a day come home from their alliance's nests.
void ClearSharedNests(PracticeServer& server);
/// A player's creatures that have been ready there for so many seconds hatch and come home.
void ClearSharedNests(PracticeServer& server, const Account& owner, int64_t patience);
/// Creatures that nobody has bought come home, whoever owns them.
void EndOffers(PracticeServer& server);

/// What the trophies that a player has won or lost have made of those of their alliance.
void ShowAllianceTrophies(const PracticeServer& server, const Account& member);
/// To all its members, with the names that they have now.
void ShowAllianceAnew(const PracticeServer& server, const Account& member);
/// The alliance as the player sees it, in the login profile.
void ShowAlliance(const PracticeServer& server, MPProfile& profile);

}  // namespace ruvo::practice
