#pragma once

#include <string>
#include <vector>

#include "host/objects/Component.h"

namespace ruvo {

struct Login;
struct MPError;
struct MP_OTP;
struct NetProfile;
struct S2CTransferPetResponse;
class SimpleSocket;

/// Signs the player in when the client connects to the server, and handles account responses.
/// Persists across scene changes.
class MainGameControl : public host::Component {
public:
    void OnCreated() override;
    void OnDestroyed() override;

    static void onSocketRecivedProfile(const NetProfile& profile);
    static void onSocketAccountAddPet(const S2CTransferPetResponse& message);
    static void onSocketAccountGenerateOPT(const MP_OTP& password);
    static void onSocketAccountTeamEdit() {}
    static void onSocketChangeNameResponse();
    static void onSocketError(const MPError& error);

private:
    void onSocketConnected(const SimpleSocket& socket);
    static void SignIn();
    static void PromptForPassword();
    /// Tries the logins in order until the server recognises one. `rejectionReason` is the server's
    /// reason for the first rejection, or empty if no login has been rejected yet.
    static void TryLogins(const std::vector<Login>& logins,
                          const std::string& rejectionReason = "");
    /// Offers to create a new account. If an account has already been used on this device, first
    /// explains how to recover it.
    static void OfferNewAccount(const std::string& rejectionReason);
    static void PromptForName();
};

}  // namespace ruvo
