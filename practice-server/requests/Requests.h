#pragma once

#include "definitions/Quests.h"
#include "practice-server/PracticeServer.h"
#include "wire/records/SocialRecords.h"

/// The practice server's request handlers and shared helper functions.
namespace ruvo::practice {

/// The maximum size of a request in bytes, both before and after decompression. Protects the server
/// from decompression bombs.
inline constexpr int32_t maxRequestSize = 32 << 10;

/// Decodes a request and calls its handler. Throws without side effects if the request is
/// malformed.
void HandleRequest(Client& client, const MessageBody& body);

/// Performs all actions that have become due since the last request, such as removing expired
/// market listings.
void ApplyDueChanges(Client& client);

struct RequestHandler {
    InnerGamePacketType type;
    void (*handle)(Client& client, std::span<const uint8_t> plain);
};

/// The dispatch table entry for a handler function, such as `void SendChat(Client&, const
/// SimpleChatSend&)`. Runs the handler in a transaction.
template <auto function>
inline constexpr RequestHandler handlerFor =
    []<class Request>(void (*)(Client&, const Request&)) -> RequestHandler {
    return {Request::TYPE, [](Client& client, std::span<const uint8_t> plain) {
                const auto request = DecodeUncompressed<Request>(plain);
                client.RunTransaction([&] {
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

/// Returns a value's 1-based rank in a list sorted in descending order. Equal values share a rank.
int32_t GetRank(const auto& sortedList, const auto& value, auto getValue) {
    const auto first = std::ranges::lower_bound(sortedList, value, std::greater(), getValue);
    return static_cast<int32_t>(first - std::ranges::begin(sortedList)) + 1;
}

/// Returns a player's public profile, as seen by another player.
MPFriendStruct MakePublicProfile(const PracticeServer& server, const Account& player,
                                 const Account& viewer);
/// Validates and returns a player or alliance name. Throws a `RequestError` if the name is longer
/// than 32 UTF-16 code units, has no visible characters, or contains line breaks or other
/// characters that `ToOneLine` replaces.
std::string ValidateName(const NullableText& name);
/// Returns true if a message to other players contains visible characters and isn't too long.
bool IsValidMessage(std::string_view text);
/// Notifies a player's friends that the player has come online or gone offline.
void NotifyFriends(const PracticeServer& server, const Account& account, bool online);
/// Sends a player's new name to the player's friends and alliance.
void SendNewName(const PracticeServer& server, const Account& account);

/// Sends the current state of the given creatures to their owner.
void SendRuvos(const PracticeServer& server, const Account& owner,
               const std::vector<MPRuvoStruct>& ruvos);

MPMail MakeMail(const std::string& title, const std::vector<MPItemInstance>& items,
                const std::vector<std::string>& parameters);
void SendMail(const PracticeServer& server, Account& recipient, const MPMail& mail);

/// Grants the daily reward, new quests and new invasions if this is the player's first request of
/// the day.
void StartNewDay(const Client& client);
/// Notifies the player that their invasions have been refilled. Must only be called after a refill,
/// because clients add the sent number to their own.
void SendInvasionRefill(const PracticeServer& server, const Account& account);

/// Adds the current daily and event quests and removes expired ones. Completed quests are kept
/// until their rewards are claimed.
void RefreshQuests(Account& account);
/// Returns the quests that the client should display. Omits a quest while an earlier one with the
/// same ID has an unclaimed reward.
std::vector<MPQuestGroupData> GetVisibleQuests(const Account& account,
                                               std::vector<MPQuestGroupData> quests);
/// Sends new or changed quests to the player.
void SendQuests(const PracticeServer& server, const Account& account,
                const std::vector<MPQuestGroupData>& changed);
/// Passed to `AdvanceQuests` as `eventGroupId` to advance the quests of all events. Used for
/// actions outside dungeons.
inline constexpr int32_t allEventGroups = -1;
/// Advances the active daily quests and the given event's quests of the given type by `amount`.
/// Combo quests instead keep the highest `amount`. Quests for a particular species advance only if
/// `speciesId` matches.
void AdvanceQuests(const PracticeServer& server, Account& account, QuestType type, int32_t amount,
                   int32_t speciesId = 0, int32_t eventGroupId = allEventGroups);
/// Advances the player's level-up quests by the number of levels gained in a battle. `gainedExp` is
/// the experience that each creature gained.
void AdvanceLevelQuests(const PracticeServer& server, Account& account,
                        std::span<const MPRuvoExpStruct> ruvoExps, int32_t gainedExp);
/// Returns the dungeon level with the given ID. Throws a `RequestError` if it isn't open to the
/// player.
const DungeonLevelData& GetOpenDungeonLevel(const Account& account, int32_t id);
/// Returns the current and upcoming event dungeons available to the player.
std::vector<MPConditionalDungeonData> GetAvailableEvents(const Account& account);

/// Adds a point to the player's score in each active contest of the given type.
void AddContestPoint(Account& account, Def::SPRankingType type);
/// Returns the player's score and rank in each contest entered so far.
std::vector<MPSPRankingHistoryStruct> GetContestStandings(const PracticeServer& server,
                                                          const Account& account);

/// Captures a random creature from the losing team with probability `rate`. The creature goes to
/// jail, and the winner receives the returned single-use breeding partner. Returns `std::nullopt`
/// if the creature escapes, the winner has no room for the partner, or the team would have no
/// creature left to fight with.
std::optional<MPItemInstance> TryCapture(PracticeServer& server, Account& winner,
                                         const Account& loser,
                                         const std::vector<NullableText>& team, float rate);
/// Discards the player's interrupted battle and refunds its cost if the battle can no longer be
/// resumed.
void DiscardStaleBattle(PracticeServer& server, Account& account);
/// Releases all captives whose jail time has expired.
void ReleaseExpiredCaptives(PracticeServer& server);
/// Hatches all eggs in alliance nests that have been ready for at least a day.
void HatchOverdueEggs(PracticeServer& server);
/// Hatches the player's eggs in alliance nests that have been ready for at least `minAge` seconds.
void HatchOverdueEggs(PracticeServer& server, const Account& owner, int64_t minAge);
/// Removes all expired market listings and returns the creatures to their owners. An NPC still pays
/// the asking price if its daily budget covers it.
void RemoveExpiredOffers(PracticeServer& server);

/// Sends the trophy total of the given member's alliance to all its members.
void SendAllianceTrophies(const PracticeServer& server, const Account& member);
/// Sends the complete data of the given member's alliance to all its members.
void SendAlliance(const PracticeServer& server, const Account& member);
/// Adds the player's alliance to the login data.
void AddAlliance(const PracticeServer& server, MPProfile& profile);

}  // namespace ruvo::practice
