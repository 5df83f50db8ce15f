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
#include "player/model/CreatureTransferManager.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"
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

/// The server's error code for an account that doesn't exist or that belongs to another device.
constexpr std::string_view unknownAccountCode = "102";

/// Reports that the login has failed. The title screen then re-enables its buttons.
void NotifyLoginFailed() {
    NotificationHelper::Instance().notice(NotificationDef::kEventPlayerProfileCancel);
}

void ShowStorageError() {
    ShowMessage("common/error", LanguageMgr::getText("login/notStorable"));
}

/// Checks whether this device can store a login. If not, informs the player and returns false.
bool EnsureDeviceId() {
    try {
        Service<ProfileManager>().GetDeviceId();
        return true;
    } catch (const std::exception& error) {
        Log::Exception("Can't save the device ID", error);
        ShowStorageError();
        return false;
    }
}

/// Reports a failed login. Does nothing after a disconnect, because the current scene handles it.
void HandleLoginFailure(const RequestFailure& failure) {
    if (!failure.isDisconnected) NotifyLoginFailed();
}

std::string GetFailureReason(const RequestFailure& failure) {
    return LanguageMgr::getText(Format("{0}/{1}", "error/code", failure.code.value_or("")));
}

void ShowFailureReason(const RequestFailure& failure) {
    ShowMessage("common/error", GetFailureReason(failure));
    NotifyLoginFailed();
}

/// Sends a login request. Calls `onRejected` only if the server responds with an error code.
void SendLoginRequest(const Login& login, const std::string& password,
                      std::function<void(const RequestFailure&)> onRejected) {
    Service<ProfileManager>().requestedAccountId = login.accountId;
    Service<ServerLink>().send(
        C2SLoginAccount::Build(Def::Platform, login.deviceId, login.accountId, password),
        [onRejected = std::move(onRejected)](const RequestFailure& failure) {
            failure.code ? onRejected(failure) : HandleLoginFailure(failure);
        });
}

/// Signs in again after a disconnect, unless another device has signed in since.
void Return(ProfileManager& profiles) {
    const Login lastLogin = profiles.GetLastLogin();
    profiles.requestedAccountId = lastLogin.accountId;
    const C2SLoginOrReconnect login{Def::Platform, lastLogin.deviceId, lastLogin.accountId, "",
                                    profiles.SignInTime()};
    const auto onFailure = [](const RequestFailure& failure) {
        // Shown when the title screen opens.
        if (failure.code) Def::ShowMessageInNextScene("common/warning", GetFailureReason(failure));
        HandleLoginFailure(failure);
    };
    Service<ServerLink>().SendEncoded({.type = login.type, .onFailure = onFailure}, Encode(login));
}

void LoadProfile(const std::string& account, const std::string& password) {
    // Logins are only stored if they can be sent.
    auto& network = NetworkHelper::Instance();
    if (!network.isConnected()) return network.ShowNetworkError();
    auto& profiles = Service<ProfileManager>();
    if (!profiles.AddUnconfirmedLogin(std::string(Trim(account)))) return ShowStorageError();
    SendLoginRequest(profiles.GetLogins().at(0), std::string(Trim(password)),
                     [](const RequestFailure& failure) {
                         Service<ProfileManager>().RemoveUnconfirmedLogin();
                         ShowFailureReason(failure);
                     });
}

void CreateAccount(const std::string& name, const std::string& inviteCode) {
    constexpr int32_t region = 1;
    if (!RequirmentChecker::CheckPlayerName(name)) return;
    // If the connection was lost while the player was entering a name, the account is created after
    // reconnecting.
    auto& network = NetworkHelper::Instance();
    if (!network.isConnected()) return network.Reconnect();
    auto& profiles = Service<ProfileManager>();
    profiles.requestedAccountId.clear();
    Service<ServerLink>().send(
        C2SCreateAccount::Build(profiles.GetDeviceId(), name, region, Def::Platform, inviteCode),
        HandleLoginFailure);
}

/// Asks the player to free up storage until the login can be saved. Without a saved login, the
/// account would be lost when the game closes.
void PromptToFreeStorage() {
    ShowConfirmation("common/warning", LanguageMgr::getText("login/notStored"),
                     [] {
                         if (!Service<ProfileManager>().save()) PromptToFreeStorage();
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
    ShowMessage("error/cannotConnect/title", LanguageMgr::getText("error/cannotConnect/disc"));
}

void MainGameControl::SignIn() {
    auto& profiles = Service<ProfileManager>();
    if (profiles.requestOTP) {
        PromptForPassword();
    } else if (profiles.IsSignedIn()) {
        Return(profiles);
    } else {
        TryLogins(profiles.GetLogins());
    }
}

void MainGameControl::TryLogins(const std::vector<Login>& logins,
                                const std::string& rejectionReason) {
    if (logins.empty()) return OfferNewAccount(rejectionReason);
    SendLoginRequest(logins[0], "", [logins, rejectionReason](const RequestFailure& failure) {
        const bool isUnknown = failure.code == unknownAccountCode;
        // If the player typed in the ID, tries the next login after any error. The ID may be
        // mistyped, and some servers use a different error code for that.
        if (!isUnknown && !logins[0].isUnconfirmed) return ShowFailureReason(failure);
        Service<ProfileManager>().MarkRejected(logins[0], isUnknown);
        TryLogins({logins.begin() + 1, logins.end()},
                  rejectionReason.empty() ? GetFailureReason(failure) : rejectionReason);
    });
}

void MainGameControl::PromptForPassword() {
    if (!EnsureDeviceId()) return NotifyLoginFailed();
    auto* const hud = OpenPopup<InputHUD>();
    if (!hud) return;
    hud->Listen(hud->OnInputChangeDelegate, [](HUD&, const std::array<std::string, 2>& values) {
        const auto load = [values] { LoadProfile(values[0], values[1]); };
        const std::string currentAccount = Service<ProfileManager>().UniqueIdentifier();
        if (currentAccount.empty() || IsSamePlayer(values[0], currentAccount)) return load();
        // Warns the player that they would need a one-time password to recover the account on this
        // device.
        ShowConfirmation("common/warning",
                         Format(LanguageMgr::getText("login/replaced"), currentAccount), load,
                         {{CommonHUD::kYesText, LanguageMgr::getText("login/loadProfile")},
                          {CommonHUD::kNoText, LanguageMgr::getText("common/cancel")},
                          {PopupRequest::kIsDestructive, true}});
    });
}

void MainGameControl::OfferNewAccount(const std::string& rejectionReason) {
    const bool hadAccount = !Service<ProfileManager>().UniqueIdentifier().empty();
    if (!hadAccount && !host::SecretStore::WasCorrupted()) return PromptForName();
    NotifyLoginFailed();
    const std::string reason = hadAccount ? rejectionReason : LanguageMgr::getText("login/damaged");
    const std::string recoveryHint =
        Format(LanguageMgr::getText("login/wayBack"), Service<Settings>().supportEmail);
    ShowConfirmation("common/warning", reason + "\n\n" + recoveryHint, PromptForName,
                     {{CommonHUD::kYesText, LanguageMgr::getText("login/newGame")},
                      {CommonHUD::kNoText, LanguageMgr::getText("common/cancel")},
                      {PopupRequest::kIsDestructive, true}});
}

void MainGameControl::PromptForName() {
    if (!EnsureDeviceId()) return NotifyLoginFailed();
    if (auto* const open = HUDController::Instance().findHUD<CreateProfileHUD>()) {
        return open->Confirm();
    }
    if (auto* const hud = OpenPopup<CreateProfileHUD>()) {
        hud->Listen(hud->OnCreateProfileDelegate, CreateAccount);
    }
}

void MainGameControl::onSocketRecivedProfile(const NetProfile& profile) {
    auto& profiles = Service<ProfileManager>();
    const Login last = profiles.GetLastLogin();
    const std::string& requested = profiles.requestedAccountId;
    // Only checks IDs that are stored on this device. If the player typed in the ID, the server may
    // spell it differently.
    const bool isStoredOnDevice = !requested.empty() && !profiles.requestOTP;
    if (profile.uuid.empty() || (isStoredOnDevice && !IsSamePlayer(profile.uuid, requested))) {
        throw MalformedDataError("The server has sent a different account than requested");
    }
    const auto isRequested = [&](const Login& login) {
        return IsSamePlayer(login.accountId, requested);
    };
    const auto wasTypedIn = [&](const Login& login) {
        return login.hasPriority && isRequested(login);
    };
    // Informs the player if this isn't the most recently used account. That account was transferred
    // to another device, is on another server, or was temporarily rejected. No message is shown if
    // the player has just typed in the new account's ID.
    if (isStoredOnDevice && !last.accountId.empty() && !isRequested(last) &&
        std::ranges::none_of(profiles.GetLogins(), wasTypedIn)) {
        const char* const reason = last.hasPriority ? "login/notYet" : "login/earlier";
        Def::ShowMessageInNextScene("common/warning",
                                    Format(LanguageMgr::getText(reason), last.accountId));
    }
    profiles.createMe(profile);
    if (!profiles.IsLoginStored()) Def::RunInNextScene(PromptToFreeStorage);
    SceneManager::Instance().replaceScene("Home");
}

void MainGameControl::onSocketAccountAddPet(const S2CTransferPetResponse& message) {
    auto& transfers = Service<CreatureTransferManager>();
    if (message.ruvos.empty()) return transfers.ClearPendingTransfer();
    Me().Ruvos().updateRuvos(message.ruvos);
    transfers.RemoveTransferPet();
    SceneManager::Instance().pushCutScene("GameGetNewCharacterCutScene",
                                          {{NewCreature::kRuvo, message.ruvos.front()}});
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
        const auto expiryDate =
            DateTimeHelper::FromUnixTime(password.expireTime).GetCalendarFields();
        const std::string date =
            Format("{0:00}/{1:00}/{2:0000}", expiryDate.day, expiryDate.month, expiryDate.year);
        text += " \n " + Format(LanguageMgr::getText("mail/expireDate"), date);
    }
    ShowMessage("common/generateOpt/title", text);
}

void MainGameControl::onSocketChangeNameResponse() {
    Me().ConfirmChangeName();
}

void MainGameControl::onSocketError(const MPError& error) {
    const std::string code = error.errorMsg.value_or("");
    Log::Error("~~~~~Error~~~~~ " + code);
    auto& pendingRequests = Service<ServerLink>().pendingRequests;
    // Logins report their own errors, and background requests fail silently.
    if (!pendingRequests.Contains(InnerGamePacketType::kAccountLogin) &&
        !pendingRequests.HasOnlyBackgroundRequests()) {
        ShowMessage("common/error", GetFailureReason({code}));
    }
    pendingRequests.FailOldest({code});
    NotificationHelper::Instance().notice(NotificationDef::kEventSocketOnError, code);
}

}  // namespace ruvo
