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

/// Signs the player in as soon as there is a connection, and carries out what the server answers.
/// One object that outlives all scenes has it.
class MainGameControl : public host::Component {
public:
    void OnCreated() override;
    void OnDestroyed() override;

    static void onSocketRecivedProfile(const NetProfile& profile);
    static void onSocketAccountAddPet(const S2CTransferPetResponse& answer);
    static void onSocketAccountGenerateOPT(const MP_OTP& password);
    static void onSocketAccountTeamEdit() {}
    static void onSocketChangeNameResponse();
    static void onSocketError(const MPError& error);

private:
    void onSocketConnected(const SimpleSocket& socket);
    static void SignIn();
    static void AskForPassword();
    /// One after the other, until the server knows one. `refused` tells why the first was refused.
    static void TryLogins(const std::vector<Login>& logins, const std::string& refused = "");
    /// Whoever had an account here learns first how to come back.
    static void OfferNewGame(const std::string& refused);
    static void AskForName();
};

}  // namespace ruvo
