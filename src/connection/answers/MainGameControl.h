#pragma once

#include "host/objects/Component.h"

namespace ruvo {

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
    static void OnLoginRefused(const std::string& code, const std::string& text);
    /// This device had an account once, and can't use it any more. The player learns how to come
    /// back, or begins anew.
    static void OfferNewGame(std::string_view reasonKey);
    static void AskForName();
};

}  // namespace ruvo
