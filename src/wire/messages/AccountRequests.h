#pragma once

#include "definitions/def/Social.h"
#include "wire/messages/InnerGamePacketType.h"
#include "wire/messages/OutComeRequest.h"

/// Network requests for the player's account, name and teams.
namespace ruvo {

struct C2SCreateAccount : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAccountCreate;

    NullableText deviceid, alias;
    int32_t region = 0;
    Def::PlatformType platform{};
    NullableText inviteCode;

    static C2SCreateAccount Build(const std::string& deviceid, const std::string& alias,
                                  int32_t region, Def::PlatformType platform,
                                  const std::string& inviteCode) {
        return {{TYPE}, deviceid, alias, region, platform, inviteCode};
    }

    static constexpr auto fields =
        Fields(Field("deviceid", &C2SCreateAccount::deviceid).AsSecret(),
               Field("alias", &C2SCreateAccount::alias), Field("region", &C2SCreateAccount::region),
               Field("platform", &C2SCreateAccount::platform),
               Field("inviteCode", &C2SCreateAccount::inviteCode), OutComeRequest::fields);
};

/// A sign-in request.
struct C2SLoginAccount : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAccountLogin;

    Def::PlatformType platform{};
    NullableText deviceid, uuid;
    /// The one-time password. Empty unless the account is being transferred to this device.
    NullableText otp;

    static C2SLoginAccount Build(Def::PlatformType platform, const std::string& deviceid,
                                 const std::string& uuid, const std::string& otp) {
        return {{TYPE}, platform, deviceid, uuid, otp};
    }

    static constexpr auto fields =
        Fields(Field("platform", &C2SLoginAccount::platform),
               Field("deviceid", &C2SLoginAccount::deviceid).AsSecret(),
               Field("uuid", &C2SLoginAccount::uuid).AsSecret(),
               Field("otp", &C2SLoginAccount::otp).AsSecret(), OutComeRequest::fields);
};

/// A request to sign in again after a disconnect. The server rejects it if another device has
/// signed in since then. Initial login requests are also decoded as this type.
struct C2SLoginOrReconnect {
    static constexpr auto TYPE = InnerGamePacketType::kAccountLogin;

    Def::PlatformType platform{};
    NullableText deviceid, uuid, otp;
    /// The server time of the original login, as a Unix timestamp in seconds. 0 for an initial
    /// login.
    int64_t signInTime = 0;
    InnerGamePacketType type = TYPE;

    static constexpr auto fields =
        Fields(Field("platform", &C2SLoginOrReconnect::platform),
               Field("deviceid", &C2SLoginOrReconnect::deviceid).AsSecret(),
               Field("uuid", &C2SLoginOrReconnect::uuid).AsSecret(),
               Field("otp", &C2SLoginOrReconnect::otp).AsSecret(),
               Field("since", &C2SLoginOrReconnect::signInTime),
               Field("type", &C2SLoginOrReconnect::type));
};

/// A request to transfer a creature from the previous game. The client treats the values as opaque.
struct C2STransferPet : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAccountTransferPet;

    int32_t C = 0, L = 0, S = 0, K = 0, E = 0, pid = 0;

    static C2STransferPet Build(int32_t C, int32_t L, int32_t S, int32_t K, int32_t E,
                                int32_t pid) {
        return {{TYPE}, C, L, S, K, E, pid};
    }

    static constexpr auto fields = Fields(
        Field("C", &C2STransferPet::C), Field("L", &C2STransferPet::L),
        Field("S", &C2STransferPet::S), Field("K", &C2STransferPet::K),
        Field("E", &C2STransferPet::E), Field("pid", &C2STransferPet::pid), OutComeRequest::fields);
};

struct C2SRequestOTP : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAccountGenerateOTP;

    static C2SRequestOTP Build() { return {{TYPE}}; }

    static constexpr auto fields = Fields(OutComeRequest::fields);
};

struct C2STeamEditTeam {
    NullableText teamname;
    /// The creatures' UIDs. Empty strings represent empty slots.
    NullableList<NullableText> creatureUids;

    static constexpr auto fields = Fields(Field("teamname", &C2STeamEditTeam::teamname),
                                          Field("uid", &C2STeamEditTeam::creatureUids));
};

struct C2STeamEdit : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAccountTeamEdit;

    NullableList<C2STeamEditTeam> team;

    static C2STeamEdit Build(const std::vector<C2STeamEditTeam>& team) { return {{TYPE}, team}; }

    static constexpr auto fields =
        Fields(Field("teams", &C2STeamEdit::team), OutComeRequest::fields);
};

struct C2SChangeName : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAccountChangeName;

    NullableText alias;

    static C2SChangeName Build(const std::string& alias) { return {{TYPE}, alias}; }

    static constexpr auto fields =
        Fields(Field("name", &C2SChangeName::alias), OutComeRequest::fields);
};

struct C2STutorialUpdateRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAccountTutorialUpdateRequest;

    /// The ID of the tutorial step reached by the player.
    int32_t id = 0;

    static C2STutorialUpdateRequest Build(int32_t id) { return {{TYPE}, id}; }

    static constexpr auto fields =
        Fields(Field("id", &C2STutorialUpdateRequest::id), OutComeRequest::fields);
};

/// A debug-only request for a creature.
struct C2SGetDebugRuvo : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kGetDebugRuvo;

    static C2SGetDebugRuvo Build() { return {{TYPE}}; }

    static constexpr auto fields = Fields(OutComeRequest::fields);
};

using AccountRequests = WireTypes<C2SCreateAccount, C2SLoginAccount, C2SLoginOrReconnect,
                                  C2STransferPet, C2SRequestOTP, C2STeamEditTeam, C2STeamEdit,
                                  C2SChangeName, C2STutorialUpdateRequest, C2SGetDebugRuvo>;

}  // namespace ruvo
