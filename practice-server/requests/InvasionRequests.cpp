#include <algorithm>

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/Formulas.h"
#include "definitions/def/Battles.h"
#include "definitions/rows/Social.h"
#include "practice-server/Fighters.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/LobbyRequests.h"

namespace ruvo::practice {

using enum InnerGamePacketType;

namespace {

constexpr auto invasionMode = static_cast<int32_t>(Def::ResumeDungeonMode::Aggression);
constexpr auto rescueMode = static_cast<int32_t>(Def::ResumeDungeonMode::Resque);

bool HasShield(const Account& account) {
    return account.profile.shieldTimeStamp > Now();
}

bool CanBeInvaded(const Account& account, const Account& invader) {
    // Players in the tutorial are protected, because they couldn't finish it after losing a
    // creature.
    return &account != &invader && account.HasFinishedTutorial() && !HasShield(account) &&
           TeamScore(account) > 0;
}

MPAggressionStruct Target(PracticeServer& server, const Account& account, const Account& viewer) {
    const MPFriendStruct card = MakePublicProfile(server, account, viewer);
    const Alliance* const alliance = server.alliances.FindByMember(account.Id());
    return {card.uuid,       card.alias,  card.petid,
            card.teamscore,  card.trophy, alliance ? alliance->name : "",
            card.playerTitle};
}

/// Selects random players as targets for an invasion. Players who weren't shown before come first.
void PickTargets(const PracticeServer& server, Account& me) {
    const std::vector<std::string> previousTargets = std::exchange(me.invasionTargetIds, {});
    for (const Account& other : server.accounts.All()) {
        if (CanBeInvaded(other, me)) me.invasionTargetIds.push_back(other.Id());
    }
    for (std::size_t i = me.invasionTargetIds.size(); i > 1; --i) {
        std::swap(
            me.invasionTargetIds[i - 1],
            me.invasionTargetIds[static_cast<std::size_t>(RandomInt(static_cast<int32_t>(i)))]);
    }
    std::ranges::stable_partition(me.invasionTargetIds, [&](const std::string& id) {
        return std::ranges::count(previousTargets, id) == 0;
    });
    const std::size_t maxTargets = Service<StaticDataContainer>().PvpMapLocGroup().size();
    if (me.invasionTargetIds.size() > maxTargets) me.invasionTargetIds.resize(maxTargets);
}

void SearchTargets(Client& client, const C2SLobbySearchAggressionRequest& request) {
    Account& me = client.GetMutableAccount();
    if (request.refresh) {
        const auto isNew = [&](const Account& other) {
            return CanBeInvaded(other, me) &&
                   std::ranges::count(me.invasionTargetIds, other.Id()) == 0;
        };
        if (std::ranges::none_of(client.server.accounts.All(), isNew))
            throw RequestError::NoNewTargets;
        me.Pay({.gems = Def::GetInvasionSearchCost()});
    }
    std::erase_if(me.invasionTargetIds, [&](const std::string& id) {
        const Account* const other = client.server.accounts.Find(id);
        return !other || !CanBeInvaded(*other, me);
    });
    if (request.refresh || me.invasionTargetIds.empty()) PickTargets(client.server, me);
    MPLobbySearchAggressionStruct response{{{}}, me.profile.gems};
    for (const std::string& id : me.invasionTargetIds) {
        response.rival->push_back(Target(client.server, *client.server.accounts.Find(id), me));
    }
    client.Send(kSearchAggressionResponse, response);
}

/// Starts an invasion or a rescue, or resumes an interrupted one.
void EnterBattle(Client& client, int32_t kind, const std::string& opponent, const Account& defender,
                 int32_t team, InnerGamePacketType response) {
    Account& me = client.GetMutableAccount();
    MPProfile& profile = me.profile;
    GetFighters(me, team);
    MPLobbyEnterAggressionStruct battle;
    battle.rivalteam = FindAvailableFighters(defender, 0);
    if (battle.rivalteam->empty()) throw RequestError::InvalidState;
    const bool isResuming = profile.resumedungeonid == kind && me.opponentId == opponent;
    if (!isResuming) {
        DiscardStaleBattle(client.server, me);
        if (profile.aggressionCount < 1) throw RequestError::InsufficientFunds;
        --profile.aggressionCount;
    }
    profile.resumedungeonid = kind;
    profile.resumedungeonteam = team;
    me.opponentId = opponent;
    battle.background = 1;
    battle.aggressionCount = profile.aggressionCount;
    battle.seed = GenerateSeed();
    battle.allianceSkills = client.server.alliances.GetMemberSkills(defender.Id());
    battle.ai = GetAISettings();
    client.Send(response, battle);
    if (!isResuming) AdvanceQuests(client.server, me, QuestType::enterPVP, 1);
}

void StartInvasion(Client& client, const C2SLobbyEnterAggressionRequest& request) {
    const Account& me = client.GetAccount();
    const bool isResuming = request.id.value_or("").empty();
    if (isResuming && me.profile.resumedungeonid != invasionMode) throw RequestError::InvalidState;
    const Account& defender = client.server.GetAccount(isResuming ? me.opponentId : request.id);
    if (HasShield(defender)) throw RequestError::TargetShielded;
    const bool isTarget = std::ranges::count(me.invasionTargetIds, defender.Id()) > 0;
    if (!isResuming && !(isTarget && CanBeInvaded(defender, me))) throw RequestError::InvalidState;
    EnterBattle(client, invasionMode, defender.Id(), defender, request.teamidx,
                kEnterAggressionResponse);
}

/// Ends the player's battle and returns its `opponentId`. Throws a `RequestError` if there is no
/// battle of this kind.
std::string EndBattle(Account& me, int32_t kind) {
    if (me.profile.resumedungeonid != kind) throw RequestError::InvalidState;
    me.profile.resumedungeonid = 0;
    return std::exchange(me.opponentId, {});
}

void ChangeTrophies(Account& account, int32_t change) {
    account.profile.trophies = std::max(0, account.profile.trophies + change);
}

void EndInvasion(Client& client, const C2SFinishAggressionRequest& request) {
    constexpr int32_t defeatTrophies = -5, defenceTrophies = 3, exp = 30;
    PracticeServer& server = client.server;
    Account& me = client.GetMutableAccount();
    const std::string opponent = EndBattle(me, invasionMode);
    // If the opponent no longer exists, the next line throws. The end of the battle is committed
    // first, so that it isn't rolled back.
    if (!server.accounts.Find(opponent)) server.Commit();
    Account& defender = server.accounts.Change(server.GetAccount(opponent).Id());
    const auto& data = Service<StaticDataContainer>();
    const bool isWon = request.finishStatus == NetFinishStatus::Win;

    MPFinishAggressionStruct response;
    response.reward.emplace();
    response.ruvoexps =
        ApplyBattleResult(me, me.profile.resumedungeonteam, request.hp, isWon ? exp : 0);
    int32_t change = isWon ? 0 : defeatTrophies;
    if (isWon) {
        const auto bonus = data.PVPBouns();
        const int32_t streak = me.profile.pvpWinCombos++;
        if (bonus.Count() > 0) change = bonus[std::min(streak, bonus.Count() - 1)];
        std::erase(me.invasionTargetIds, defender.Id());
        // The prize can't be coins, because the response has no field for the new balance.
        const MPItemInstance rewardItem{Def::LpPotion, 1, {}, {}};
        me.AddItem(rewardItem);
        response.reward->push_back(me.WithTotalQuantity(rewardItem));
        const int32_t playerLevels[] = {data.GetLevel(me.profile.exp, Def::ExpType::Player),
                                        data.GetLevel(defender.profile.exp, Def::ExpType::Player)};
        if (const auto captive =
                TryCapture(server, me, defender, GetTeamSlotUids(defender, 0),
                           data.GetPvpKidnapRate(playerLevels[0], playerLevels[1]))) {
            response.reward->push_back(*captive);
        }
    } else {
        me.profile.pvpWinCombos = 0;
    }
    ChangeTrophies(me, change);
    const int32_t defenderChange =
        isWon ? -std::min(change, defender.profile.trophies) : defenceTrophies;
    ChangeTrophies(defender, defenderChange);
    response.trophies = me.profile.trophies;
    response.winCombos = me.profile.pvpWinCombos;
    client.Send(kFinishAggressionResponse, response);
    if (isWon) AdvanceLevelQuests(server, me, *response.ruvoexps, exp);
    SendMail(server, defender,
             MakeMail("invaded/", {}, {std::to_string(defenderChange), *me.profile.alias}));
    for (const Account* const player : {&me, &defender}) SendAllianceTrophies(server, *player);
}

/// Returns the owner of a captive creature, or null if it is free.
const Account* FindOwner(const PracticeServer& server, const std::string& creatureUid) {
    for (const Account& owner : server.accounts.All()) {
        if (owner.captives.contains(creatureUid)) return &owner;
    }
    return nullptr;
}

const Account& GetHolder(const PracticeServer& server, const std::string& creatureUid) {
    const Account* const owner = FindOwner(server, creatureUid);
    if (!owner) throw RequestError::AlreadyFree;
    return server.GetAccount(owner->captives.at(creatureUid).holder);
}

void StartRescue(Client& client, const C2SEnterResqueRequest& request) {
    const Account& me = client.GetAccount();
    const bool isResuming = request.id.value_or("").empty();
    if (isResuming && me.profile.resumedungeonid != rescueMode) throw RequestError::InvalidState;
    const std::string creatureUid = isResuming ? me.opponentId : *request.id;
    const Account& holder = GetHolder(client.server, creatureUid);
    if (&holder == &me) throw RequestError::InvalidState;
    EnterBattle(client, rescueMode, creatureUid, holder, request.teamidx, kEnterResqueResponse);
}

void EndRescue(Client& client, const C2SFinishResqueRequest& request) {
    PracticeServer& server = client.server;
    Account& me = client.GetMutableAccount();
    const std::string creatureUid = EndBattle(me, rescueMode);
    client.Send(kFinishResqueResponse,
                MPFinishAggressionStruct{me.profile.pvpWinCombos, me.profile.trophies, {{}}, {{}}});
    if (request.finishStatus != NetFinishStatus::Win) return;
    if (const Account* const owner = FindOwner(server, creatureUid)) {
        server.accounts.Change(owner->Id()).captives[creatureUid].endTime = 0;
    }
    ReleaseExpiredCaptives(server);
}

/// Throws a `RequestError` if the dungeon has closed, if there is nobody left to fight, or if the
/// opponent now has a shield.
void RequireResumableBattle(PracticeServer& server, const Account& me) {
    const int32_t battle = me.profile.resumedungeonid;
    if (battle > 0) {
        GetOpenDungeonLevel(me, battle);
        return;
    }
    const Account& defender = battle == invasionMode ? server.GetAccount(me.opponentId)
                                                     : GetHolder(server, me.opponentId);
    if (FindAvailableFighters(defender, 0).empty()) throw RequestError::InvalidState;
    if (battle == invasionMode && HasShield(defender)) throw RequestError::TargetShielded;
}

}  // namespace

void DiscardStaleBattle(PracticeServer& server, Account& account) {
    if (account.profile.resumedungeonid == 0) return;
    try {
        GetFighters(account, account.profile.resumedungeonteam);
        RequireResumableBattle(server, account);
    } catch (const RequestError) {
        if (std::exchange(account.profile.resumedungeonid, 0) < 0) {
            int32_t& left = account.profile.aggressionCount;
            left = std::min(left + 1, GetMaxInvasions());
        }
        for (const int32_t boost : std::exchange(account.activeBoostIds, {})) {
            account.AddItem({boost, 1, {}, {}});
        }
    }
}

std::span<const RequestHandler> InvasionHandlers() {
    static constexpr RequestHandler handlers[] = {
        handlerFor<SearchTargets>, handlerFor<StartInvasion>, handlerFor<EndInvasion>,
        handlerFor<StartRescue>,   handlerFor<EndRescue>,
    };
    return handlers;
}

}  // namespace ruvo::practice
