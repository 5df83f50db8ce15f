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

constexpr auto invasion = static_cast<int32_t>(Def::ResumeDungeonMode::Aggression);
constexpr auto rescue = static_cast<int32_t>(Def::ResumeDungeonMode::Resque);

bool HasShield(const Account& account) {
    return account.profile.shieldTimeStamp > Now();
}

bool CanBeInvaded(const Account& account, const Account& by) {
    // Who loses a creature before the first battles can't go on.
    return &account != &by && account.HasFinishedTutorial() && !HasShield(account) &&
           TeamScore(account) > 0;
}

MPAggressionStruct Target(PracticeServer& server, const Account& account, const Account& seenBy) {
    const MPFriendStruct card = Card(server, account, seenBy);
    const Alliance* const alliance = server.alliances.FindOfMember(account.Id());
    return {card.uuid,       card.alias,  card.petid,
            card.teamscore,  card.trophy, alliance ? alliance->name : "",
            card.playerTitle};
}

/// Each search that is paid for draws new players.
void DrawTargets(const PracticeServer& server, Account& me) {
    const std::vector<std::string> shown = std::exchange(me.targets, {});
    for (const Account& other : server.accounts.All()) {
        if (CanBeInvaded(other, me)) me.targets.push_back(other.Id());
    }
    for (std::size_t i = me.targets.size(); i > 1; --i) {
        std::swap(me.targets[i - 1],
                  me.targets[static_cast<std::size_t>(Chance(static_cast<int32_t>(i)))]);
    }
    std::ranges::stable_partition(
        me.targets, [&](const std::string& id) { return std::ranges::count(shown, id) == 0; });
    const std::size_t places = Service<StaticDataContainer>().PvpMapLocGroup().size();
    if (me.targets.size() > places) me.targets.resize(places);
}

void SearchVictim(Client& client, const C2SLobbySearchAggressionRequest& request) {
    Account& me = client.ChangeMe();
    if (request.refresh) {
        const auto isNew = [&](const Account& other) {
            return CanBeInvaded(other, me) && std::ranges::count(me.targets, other.Id()) == 0;
        };
        if (std::ranges::none_of(client.server.accounts.All(), isNew)) throw Refusal::NobodyElse;
        me.Pay({.gems = Def::GetSearchCost()});
    }
    std::erase_if(me.targets, [&](const std::string& id) {
        const Account* const other = client.server.accounts.Find(id);
        return !other || !CanBeInvaded(*other, me);
    });
    if (request.refresh || me.targets.empty()) DrawTargets(client.server, me);
    MPLobbySearchAggressionStruct answer{{{}}, me.profile.gems};
    for (const std::string& id : me.targets) {
        answer.rival->push_back(Target(client.server, *client.server.accounts.Find(id), me));
    }
    client.Send(kSearchAggressionResponse, answer);
}

/// An invasion or a rescue begins, or goes on after it was cut off.
void EnterAgainst(Client& client, int32_t kind, const std::string& opponent,
                  const Account& defender, int32_t team, InnerGamePacketType answer) {
    Account& me = client.ChangeMe();
    MPProfile& profile = me.profile;
    Fighters(me, team);
    MPLobbyEnterAggressionStruct battle;
    battle.rivalteam = FindFighters(defender, 0);
    if (battle.rivalteam->empty()) throw Refusal::NotNow;
    const bool isBack = profile.resumedungeonid == kind && me.opponent == opponent;
    if (!isBack) {
        DropLostBattle(client.server, me);
        if (profile.aggressionCount < 1) throw Refusal::TooPoor;
        --profile.aggressionCount;
    }
    profile.resumedungeonid = kind;
    profile.resumedungeonteam = team;
    me.opponent = opponent;
    battle.background = 1;
    battle.aggressionCount = profile.aggressionCount;
    battle.seed = NewSeed();
    battle.allianceSkills = client.server.alliances.SkillsOf(defender.Id());
    battle.ai = ComputerPlayer();
    client.Send(answer, battle);
    if (!isBack) AdvanceQuests(client.server, me, QuestType::enterPVP, 1);
}

void Invade(Client& client, const C2SLobbyEnterAggressionRequest& request) {
    const Account& me = client.Me();
    const bool goesOn = request.id.value_or("").empty();
    if (goesOn && me.profile.resumedungeonid != invasion) throw Refusal::NotNow;
    const Account& defender = client.server.FindPlayer(goesOn ? me.opponent : request.id);
    if (HasShield(defender)) throw Refusal::Shielded;
    const bool isTarget = std::ranges::count(me.targets, defender.Id()) > 0;
    if (!goesOn && !(isTarget && CanBeInvaded(defender, me))) throw Refusal::NotNow;
    EnterAgainst(client, invasion, defender.Id(), defender, request.teamidx,
                 kEnterAggressionResponse);
}

/// Ends the battle in which the player is; refuses when it is another one.
std::string Leave(Account& me, int32_t kind) {
    if (me.profile.resumedungeonid != kind) throw Refusal::NotNow;
    me.profile.resumedungeonid = 0;
    return std::exchange(me.opponent, {});
}

void ChangeTrophies(Account& account, int32_t change) {
    account.profile.trophies = std::max(0, account.profile.trophies + change);
}

void EndInvasion(Client& client, const C2SFinishAggressionRequest& request) {
    constexpr int32_t defeat = -5, defence = 3, exp = 30;
    PracticeServer& server = client.server;
    Account& me = client.ChangeMe();
    const std::string opponent = Leave(me, invasion);
    // The battle is over even when the opponent is gone.
    if (!server.accounts.Find(opponent)) server.Keep();
    Account& defender = server.accounts.Change(server.FindPlayer(opponent).Id());
    const auto& data = Service<StaticDataContainer>();
    const bool isWon = request.win == NetFinishStatus::Win;

    MPFinishAggressionStruct answer;
    answer.reward.emplace();
    answer.ruvoexps = EndFight(me, me.profile.resumedungeonteam, request.hp, isWon ? exp : 0);
    int32_t change = isWon ? 0 : defeat;
    if (isWon) {
        const auto bonus = data.PVPBouns();
        const int32_t streak = me.profile.pvpWinCombos++;
        if (bonus.Count() > 0) change = bonus[std::min(streak, bonus.Count() - 1)];
        std::erase(me.targets, defender.Id());
        // No coins: the answer has no place for the new balance.
        const MPItemInstance prize{Def::LpPotion, 1, {}, {}};
        me.Take(prize);
        answer.reward->push_back(me.Held(prize));
        const int32_t levels[] = {data.GetLevel(me.profile.exp, Def::ExpType::Player),
                                  data.GetLevel(defender.profile.exp, Def::ExpType::Player)};
        if (const auto captive = Capture(server, me, defender, TeamMembers(defender, 0),
                                         data.GetPvpKidnapRate(levels[0], levels[1]))) {
            answer.reward->push_back(*captive);
        }
    } else {
        me.profile.pvpWinCombos = 0;
    }
    ChangeTrophies(me, change);
    const int32_t defendersChange = isWon ? -std::min(change, defender.profile.trophies) : defence;
    ChangeTrophies(defender, defendersChange);
    answer.trophies = me.profile.trophies;
    answer.winCombos = me.profile.pvpWinCombos;
    client.Send(kFinishAggressionResponse, answer);
    if (isWon) CountLevels(server, me, *answer.ruvoexps, exp);
    SendMail(server, defender,
             MakeMail("invaded/", {}, {std::to_string(defendersChange), *me.profile.alias}));
    for (const Account* const player : {&me, &defender}) ShowAllianceTrophies(server, *player);
}

/// None when the creature isn't in jail.
const Account* FindOwner(const PracticeServer& server, const std::string& creature) {
    for (const Account& owner : server.accounts.All()) {
        if (owner.captives.contains(creature)) return &owner;
    }
    return nullptr;
}

const Account& FindHolder(const PracticeServer& server, const std::string& creature) {
    const Account* const owner = FindOwner(server, creature);
    if (!owner) throw Refusal::AlreadyFree;
    return server.FindPlayer(owner->captives.at(creature).holder);
}

void Rescue(Client& client, const C2SEnterResqueRequest& request) {
    const Account& me = client.Me();
    const bool goesOn = request.id.value_or("").empty();
    if (goesOn && me.profile.resumedungeonid != rescue) throw Refusal::NotNow;
    const std::string creature = goesOn ? me.opponent : *request.id;
    const Account& holder = FindHolder(client.server, creature);
    if (&holder == &me) throw Refusal::NotNow;
    EnterAgainst(client, rescue, creature, holder, request.teamidx, kEnterResqueResponse);
}

void EndRescue(Client& client, const C2SFinishResqueRequest& request) {
    PracticeServer& server = client.server;
    Account& me = client.ChangeMe();
    const std::string creature = Leave(me, rescue);
    client.Send(kFinishResqueResponse,
                MPFinishAggressionStruct{me.profile.pvpWinCombos, me.profile.trophies, {{}}, {{}}});
    if (request.win != NetFinishStatus::Win) return;
    if (const Account* const owner = FindOwner(server, creature)) {
        server.accounts.Change(owner->Id()).captives[creature].endTime = 0;
    }
    FreeCaptives(server);
}

/// Refuses when there is nobody left to fight, or a shield is up by now.
void CheckEnemies(PracticeServer& server, const Account& me) {
    const int32_t battle = me.profile.resumedungeonid;
    if (battle > 0) {
        FindLevel(me, battle);
        return;
    }
    const Account& defender =
        battle == invasion ? server.FindPlayer(me.opponent) : FindHolder(server, me.opponent);
    if (FindFighters(defender, 0).empty()) throw Refusal::NotNow;
    if (battle == invasion && HasShield(defender)) throw Refusal::Shielded;
}

}  // namespace

void DropLostBattle(PracticeServer& server, Account& account) {
    if (account.profile.resumedungeonid == 0) return;
    try {
        Fighters(account, account.profile.resumedungeonteam);
        CheckEnemies(server, account);
    } catch (const Refusal) {
        if (std::exchange(account.profile.resumedungeonid, 0) < 0) {
            int32_t& left = account.profile.aggressionCount;
            left = std::min(left + 1, MostInvasions());
        }
        for (const int32_t boost : std::exchange(account.boosts, {})) {
            account.Take({boost, 1, {}, {}});
        }
    }
}

std::span<const RequestRow> InvasionRows() {
    static constexpr RequestRow rows[] = {
        rowOf<SearchVictim>, rowOf<Invade>, rowOf<EndInvasion>, rowOf<Rescue>, rowOf<EndRescue>,
    };
    return rows;
}

}  // namespace ruvo::practice
