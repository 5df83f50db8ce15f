#include "connection/answers/MainGameControl.h"

#include <algorithm>
#include <optional>

#include "app/model/Settings.h"
#include "base/Errors.h"
#include "base/Log.h"
#include "base/Text.h"
#include "connection/NetworkHelper.h"
#include "connection/answers/Effects.h"
#include "connection/model/ServerLink.h"
#include "connection/model/answers/CreatureAnswers.h"
#include "core/DateTimeHelper.h"
#include "core/NotificationDef.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/Formulas.h"
#include "definitions/PlayerId.h"
#include "economy/hatching/GameHatchScene.h"
#include "host/device/SecretStore.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"
#include "player/model/TransferPets.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/CreateProfileHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/InputHUD.h"
#include "ui/popups/RequirmentChecker.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/AccountRequests.h"
#include "wire/records/AccountRecords.h"

namespace ruvo {

namespace {

/// The server's number for an account that this device doesn't hold.
constexpr std::string_view unknownAccount = "102";

/// The title, which has sent the player here, offers its buttons again.
void GiveUp() {
    NotificationHelper::Instance().notice(NotificationDef::kEventPlayerProfileCancel);
}

void TellNotStorable() {
    Tell("common/error", LanguageMgr::getText("login/notStorable"));
}

/// False, and the player knows why, while this device can keep no login.
bool HasDeviceId() {
    try {
        Service<ProfileManager>().DeviceId();
        return true;
    } catch (const std::exception& problem) {
        Log::Exception("The device's id cannot be stored", problem);
        TellNotStorable();
        return false;
    }
}

/// When the line was lost, the scenes try again.
void GiveUpIfRefused(const Refusal& refusal) {
    if (!refusal.isLineLost) GiveUp();
}

std::string Reason(const Refusal& refusal) {
    return LanguageMgr::getText(Format("{0}/{1}", "error/code", refusal.code.value_or("")));
}

void TellReason(const Refusal& refusal) {
    Tell("common/error", Reason(refusal));
    GiveUp();
}

/// Does `whenRefused` if the server gives a reason.
void LogIn(const Login& login, const std::string& password,
           std::function<void(const Refusal&)> whenRefused) {
    Service<ProfileManager>().requestedAccount = login.account;
    Service<ServerLink>().send(
        C2SLoginAccount::Build(Def::Platform, login.device, login.account, password),
        [whenRefused = std::move(whenRefused)](const Refusal& refusal) {
            refusal.code ? whenRefused(refusal) : GiveUpIfRefused(refusal);
        });
}

/// After a lost connection. Another device may have signed in meanwhile, and keeps its place.
void Return(ProfileManager& profiles) {
    const Login own = profiles.LastLogin();
    profiles.requestedAccount = own.account;
    const C2SLoginAgain login{Def::Platform, own.device, own.account, "", profiles.SignedInSince()};
    const auto stayAway = [](const Refusal& refusal) {
        // The title says why.
        if (refusal.code) Def::TellInNextScene("common/warning", Reason(refusal));
        GiveUpIfRefused(refusal);
    };
    Service<ServerLink>().SendEncoded({.type = login.type, .whenRefused = stayAway}, Encode(login));
}

void BringProfile(const std::string& account, const std::string& password) {
    auto& profiles = Service<ProfileManager>();
    if (!profiles.AwaitAccount(std::string(Trim(account)))) return TellNotStorable();
    LogIn(profiles.Logins().at(0), std::string(Trim(password)), [](const Refusal& refusal) {
        Service<ProfileManager>().StopAwaiting();
        TellReason(refusal);
    });
}

void CreateAccount(const std::string& name, const std::string& inviteCode) {
    constexpr int32_t region = 1;
    if (!RequirmentChecker::CheckName(name)) return;
    // The line may have broken while the player thought about a name. It is sent over the next one.
    auto& network = NetworkHelper::Instance();
    if (!network.isConnected()) return network.Reconnect();
    auto& profiles = Service<ProfileManager>();
    profiles.requestedAccount.clear();
    Service<ServerLink>().send(
        C2SCreateAccount::Build(profiles.DeviceId(), name, region, Def::Platform, inviteCode),
        GiveUpIfRefused);
}

/// Until there is room for the login, without which the account would be lost with this run.
void AskForRoom() {
    Ask("common/warning", LanguageMgr::getText("login/notStored"),
        [] {
            if (!Service<ProfileManager>().save()) AskForRoom();
        },
        {{CommonHUD::kYesText, LanguageMgr::getText("login/tryAgain")},
         {CommonHUD::kNoText, LanguageMgr::getText("login/later")}});
}

}  // namespace

void MainGameControl::OnCreated() {
    NetworkHelper::Instance();
    auto& bus = NotificationHelper::Instance();
    Keep(bus.On(NotificationDef::kEventSocketStartConnect,
                [] { HUDController::createLoadingHUD(); }));
    Keep(bus.On(NotificationDef::kEventSocketConnected,
                [this](const SimpleSocket& socket) { onSocketConnected(socket); }));
}

void MainGameControl::OnDestroyed() {
    NetworkHelper::Instance().Disconnect(false);
}

void MainGameControl::onSocketConnected(const SimpleSocket& socket) {
    HUDController::DismissLoadingHUD();
    if (socket.isConnected()) return SignIn();
    Tell("error/cannotConnect/title", LanguageMgr::getText("error/cannotConnect/disc"));
}

void MainGameControl::SignIn() {
    auto& profiles = Service<ProfileManager>();
    if (profiles.requestOTP) {
        AskForPassword();
    } else if (profiles.IsSignedIn()) {
        Return(profiles);
    } else {
        TryLogins(profiles.Logins());
    }
}

void MainGameControl::TryLogins(const std::vector<Login>& logins, const std::string& refused) {
    if (logins.empty()) return OfferNewGame(refused);
    LogIn(logins[0], "", [logins, refused](const Refusal& refusal) {
        const bool isUnknown = refusal.code == unknownAccount;
        // Other servers may have another number for it, and a mistyped id must keep no other out.
        if (!isUnknown && !logins[0].isAwaited) return TellReason(refusal);
        Service<ProfileManager>().PutBack(logins[0], isUnknown);
        TryLogins({logins.begin() + 1, logins.end()}, refused.empty() ? Reason(refusal) : refused);
    });
}

void MainGameControl::AskForPassword() {
    if (!HasDeviceId()) return GiveUp();
    auto* const hud = OpenPopup<InputHUD>();
    if (!hud) return;
    hud->Listen(hud->OnInputChangeDelegate, [](HUD&, const std::array<std::string, 2>& values) {
        const auto bring = [values] { BringProfile(values[0], values[1]); };
        const std::string own = Service<ProfileManager>().UniqueIdentifier();
        if (own.empty() || IsSamePlayer(values[0], own)) return bring();
        // Without a password of its own, the account on this device couldn't come back.
        Ask("common/warning", Format(LanguageMgr::getText("login/replaced"), own), bring,
            {{CommonHUD::kYesText, LanguageMgr::getText("login/loadProfile")},
             {CommonHUD::kNoText, LanguageMgr::getText("common/cancel")},
             {PopupRequest::kIsDanger, true}});
    });
}

void MainGameControl::OfferNewGame(const std::string& refused) {
    const bool hadAccount = !Service<ProfileManager>().UniqueIdentifier().empty();
    if (!hadAccount && !host::SecretStore::WereDamaged()) return AskForName();
    GiveUp();
    const std::string reason = hadAccount ? refused : LanguageMgr::getText("login/damaged");
    const std::string wayBack =
        Format(LanguageMgr::getText("login/wayBack"), Service<Settings>().supportMail);
    Ask("common/warning", reason + "\n\n" + wayBack, AskForName,
        {{CommonHUD::kYesText, LanguageMgr::getText("login/newGame")},
         {CommonHUD::kNoText, LanguageMgr::getText("common/cancel")},
         {PopupRequest::kIsDanger, true}});
}

void MainGameControl::AskForName() {
    if (!HasDeviceId()) return GiveUp();
    if (auto* const open = HUDController::Instance().findHUD<CreateProfileHUD>()) {
        return open->Confirm();
    }
    if (auto* const hud = OpenPopup<CreateProfileHUD>()) {
        hud->Listen(hud->OnCreateProfileDelegate, CreateAccount);
    }
}

void MainGameControl::onSocketRecivedProfile(const NetProfile& profile) {
    auto& profiles = Service<ProfileManager>();
    const Login last = profiles.LastLogin();
    const std::string& asked = profiles.requestedAccount;
    // The server may write an id in another way than the player who has typed it.
    const bool isKnownHere = !asked.empty() && !profiles.requestOTP;
    if (profile.uuid.empty() || (isKnownHere && !IsSamePlayer(profile.uuid, asked))) {
        throw MalformedData("The server answers with another account than the one asked for.");
    }
    const auto isAsked = [&](const Login& login) { return IsSamePlayer(login.account, asked); };
    const auto wasAwaited = [&](const Login& login) { return login.isFirst && isAsked(login); };
    // The last one has moved on to another device, isn't among these accounts, or is refused for a
    // moment only. One that is awaited comes before it without a word.
    if (isKnownHere && !last.account.empty() && !isAsked(last) &&
        std::ranges::none_of(profiles.Logins(), wasAwaited)) {
        const char* const reason = last.isFirst ? "login/notYet" : "login/earlier";
        Def::TellInNextScene("common/warning", Format(LanguageMgr::getText(reason), last.account));
    }
    profiles.createMe(profile);
    if (!profiles.IsStored()) Def::DoInNextScene(AskForRoom);
    SceneManager::Instance().replaceScene("Home");
}

void MainGameControl::onSocketAccountAddPet(const S2CTransferPetResponse& answer) {
    auto& transfers = Service<TransferPets>();
    if (answer.ruvos.empty()) return transfers.RefuseTransferPet();
    Me().Ruvos().updateRuvos(answer.ruvos);
    transfers.RemoveTransferPet();
    SceneManager::Instance().pushCutScene("GameGetNewCharacterCutScene",
                                          {{NewCreature::kRuvo, answer.ruvos.front()}});
}

void MainGameControl::onSocketAccountGenerateOPT(const MP_OTP& password) {
    auto& profiles = Service<ProfileManager>();
    profiles.setOTP(password);
    std::string text = Format(
        "{0} : {1}\n {2}", LanguageMgr::getText("common/playerid"),
        profiles.Me().UniqueIdentitifer(),
        Format(LanguageMgr::getText("common/generateOpt/disc"), password.otppw.value_or("")));
    if (DateTimeHelper::minUnixTime <= password.expireTime &&
        password.expireTime <= DateTimeHelper::maxUnixTime) {
        const auto expires = DateTimeHelper::FromUnixTime(password.expireTime).GetParts();
        const std::string date =
            Format("{0:00}/{1:00}/{2:0000}", expires.day, expires.month, expires.year);
        text += " \n " + Format(LanguageMgr::getText("mail/expireDate"), date);
    }
    Tell("common/generateOpt/title", text);
}

void MainGameControl::onSocketChangeNameResponse() {
    Me().ConfirmChangeName();
}

void MainGameControl::onSocketError(const MPError& error) {
    const std::string code = error.errorMsg.value_or("");
    Log::Error("~~~~~Error~~~~~ " + code);
    auto& underWay = Service<ServerLink>().underWay;
    // A login speaks for itself, and what nobody has asked for needs no word.
    if (!underWay.Contains(InnerGamePacketType::kAccountLogin) && !underWay.IsUnseen()) {
        Tell("common/error", Reason({code}));
    }
    underWay.Refuse({code});
    NotificationHelper::Instance().notice(NotificationDef::kEventSocketOnError, code);
}

}  // namespace ruvo
