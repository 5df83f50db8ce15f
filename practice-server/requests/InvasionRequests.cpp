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

bool CanBeInvaded(const Account& account, const Account& by) {
    // Players in the tutorial are protected, because they couldn't finish it after losing a
    // creature.
    return &account != &by && account.HasFinishedTutorial() && !HasShield(account) &&
           TeamScore(account) > 0;
}

MPAggressionStruct Target(PracticeServer& server, const Account& account, const Account& seenBy) {
    const MPFriendStruct card = MakePublicProfile(server, account, seenBy);
    const Alliance* const alliance = server.alliances.FindByMember(account.Id());
    return {card.uuid,       card.alias,  card.petid,
            card.teamscore,  card.trophy, alliance ? alliance->name : "",
            card.playerTitle};
}

/// Selects random players as targets for an invasion. Players who weren't shown before come first.
void PickTargets(const PracticeServer& server, Account& me) {
    const std::vector<std::string> shown = std::exchange(me.targets, {});
    for (const Account& other : server.accounts.All()) {
        if (CanBeInvaded(other, me)) me.targets.push_back(other.Id());
    }
    for (std::size_t i = me.targets.size(); i > 1; --i) {
        std::swap(me.targets[i - 1],
                  me.targets[static_cast<std::size_t>(RandomInt(static_cast<int32_t>(i)))]);
    }
    std::ranges::stable_partition(
        me.targets, [&](const std::string& id) { return std::ranges::count(shown, id) == 0; });
    const std::size_t places = Service<StaticDataContainer>().PvpMapLocGroup().size();
    if (me.targets.size() > places) me.targets.resize(places);
}

void SearchTargets(Client& client, const C2SLobbySearchAggressionRequest& request) {
    Account& me = client.MutableMe();
    if (request.refresh) {
        const auto isNew = [&](const Account& other) {
            return CanBeInvaded(other, me) && std::ranges::count(me.targets, other.Id()) == 0;
        };
        if (std::ranges::none_of(client.server.accounts.All(), isNew))
            throw RequestError::NobodyElse;
        me.Pay({.gems = Def::GetSearchCost()});
    }
    std::erase_if(me.targets, [&](const std::string& id) {
        const Account* const other = client.server.accounts.Find(id);
        return !other || !CanBeInvaded(*other, me);
    });
    if (request.refresh || me.targets.empty()) PickTargets(client.server, me);
    MPLobbySearchAggressionStruct response{{{}}, me.profile.gems};
    for (const std::string& id : me.targets) {
        response.rival->push_back(Target(client.server, *client.server.accounts.Find(id), me));
    }
    client.Send(kSearchAggressionResponse, response);
}

/// Starts an invasion or a rescue, or resumes an interrupted one.
void EnterBattle(Client& client, int32_t kind, const std::string& opponent, const Account& defender,
                 int32_t team, InnerGamePacketType response) {
    Account& me = client.MutableMe();
    MPProfile& profile = me.profile;
    GetFighters(me, team);
    MPLobbyEnterAggressionStruct battle;
    battle.rivalteam = FindFighters(defender, 0);
    if (battle.rivalteam->empty()) throw RequestError::NotNow;
    const bool isBack = profile.resumedungeonid == kind && me.opponent == opponent;
    if (!isBack) {
        DiscardStaleBattle(client.server, me);
        if (profile.aggressionCount < 1) throw RequestError::TooPoor;
        --profile.aggressionCount;
    }
    profile.resumedungeonid = kind;
    profile.resumedungeonteam = team;
    me.opponent = opponent;
    battle.background = 1;
    battle.aggressionCount = profile.aggressionCount;
    battle.seed = NewSeed();
    battle.allianceSkills = client.server.alliances.SkillsOf(defender.Id());
    battle.ai = GetAISettings();
    client.Send(response, battle);
    if (!isBack) AdvanceQuests(client.server, me, QuestType::enterPVP, 1);
}

void Invade(Client& client, const C2SLobbyEnterAggressionRequest& request) {
    const Account& me = client.Me();
    const bool goesOn = request.id.value_or("").empty();
    if (goesOn && me.profile.resumedungeonid != invasionMode) throw RequestError::NotNow;
    const Account& defender = client.server.GetPlayer(goesOn ? me.opponent : request.id);
    if (HasShield(defender)) throw RequestError::Shielded;
    const bool isTarget = std::ranges::count(me.targets, defender.Id()) > 0;
    if (!goesOn && !(isTarget && CanBeInvaded(defender, me))) throw RequestError::NotNow;
    EnterBattle(client, invasionMode, defender.Id(), defender, request.teamidx,
                kEnterAggressionResponse);
}

/// Ends the player's battle and returns the opponent. Throws a `RequestError` if there is no battle
/// of this kind.
std::string EndBattle(Account& me, int32_t kind) {
    if (me.profile.resumedungeonid != kind) throw RequestError::NotNow;
    me.profile.resumedungeonid = 0;
    return std::exchange(me.opponent, {});
}

void ChangeTrophies(Account& account, int32_t change) {
    account.profile.trophies = std::max(0, account.profile.trophies + change);
}

void EndInvasion(Client& client, const C2SFinishAggressionRequest& request) {
    constexpr int32_t defeat = -5, defence = 3, exp = 30;
    PracticeServer& server = client.server;
    Account& me = client.MutableMe();
    const std::string opponent = EndBattle(me, invasionMode);
    // If the opponent no longer exists, the next line throws. The end of the battle is committed
    // first, so that it isn't rolled back.
    if (!server.accounts.Find(opponent)) server.Commit();
    Account& defender = server.accounts.Change(server.GetPlayer(opponent).Id());
    const auto& data = Service<StaticDataContainer>();
    const bool isWon = request.win == NetFinishStatus::Win;

    MPFinishAggressionStruct response;
    response.reward.emplace();
    response.ruvoexps =
        ApplyBattleResult(me, me.profile.resumedungeonteam, request.hp, isWon ? exp : 0);
    int32_t change = isWon ? 0 : defeat;
    if (isWon) {
        const auto bonus = data.PVPBouns();
        const int32_t streak = me.profile.pvpWinCombos++;
        if (bonus.Count() > 0) change = bonus[std::min(streak, bonus.Count() - 1)];
        std::erase(me.targets, defender.Id());
        // The prize can't be coins, because the response has no field for the new balance.
        const MPItemInstance prize{Def::LpPotion, 1, {}, {}};
        me.AddItem(prize);
        response.reward->push_back(me.WithTotalQuantity(prize));
        const int32_t levels[] = {data.GetLevel(me.profile.exp, Def::ExpType::Player),
                                  data.GetLevel(defender.profile.exp, Def::ExpType::Player)};
        if (const auto captive = TryCapture(server, me, defender, TeamMembers(defender, 0),
                                            data.GetPvpKidnapRate(levels[0], levels[1]))) {
            response.reward->push_back(*captive);
        }
    } else {
        me.profile.pvpWinCombos = 0;
    }
    ChangeTrophies(me, change);
    const int32_t defendersChange = isWon ? -std::min(change, defender.profile.trophies) : defence;
    ChangeTrophies(defender, defendersChange);
    response.trophies = me.profile.trophies;
    response.winCombos = me.profile.pvpWinCombos;
    client.Send(kFinishAggressionResponse, response);
    if (isWon) AdvanceLevelQuests(server, me, *response.ruvoexps, exp);
    SendMail(server, defender,
             MakeMail("invaded/", {}, {std::to_string(defendersChange), *me.profile.alias}));
    for (const Account* const player : {&me, &defender}) SendAllianceTrophies(server, *player);
}

/// Returns the owner of a captive creature, or null if it is free.
const Account* FindOwner(const PracticeServer& server, const std::string& creature) {
    for (const Account& owner : server.accounts.All()) {
        if (owner.captives.contains(creature)) return &owner;
    }
    return nullptr;
}

const Account& GetHolder(const PracticeServer& server, const std::string& creature) {
    const Account* const owner = FindOwner(server, creature);
    if (!owner) throw RequestError::AlreadyFree;
    return server.GetPlayer(owner->captives.at(creature).holder);
}

void Rescue(Client& client, const C2SEnterResqueRequest& request) {
    const Account& me = client.Me();
    const bool goesOn = request.id.value_or("").empty();
    if (goesOn && me.profile.resumedungeonid != rescueMode) throw RequestError::NotNow;
    const std::string creature = goesOn ? me.opponent : *request.id;
    const Account& holder = GetHolder(client.server, creature);
    if (&holder == &me) throw RequestError::NotNow;
    EnterBattle(client, rescueMode, creature, holder, request.teamidx, kEnterResqueResponse);
}

void EndRescue(Client& client, const C2SFinishResqueRequest& request) {
    PracticeServer& server = client.server;
    Account& me = client.MutableMe();
    const std::string creature = EndBattle(me, rescueMode);
    client.Send(kFinishResqueResponse,
                MPFinishAggressionStruct{me.profile.pvpWinCombos, me.profile.trophies, {{}}, {{}}});
    if (request.win != NetFinishStatus::Win) return;
    if (const Account* const owner = FindOwner(server, creature)) {
        server.accounts.Change(owner->Id()).captives[creature].endTime = 0;
    }
    FreeExpiredCaptives(server);
}

/// Throws a `RequestError` if there is nobody left to fight, or if the opponent now has a shield.
void CheckEnemies(PracticeServer& server, const Account& me) {
    const int32_t battle = me.profile.resumedungeonid;
    if (battle > 0) {
        GetOpenLevel(me, battle);
        return;
    }
    const Account& defender =
        battle == invasionMode ? server.GetPlayer(me.opponent) : GetHolder(server, me.opponent);
    if (FindFighters(defender, 0).empty()) throw RequestError::NotNow;
    if (battle == invasionMode && HasShield(defender)) throw RequestError::Shielded;
}

}  // namespace

void DiscardStaleBattle(PracticeServer& server, Account& account) {
    if (account.profile.resumedungeonid == 0) return;
    try {
        GetFighters(account, account.profile.resumedungeonteam);
        CheckEnemies(server, account);
    } catch (const RequestError) {
        if (std::exchange(account.profile.resumedungeonid, 0) < 0) {
            int32_t& left = account.profile.aggressionCount;
            left = std::min(left + 1, MaxInvasions());
        }
        for (const int32_t boost : std::exchange(account.boosts, {})) {
            account.AddItem({boost, 1, {}, {}});
        }
    }
}

std::span<const RequestHandler> InvasionHandlers() {
    static constexpr RequestHandler handlers[] = {
        handlerFor<SearchTargets>, handlerFor<Invade>,    handlerFor<EndInvasion>,
        handlerFor<Rescue>,        handlerFor<EndRescue>,
    };
    return handlers;
}

}  // namespace ruvo::practice
