#pragma once

#include "definitions/Quests.h"
#include "practice-server/PracticeServer.h"
#include "wire/records/SocialRecords.h"

/// The practice server's request handlers, with one function for each request.
namespace ruvo::practice {

/// The maximum size of a request in bytes, both compressed and uncompressed. The game's requests
/// are much smaller. Without a limit, a small compressed request could block the server for all
/// players.
inline constexpr int32_t maxRequestSize = 32 << 10;

/// Decodes a request and calls its handler. Throws without changing anything if the request is
/// malformed.
void HandleRequest(Client& client, const MessageBody& body);

/// Applies all changes that have become due since the last request, such as expired offers.
void ApplyDueChanges(Client& client);

struct RequestHandler {
    InnerGamePacketType type;
    void (*handle)(Client& client, std::span<const uint8_t> plain);
};

/// The table row for a handler such as `void SendChat(Client&, const SimpleChatSend&)`.
template <auto function>
inline constexpr RequestHandler handlerFor =
    []<class Request>(void (*)(Client&, const Request&)) -> RequestHandler {
    return {Request::TYPE, [](Client& client, std::span<const uint8_t> plain) {
                const auto request = DecodeUncompressed<Request>(plain);
                client.Do([&] {
                    ApplyDueChanges(client);
                    client.server.Commit();
                    function(client, request);
                });
            }};
}(function);

std::span<const RequestHandler> AccountHandlers();
std::span<const RequestHandler> AllianceHandlers();
std::span<const RequestHandler> BreedingHandlers();
std::span<const RequestHandler> CaptiveHandlers();
std::span<const RequestHandler> ChatHandlers();
std::span<const RequestHandler> CreatureHandlers();
std::span<const RequestHandler> DungeonHandlers();
std::span<const RequestHandler> FriendHandlers();
std::span<const RequestHandler> HatchHandlers();
std::span<const RequestHandler> InvasionHandlers();
std::span<const RequestHandler> LobbyHandlers();
std::span<const RequestHandler> MailHandlers();
std::span<const RequestHandler> MarketHandlers();
std::span<const RequestHandler> QuestHandlers();
std::span<const RequestHandler> RankingHandlers();
std::span<const RequestHandler> ShopHandlers();

// Functions shared between features

/// Returns the rank of a value in a list that is sorted in descending order. Equal values have the
/// same rank.
int32_t RankOf(const auto& sorted, const auto& value, auto valueOf) {
    const auto first = std::ranges::lower_bound(sorted, value, std::greater(), valueOf);
    return static_cast<int32_t>(first - std::ranges::begin(sorted)) + 1;
}

/// Returns a player's public profile, as seen by another player.
MPFriendStruct MakePublicProfile(const PracticeServer& server, const Account& of,
                                 const Account& seenBy);
/// Checks a name and returns it. Throws a `RequestError` if the name is longer than 32 characters,
/// has no visible characters, or contains line breaks or control characters.
std::string CheckName(const NullableText& name);
/// Returns whether a text for other players has visible characters and a reasonable length.
bool IsValidMessage(std::string_view text);
/// Notifies a player's friends that the player has come online or gone offline.
void NotifyFriends(const PracticeServer& server, const Account& account, bool online);
/// Sends a player's new name to friends and the alliance.
void SendNewName(const PracticeServer& server, const Account& account);

/// Sends the current state of creatures to their owner.
void SendRuvos(const PracticeServer& server, const Account& owner,
               const std::vector<MPRuvoStruct>& ruvos);

MPMail MakeMail(const std::string& title, const std::vector<MPItemInstance>& gifts,
                const std::vector<std::string>& parameters);
void SendMail(const PracticeServer& server, Account& to, const MPMail& mail);

/// On the player's first request of a new day, grants the same as a login: the daily reward, new
/// quests and new invasions.
void StartNewDay(const Client& client);
/// Sends the player the number of remaining invasions.
void SendInvasionsLeft(const PracticeServer& server, const Account& account);

/// Adds the daily quests and those of open events. Completed quests are kept until their reward is
/// claimed.
void RefreshQuests(Account& account);
/// Returns the quests that the player sees. Leaves out a quest while an earlier one with the same
/// ID has an unclaimed reward.
std::vector<MPQuestGroupData> VisibleQuests(const Account& account,
                                            std::vector<MPQuestGroupData> quests);
/// Sends the player new or changed quests.
void SendQuests(const PracticeServer& server, const Account& account,
                const std::vector<MPQuestGroupData>& changed);
/// Selects the quests of all events. Used for actions outside dungeons.
inline constexpr int32_t allEvents = -1;
/// Adds progress to the player's running quests of a type. Applies to daily quests and to those of
/// `event`. Some quests count only a certain species.
void AdvanceQuests(const PracticeServer& server, Account& account, QuestType type, int32_t amount,
                   int32_t species = 0, int32_t event = allEvents);
/// Adds the levels that creatures gained in a battle to the progress of the player's quests.
/// `learnt` is the experience that each creature received.
void AdvanceLevelQuests(const PracticeServer& server, Account& account,
                        std::span<const MPRuvoExpStruct> victors, int32_t learnt);
/// Returns a level. Throws a `RequestError` if the player can't enter it.
const DungeonLevelData& GetOpenLevel(const Account& account, int32_t id);
/// Returns the current and future event dungeons that are available to the player.
std::vector<MPConditionalDungeonData> AvailableEvents(const Account& account);

/// Gives the player a point in each current contest of this type.
void AddContestPoint(Account& account, Def::SPRankingType type);
/// Returns the player's positions in all contests.
std::vector<MPSPRankingHistoryStruct> Standings(const PracticeServer& server,
                                                const Account& account);

/// Tries to capture a creature of the losing team, with the probability `rate`. The creature goes
/// to jail, and the winner gets a single-use breeding partner, which is returned. Returns
/// `std::nullopt` if the creature escapes, the winner has no room, or the loser would have no other
/// creature to fight with.
std::optional<MPItemInstance> TryCapture(PracticeServer& server, Account& winner,
                                         const Account& loser,
                                         const std::vector<NullableText>& team, float rate);
/// Discards an interrupted battle that can't be resumed because its event is over, its captive is
/// free, or a team member is away. Refunds the cost to the player.
void DiscardStaleBattle(PracticeServer& server, Account& account);
/// Frees all captives whose time in jail is over.
void FreeExpiredCaptives(PracticeServer& server);
/// Hatches all eggs that have been ready in an alliance's nests for a day.
void HatchOverdueEggs(PracticeServer& server);
/// Hatches a player's eggs that have been ready in the alliance's nests for `minAge` seconds.
void HatchOverdueEggs(PracticeServer& server, const Account& owner, int64_t minAge);
/// Ends all expired offers on the market. Creatures that nobody has bought return home.
void EndExpiredOffers(PracticeServer& server);

/// Sends the alliance's new total of trophies to all members.
void SendAllianceTrophies(const PracticeServer& server, const Account& member);
/// Sends the alliance's complete data to all members, with their current names.
void SendAlliance(const PracticeServer& server, const Account& member);
/// Adds the player's alliance to the login data.
void AddAlliance(const PracticeServer& server, MPProfile& profile);

}  // namespace ruvo::practice
