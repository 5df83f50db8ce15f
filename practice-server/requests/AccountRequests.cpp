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

std::string ValidateDeviceId(const NullableText& id) {
    const std::string deviceId = RepairUtf8(id.value_or(""));
    if (deviceId.empty() || Utf16Length(deviceId) > maxTextLength)
        throw RequestError::UnknownAccount;
    return deviceId;
}

/// On a new day, restores the player's invasions and adds a mail with the daily reward.
std::optional<MPMail> GrantDailyReward(Account& account) {
    const auto& data = Service<StaticDataContainer>();
    const auto dailyRewards = data.GetDailyRewardData();
    if (account.lastRewardDay == GetCurrentDay()) return std::nullopt;
    account.lastRewardDay = GetCurrentDay();
    account.profile.aggressionCount = GetMaxInvasions();
    if (dailyRewards.Count() == 0) return std::nullopt;
    const int index = account.rewards++ % dailyRewards.Count();
    return account.profile.mails->emplace_back(MakeMail(
        "daily_reward_",
        MakeItems(dailyRewards[index].itemid, dailyRewards[index].quantity, *account.profile.alias),
        {std::to_string(index + 1)}));
}

/// Sends the player's data. This is the first message after a login.
void SendProfile(Client& client) {
    const PracticeServer& server = client.server;
    const Account& me = client.GetAccount();
    MPProfile profile = me.profile;
    profile.serverTimeStamp = static_cast<int32_t>(Now());
    profile.playerTitle = me.Title();
    profile.questEvent = GetVisibleQuests(me, *me.profile.questEvent);
    profile.conditionalDungeons = GetAvailableEvents(me);
    profile.rankingHistory = GetContestStandings(server, me);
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
    account.lastLoginTime = Now();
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
void RenamePlayer(Account& account, const std::string& name) {
    account.profile.alias = name;
    for (auto& ruvo : *account.profile.ruvos) ruvo->firstOwnerAlias = name;
}

/// Creates an account. If the device missed the response to its first request, renames and returns
/// the untouched account from that request instead.
Account& GetOrCreateAccount(Accounts& accounts, const std::string& deviceId,
                            const std::string& name) {
    const auto all = accounts.All();
    const auto untouched = std::ranges::find_if(all, [&](const Account& account) {
        return account.isUntouched && account.deviceId == deviceId;
    });
    if (untouched == all.end()) {
        Account& account = accounts.Create(deviceId, name);
        account.isUntouched = true;
        return account;
    }
    Account& account = accounts.Change((*untouched).Id());
    RenamePlayer(account, name);
    return account;
}

void CreateAccount(Client& client, const C2SCreateAccount& request) {
    const std::string deviceId = ValidateDeviceId(request.deviceid);
    CompleteLogin(
        client, GetOrCreateAccount(client.server.accounts, deviceId, ValidateName(request.alias)));
}

/// Returns whether the password exists, is unused and hasn't expired. Players see only the expiry
/// date, so the password is valid until that day has ended in all time zones.
bool IsPasswordValid(const Account& account) {
    constexpr int64_t maxTimeZoneOffset = 12 * secondsPerHour;
    const int64_t dateEnd = (account.displayedPasswordExpiry / secondsPerDay + 1) * secondsPerDay;
    return !account.oneTimePassword.empty() && Now() < dateEnd + maxTimeZoneOffset;
}

/// Moves the account to another device. Throws a `RequestError` if the password is wrong or no
/// longer valid.
void Move(PracticeServer& server, Account& account, const std::string& deviceId,
          const std::string& password) {
    // Enough for players who misread their notes, but too few to guess the password.
    constexpr int32_t maxAttempts = 100;
    const bool isLast = password == account.oneTimePassword;
    // The current device can always return with its latest passwords: the player may have used
    // another account there, or the response to the last login may have been lost.
    if (account.deviceId == deviceId && (isLast || password == account.previousPassword)) return;
    if (isLast && IsPasswordValid(account) && account.wrongPasswordCount < maxAttempts) {
        account.displayedPasswordExpiry = 0;
        account.deviceId = deviceId;
        return;
    }
    ++account.wrongPasswordCount;
    server.Commit();
    throw RequestError::WrongPassword;
}

/// Rejects a reconnect if another device has signed in since the client's login.
void CheckReconnect(const Account& account, const std::string& deviceId, int64_t loginTime) {
    if (account.deviceId != deviceId || account.sessionStartTime > loginTime)
        throw RequestError::SignedInElsewhere;
}

void LogIn(Client& client, const C2SLoginOrReconnect& request) {
    const std::string deviceId = ValidateDeviceId(request.deviceid);
    const std::string enteredPassword = request.otp.value_or("");
    const std::string password = ToAsciiLowerCase(Trim(enteredPassword));
    // Clients omit the password only for their own account. A blank one was typed by the player, so
    // it is wrong.
    if (password.empty() && !enteredPassword.empty()) throw RequestError::WrongPassword;
    Accounts& accounts = client.server.accounts;
    const Account* const existingAccount = accounts.Find(request.uuid.value_or(""));
    if (!existingAccount)
        throw password.empty() ? RequestError::UnknownAccount : RequestError::UnknownPlayer;
    Account& account = accounts.Change(existingAccount->Id());
    const bool isReconnect = request.signInTime > 0;
    if (isReconnect) {
        CheckReconnect(account, deviceId, request.signInTime);
    } else if (!password.empty()) {
        Move(client.server, account, deviceId, password);
    } else if (account.deviceId != deviceId) {
        throw RequestError::UnknownAccount;
    }
    if (!isReconnect) account.sessionStartTime = Now();
    DiscardStaleBattle(client.server, account);
    CompleteLogin(client, account);
}

void MakePassword(Client& client, const C2SRequestOTP&) {
    constexpr std::size_t length = 8;
    Account& me = client.GetMutableAccount();
    // A valid password stays the same, because the player may have noted it down.
    if (!IsPasswordValid(me)) {
        me.previousPassword = std::exchange(me.oneTimePassword, GenerateSecureId(length));
    }
    me.displayedPasswordExpiry = Now() + secondsPerDay;
    me.wrongPasswordCount = 0;
    client.Send(InnerGamePacketType::kAccountGenerateOTPReceived,
                MP_OTP{me.oneTimePassword, me.displayedPasswordExpiry});
}

void EditTeams(Client& client, const C2STeamEdit& request) {
    constexpr std::size_t maxTeams = 5, maxMembers = 3;
    Account& me = client.GetMutableAccount();
    if (!request.team || request.team->size() > maxTeams) throw RequestError::InvalidTeam;
    std::vector<MPTeamStruct> teams;
    for (const C2STeamEditTeam& team : *request.team) {
        MPTeamStruct& newTeam = teams.emplace_back();
        const std::string name = RepairUtf8(team.teamname.value_or(""));
        if (Utf16Length(name) > maxTextLength || ToOneLine(name) != name)
            throw RequestError::InvalidTeam;
        newTeam.teamname = name;
        newTeam.uids.emplace();
        if (!team.creatureUids || team.creatureUids->size() > maxMembers)
            throw RequestError::InvalidTeam;
        for (const NullableText& uid : *team.creatureUids) {
            const std::string member = uid.value_or("");
            const bool isDuplicate = std::ranges::count(*newTeam.uids, member) > 0;
            if (!member.empty() && (isDuplicate || !me.FindRuvo(member)))
                throw RequestError::InvalidTeam;
            newTeam.uids->push_back(member);
        }
    }
    me.profile.teams = std::move(teams);
    client.Send(InnerGamePacketType::kAccountTeamEdit);
}

void ChangeName(Client& client, const C2SChangeName& request) {
    RenamePlayer(client.GetMutableAccount(), ValidateName(request.alias));
    client.Send(InnerGamePacketType::kAccountChangeNameReceived);
    SendNewName(client.server, client.GetAccount());
}

void UpdateTutorialStep(Client& client, const C2STutorialUpdateRequest& request) {
    Account& me = client.GetMutableAccount();
    const bool wasFinished = me.HasFinishedTutorial();
    // The step never decreases, because players could otherwise get the tutorial's gifts again.
    me.profile.tutorialStep = std::max(me.profile.tutorialStep, request.id);
    if (!wasFinished && me.HasFinishedTutorial()) {
        client.Send(InnerGamePacketType::kConditionalDungeonUpdate,
                    MPConditionalDungeonUpdateData{GetAvailableEvents(me)});
    }
}

}  // namespace

std::string ValidateName(const NullableText& name) {
    constexpr int maxNameLength = 32;
    const std::string repairedName = RepairUtf8(name.value_or(""));
    const bool isValid =
        HasVisibleCharacters(repairedName) && ToOneLine(repairedName) == repairedName;
    if (!isValid || Utf16Length(repairedName) > maxNameLength) throw RequestError::InvalidText;
    return repairedName;
}

void StartNewDay(const Client& client) {
    if (client.GetAccount().lastRewardDay == GetCurrentDay()) return;
    Account& me = client.GetMutableAccount();
    const std::optional<MPMail> gift = GrantDailyReward(me);
    RefreshQuests(me);
    SendQuests(client.server, me, *me.profile.questEvent);
    SendInvasionRefill(client.server, me);
    if (gift) client.server.SendToPlayer(me.Id(), InnerGamePacketType::kMailListResponse, *gift);
}

std::span<const RequestHandler> AccountHandlers() {
    static constexpr RequestHandler handlers[] = {
        handlerFor<CreateAccount>, handlerFor<LogIn>,      handlerFor<MakePassword>,
        handlerFor<EditTeams>,     handlerFor<ChangeName>, handlerFor<UpdateTutorialStep>,
    };
    return handlers;
}

}  // namespace ruvo::practice
