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

/// Of what programs send without a player who types it.
constexpr int longestText = 200;

std::string CheckDevice(const NullableText& id) {
    const std::string device = RepairUtf8(id.value_or(""));
    if (device.empty() || Utf16Length(device) > longestText) throw Refusal::UnknownAccount;
    return device;
}

/// A new day brings new strength to invade, and a letter with a gift.
std::optional<MPMail> BeginDay(Account& account) {
    const auto& data = Service<StaticDataContainer>();
    const auto gifts = data.GetDailyRewardData();
    if (account.rewardDay == Today()) return std::nullopt;
    account.rewardDay = Today();
    account.profile.aggressionCount = MostInvasions();
    if (gifts.Count() == 0) return std::nullopt;
    const int place = account.rewards++ % gifts.Count();
    return account.profile.mails->emplace_back(
        MakeMail("daily_reward_",
                 MakeItems(gifts[place].itemid, gifts[place].quantity, *account.profile.alias),
                 {std::to_string(place + 1)}));
}

/// All that a program hears first.
void ShowProfile(Client& client) {
    const PracticeServer& server = client.server;
    const Account& me = client.Me();
    MPProfile profile = me.profile;
    profile.serverTimeStamp = static_cast<int32_t>(Now());
    profile.playerTitle = me.Title();
    profile.questEvent = VisibleQuests(me, *me.profile.questEvent);
    profile.conditionalDungeons = OpenEvents(me);
    profile.rankingHistory = Standings(server, me);
    ShowAlliance(server, profile);
    for (const auto& [id, relationship] : me.relationships) {
        if (const Account* const other = server.accounts.Find(id)) {
            profile.friends->push_back(Card(server, *other, me));
        }
    }
    client.Send(InnerGamePacketType::kAccountReceived, profile);
}

void Welcome(Client& client, Account& account) {
    PracticeServer& server = client.server;
    account.lastLogin = Now();
    const std::optional<MPMail> gift = BeginDay(account);
    OpenQuests(account);
    std::erase_if(*account.profile.mails,
                  [](const MPMail& mail) { return mail.expiredate <= Now(); });
    server.LogIn(client, account);
    ShowProfile(client);
    // The program greets the player when the letter comes by itself.
    if (gift) client.Send(InnerGamePacketType::kMailListResponse, *gift);
    TellFriends(server, account, true);
}

/// The alliance's nests name an egg's owner by what its record says.
void Rename(Account& account, const std::string& name) {
    account.profile.alias = name;
    for (auto& ruvo : *account.profile.ruvos) ruvo->firstOwnerAlias = name;
}

/// Whoever asks again has not heard of the account that was made before, and may have thought of
/// another name since.
Account& MakeAccount(Accounts& accounts, const std::string& device, const std::string& name) {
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
    Welcome(client, MakeAccount(client.server.accounts, device, CheckName(request.alias)));
}

/// Whether the password brings the account to another device. Players read only the date on which
/// it ends, and that lasts longest in the far west.
bool IsPasswordValid(const Account& account) {
    constexpr int64_t farWest = 12 * secondsPerHour;
    const int64_t dateEnd = (account.passwordExpires / secondsPerDay + 1) * secondsPerDay;
    return !account.oneTimePassword.empty() && Now() < dateEnd + farWest;
}

/// The account moves to the device whose player knows the password.
void Move(PracticeServer& server, Account& account, const std::string& device,
          const std::string& password) {
    // Players misread what they have noted down, and nobody guesses it so soon.
    constexpr int32_t mostTries = 100;
    const bool isLast = password == account.oneTimePassword;
    // Whoever has left this device for another account comes back on any day. The line may also
    // have broken before the device heard that it was let in.
    if (account.device == device && (isLast || password == account.formerPassword)) return;
    if (isLast && IsPasswordValid(account) && account.wrongPasswords < mostTries) {
        account.passwordExpires = 0;
        account.device = device;
        return;
    }
    ++account.wrongPasswords;
    server.Keep();
    throw Refusal::WrongPassword;
}

/// Who comes back by itself finds its place taken when another device has signed in since.
void CheckReturn(const Account& account, const std::string& device, int64_t since) {
    if (account.device != device || account.signedIn > since) throw Refusal::SignedInElsewhere;
}

void LogIn(Client& client, const C2SLoginAgain& request) {
    const std::string device = CheckDevice(request.deviceid);
    const std::string written = request.otp.value_or("");
    const std::string password = LowerCase(Trim(written));
    // Only a program that names its own account sends none.
    if (password.empty() && !written.empty()) throw Refusal::WrongPassword;
    Accounts& accounts = client.server.accounts;
    const Account* const known = accounts.Find(request.uuid.value_or(""));
    if (!known) throw password.empty() ? Refusal::UnknownAccount : Refusal::UnknownPlayer;
    Account& account = accounts.Change(known->Id());
    const bool isReturn = request.since > 0;
    if (isReturn) {
        CheckReturn(account, device, request.since);
    } else if (!password.empty()) {
        Move(client.server, account, device, password);
    } else if (account.device != device) {
        throw Refusal::UnknownAccount;
    }
    if (!isReturn) account.signedIn = Now();
    DropLostBattle(client.server, account);
    Welcome(client, account);
}

void MakePassword(Client& client, const C2SRequestOTP&) {
    constexpr std::size_t length = 8;
    Account& me = client.ChangeMe();
    // The player may have noted down the one before.
    if (!IsPasswordValid(me)) {
        me.formerPassword = std::exchange(me.oneTimePassword, RandomId(length));
    }
    me.passwordExpires = Now() + secondsPerDay;
    me.wrongPasswords = 0;
    client.Send(InnerGamePacketType::kAccountGenerateOTPReceived,
                MP_OTP{me.oneTimePassword, me.passwordExpires});
}

void EditTeams(Client& client, const C2STeamEdit& request) {
    constexpr std::size_t mostTeams = 5, places = 3;
    Account& me = client.ChangeMe();
    if (!request.team || request.team->size() > mostTeams) throw Refusal::BadTeam;
    std::vector<MPTeamStruct> teams;
    for (const C2STeamEditTeam& team : *request.team) {
        MPTeamStruct& edited = teams.emplace_back();
        const std::string name = RepairUtf8(team.teamname.value_or(""));
        if (Utf16Length(name) > longestText || OnOneLine(name) != name) throw Refusal::BadTeam;
        edited.teamname = name;
        edited.uids.emplace();
        if (!team.uid || team.uid->size() > places) throw Refusal::BadTeam;
        for (const NullableText& uid : *team.uid) {
            const std::string member = uid.value_or("");
            const bool isTwice = std::ranges::count(*edited.uids, member) > 0;
            if (!member.empty() && (isTwice || !me.FindRuvo(member))) throw Refusal::BadTeam;
            edited.uids->push_back(member);
        }
    }
    me.profile.teams = std::move(teams);
    client.Send(InnerGamePacketType::kAccountTeamEdit);
}

void ChangeName(Client& client, const C2SChangeName& request) {
    Rename(client.ChangeMe(), CheckName(request.alias));
    client.Send(InnerGamePacketType::kAccountChangeNameReceived);
    ShowNewName(client.server, client.Me());
}

void ReachTutorialStep(Client& client, const C2STutorialUpdateRequest& request) {
    Account& me = client.ChangeMe();
    const bool wasFinished = me.HasFinishedTutorial();
    // Going back would bring its gifts again.
    me.profile.tutorialStep = std::max(me.profile.tutorialStep, request.id);
    if (!wasFinished && me.HasFinishedTutorial()) {
        client.Send(InnerGamePacketType::kConditionalDungeonUpdate,
                    MPConditionalDungeonUpdateData{OpenEvents(me)});
    }
}

}  // namespace

std::string CheckName(const NullableText& name) {
    constexpr int longestName = 32;
    const std::string checked = RepairUtf8(name.value_or(""));
    const bool isName = HasVisible(checked) && OnOneLine(checked) == checked;
    if (!isName || Utf16Length(checked) > longestName) throw Refusal::BadName;
    return checked;
}

void GreetNewDay(const Client& client) {
    if (client.Me().rewardDay == Today()) return;
    Account& me = client.ChangeMe();
    const std::optional<MPMail> gift = BeginDay(me);
    OpenQuests(me);
    ShowQuests(client.server, me, *me.profile.questEvent);
    ShowInvasionsLeft(client.server, me);
    if (gift) client.server.Tell(me.Id(), InnerGamePacketType::kMailListResponse, *gift);
}

std::span<const RequestRow> AccountRows() {
    static constexpr RequestRow rows[] = {
        rowOf<CreateAccount>, rowOf<LogIn>,      rowOf<MakePassword>,
        rowOf<EditTeams>,     rowOf<ChangeName>, rowOf<ReachTutorialStep>,
    };
    return rows;
}

}  // namespace ruvo::practice
