#include "wire/messages/AccountRequests.h"

#include <algorithm>

#include "base/LowerCase.h"
#include "base/Numbers.h"
#include "base/OneLine.h"
#include "base/Services.h"
#include "base/Text.h"
#include "definitions/Formulas.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Items.h"
#include "practice-server/requests/Requests.h"

namespace ruvo::practice {

namespace {

/// The maximum length of texts that players don't type, such as device IDs.
constexpr int maxTextLength = 200;

std::string CheckDevice(const NullableText& id) {
    const std::string device = RepairUtf8(id.value_or(""));
    if (device.empty() || Utf16Length(device) > maxTextLength) throw RequestError::UnknownAccount;
    return device;
}

/// On a new day, restores the player's invasions and adds a mail with the daily reward.
std::optional<MPMail> GrantDailyReward(Account& account) {
    const auto& data = Service<StaticDataContainer>();
    const auto gifts = data.GetDailyRewardData();
    if (account.rewardDay == Today()) return std::nullopt;
    account.rewardDay = Today();
    account.profile.aggressionCount = MaxInvasions();
    if (gifts.Count() == 0) return std::nullopt;
    const int index = account.rewards++ % gifts.Count();
    return account.profile.mails->emplace_back(
        MakeMail("daily_reward_",
                 MakeItems(gifts[index].itemid, gifts[index].quantity, *account.profile.alias),
                 {std::to_string(index + 1)}));
}

/// Sends the player's data. This is the first message after a login.
void SendProfile(Client& client) {
    const PracticeServer& server = client.server;
    const Account& me = client.Me();
    MPProfile profile = me.profile;
    profile.serverTimeStamp = static_cast<int32_t>(Now());
    profile.playerTitle = me.Title();
    profile.questEvent = VisibleQuests(me, *me.profile.questEvent);
    profile.conditionalDungeons = AvailableEvents(me);
    profile.rankingHistory = Standings(server, me);
    AddAlliance(server, profile);
    for (const auto& [id, relationship] : me.relationships) {
        if (const Account* const other = server.accounts.Find(id)) {
            profile.friends->push_back(MakePublicProfile(server, *other, me));
        }
    }
    client.Send(InnerGamePacketType::kAccountReceived, profile);
}

void CompleteLogin(Client& client, Account& account) {
    PracticeServer& server = client.server;
    account.lastLogin = Now();
    const std::optional<MPMail> gift = GrantDailyReward(account);
    RefreshQuests(account);
    std::erase_if(*account.profile.mails,
                  [](const MPMail& mail) { return mail.expiredate <= Now(); });
    server.LogIn(client, account);
    SendProfile(client);
    // Sent separately, because the client shows the daily reward only when it receives a new mail.
    if (gift) client.Send(InnerGamePacketType::kMailListResponse, *gift);
    NotifyFriends(server, account, true);
}

/// Renames the player. Also changes the owner's name in all creatures, because the alliance's nests
/// show it for eggs.
void Rename(Account& account, const std::string& name) {
    account.profile.alias = name;
    for (auto& ruvo : *account.profile.ruvos) ruvo->firstOwnerAlias = name;
}

/// Creates an account. If the device missed the response to its first request, renames and returns
/// the untouched account from that request instead.
Account& GetOrCreateAccount(Accounts& accounts, const std::string& device,
                            const std::string& name) {
    const auto all = accounts.All();
    const auto unheard = std::ranges::find_if(all, [&](const Account& account) {
        return account.isUntouched && account.device == device;
    });
    if (unheard == all.end()) {
        Account& made = accounts.Create(device, name);
        made.isUntouched = true;
        return made;
    }
    Account& known = accounts.Change((*unheard).Id());
    Rename(known, name);
    return known;
}

void CreateAccount(Client& client, const C2SCreateAccount& request) {
    const std::string device = CheckDevice(request.deviceid);
    CompleteLogin(client,
                  GetOrCreateAccount(client.server.accounts, device, CheckName(request.alias)));
}

/// Returns whether the password can move the account to another device. Players see only the expiry
/// date, so the password is valid until that day has ended in all time zones.
bool IsPasswordValid(const Account& account) {
    constexpr int64_t maxTimeZoneOffset = 12 * secondsPerHour;
    const int64_t dateEnd = (account.passwordExpires / secondsPerDay + 1) * secondsPerDay;
    return !account.oneTimePassword.empty() && Now() < dateEnd + maxTimeZoneOffset;
}

/// Moves the account to another device. Throws a `RequestError` if the password is wrong.
void Move(PracticeServer& server, Account& account, const std::string& device,
          const std::string& password) {
    // Enough for players who misread their notes, but too few to guess the password.
    constexpr int32_t maxTries = 100;
    const bool isLast = password == account.oneTimePassword;
    // The current device can always return with its latest passwords: the player may have used
    // another account there, or the response to the last login may have been lost.
    if (account.device == device && (isLast || password == account.formerPassword)) return;
    if (isLast && IsPasswordValid(account) && account.wrongPasswords < maxTries) {
        account.passwordExpires = 0;
        account.device = device;
        return;
    }
    ++account.wrongPasswords;
    server.Commit();
    throw RequestError::WrongPassword;
}

/// Rejects a reconnect if another device has signed in since the client's login.
void CheckReconnect(const Account& account, const std::string& device, int64_t since) {
    if (account.device != device || account.signedIn > since) throw RequestError::SignedInElsewhere;
}

void LogIn(Client& client, const C2SLoginAgain& request) {
    const std::string device = CheckDevice(request.deviceid);
    const std::string written = request.otp.value_or("");
    const std::string password = ToLowerCase(Trim(written));
    // Clients omit the password only for their own account. A blank one was typed by the player, so
    // it is wrong.
    if (password.empty() && !written.empty()) throw RequestError::WrongPassword;
    Accounts& accounts = client.server.accounts;
    const Account* const known = accounts.Find(request.uuid.value_or(""));
    if (!known) throw password.empty() ? RequestError::UnknownAccount : RequestError::UnknownPlayer;
    Account& account = accounts.Change(known->Id());
    const bool isReturn = request.since > 0;
    if (isReturn) {
        CheckReconnect(account, device, request.since);
    } else if (!password.empty()) {
        Move(client.server, account, device, password);
    } else if (account.device != device) {
        throw RequestError::UnknownAccount;
    }
    if (!isReturn) account.signedIn = Now();
    DiscardStaleBattle(client.server, account);
    CompleteLogin(client, account);
}

void MakePassword(Client& client, const C2SRequestOTP&) {
    constexpr std::size_t length = 8;
    Account& me = client.MutableMe();
    // A valid password stays the same, because the player may have noted it down.
    if (!IsPasswordValid(me)) {
        me.formerPassword = std::exchange(me.oneTimePassword, RandomId(length));
    }
    me.passwordExpires = Now() + secondsPerDay;
    me.wrongPasswords = 0;
    client.Send(InnerGamePacketType::kAccountGenerateOTPReceived,
                MP_OTP{me.oneTimePassword, me.passwordExpires});
}

void EditTeams(Client& client, const C2STeamEdit& request) {
    constexpr std::size_t maxTeams = 5, places = 3;
    Account& me = client.MutableMe();
    if (!request.team || request.team->size() > maxTeams) throw RequestError::BadTeam;
    std::vector<MPTeamStruct> teams;
    for (const C2STeamEditTeam& team : *request.team) {
        MPTeamStruct& edited = teams.emplace_back();
        const std::string name = RepairUtf8(team.teamname.value_or(""));
        if (Utf16Length(name) > maxTextLength || ToOneLine(name) != name)
            throw RequestError::BadTeam;
        edited.teamname = name;
        edited.uids.emplace();
        if (!team.uid || team.uid->size() > places) throw RequestError::BadTeam;
        for (const NullableText& uid : *team.uid) {
            const std::string member = uid.value_or("");
            const bool isTwice = std::ranges::count(*edited.uids, member) > 0;
            if (!member.empty() && (isTwice || !me.FindRuvo(member))) throw RequestError::BadTeam;
            edited.uids->push_back(member);
        }
    }
    me.profile.teams = std::move(teams);
    client.Send(InnerGamePacketType::kAccountTeamEdit);
}

void ChangeName(Client& client, const C2SChangeName& request) {
    Rename(client.MutableMe(), CheckName(request.alias));
    client.Send(InnerGamePacketType::kAccountChangeNameReceived);
    SendNewName(client.server, client.Me());
}

void UpdateTutorialStep(Client& client, const C2STutorialUpdateRequest& request) {
    Account& me = client.MutableMe();
    const bool wasFinished = me.HasFinishedTutorial();
    // The step never decreases, because players could otherwise get the tutorial's gifts again.
    me.profile.tutorialStep = std::max(me.profile.tutorialStep, request.id);
    if (!wasFinished && me.HasFinishedTutorial()) {
        client.Send(InnerGamePacketType::kConditionalDungeonUpdate,
                    MPConditionalDungeonUpdateData{AvailableEvents(me)});
    }
}

}  // namespace

std::string CheckName(const NullableText& name) {
    constexpr int maxNameLength = 32;
    const std::string checked = RepairUtf8(name.value_or(""));
    const bool isName = HasVisibleCharacters(checked) && ToOneLine(checked) == checked;
    if (!isName || Utf16Length(checked) > maxNameLength) throw RequestError::BadName;
    return checked;
}

void StartNewDay(const Client& client) {
    if (client.Me().rewardDay == Today()) return;
    Account& me = client.MutableMe();
    const std::optional<MPMail> gift = GrantDailyReward(me);
    RefreshQuests(me);
    SendQuests(client.server, me, *me.profile.questEvent);
    SendInvasionsLeft(client.server, me);
    if (gift) client.server.SendTo(me.Id(), InnerGamePacketType::kMailListResponse, *gift);
}

std::span<const RequestHandler> AccountHandlers() {
    static constexpr RequestHandler handlers[] = {
        handlerFor<CreateAccount>, handlerFor<LogIn>,      handlerFor<MakePassword>,
        handlerFor<EditTeams>,     handlerFor<ChangeName>, handlerFor<UpdateTutorialStep>,
    };
    return handlers;
}

}  // namespace ruvo::practice
