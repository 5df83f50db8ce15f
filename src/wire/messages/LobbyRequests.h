#pragma once

#include "wire/messages/InnerGamePacketType.h"
#include "wire/messages/OutComeRequest.h"
#include "wire/messages/RequestParts.h"

/// Network requests for duels, invasions and rescues.
namespace ruvo {

struct C2SLobbyEnter : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kEnterLobby;

    /// The matchmaking mode: 0 for any opponent, 1 for a friend.
    int32_t mode = 0;
    /// Contains the friend's ID. Empty when matchmaking with any opponent.
    NullableList<NullableText> alias;
    /// Whether the player is accepting an invitation.
    bool accept = false;

    static C2SLobbyEnter Build(int32_t mode, const std::vector<NullableText>& alias, bool accept) {
        return {{TYPE}, mode, alias, accept};
    }

    static constexpr auto fields =
        Fields(Field("mode", &C2SLobbyEnter::mode), Field("filter", &C2SLobbyEnter::alias),
               Field("accept", &C2SLobbyEnter::accept), OutComeRequest::fields);
};

struct C2SLobbyQuit : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kQuitLobby;

    static C2SLobbyQuit Build() { return {{TYPE}}; }

    static constexpr auto fields = Fields(OutComeRequest::fields);
};

struct C2SLobbyInvitationReject : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kRejectInvitation;

    NullableText uuid;

    static C2SLobbyInvitationReject Build(const std::string& uuid) { return {{TYPE}, uuid}; }

    static constexpr auto fields =
        Fields(Field("uuid", &C2SLobbyInvitationReject::uuid), OutComeRequest::fields);
};

struct C2SBoardcastInvitationPushRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kBoardcastInvitationPushRequest;

    static C2SBoardcastInvitationPushRequest Build() { return {{TYPE}}; }

    static constexpr auto fields = Fields(OutComeRequest::fields);
};

struct C2SLobbySearchAggressionRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kSearchAggressionRequest;

    int32_t region = 0;
    bool refresh = false;

    static C2SLobbySearchAggressionRequest Build(int32_t region, bool refresh) {
        return {{TYPE}, region, refresh};
    }

    static constexpr auto fields = Fields(
        Field("region", &C2SLobbySearchAggressionRequest::region),
        Field("isRefresh", &C2SLobbySearchAggressionRequest::refresh), OutComeRequest::fields);
};

struct C2SLobbyEnterAggressionRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kEnterAggressionRequest;

    /// The ID of the player to invade. Empty when resuming an invasion.
    NullableText id;
    int32_t teamidx = 0;

    static C2SLobbyEnterAggressionRequest Build(const std::string& id, int32_t teamidx) {
        return {{TYPE}, id, teamidx};
    }

    static constexpr auto fields =
        Fields(Field("id", &C2SLobbyEnterAggressionRequest::id),
               Field("teamidx", &C2SLobbyEnterAggressionRequest::teamidx), OutComeRequest::fields);
};

struct C2SFinishAggressionRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kFinishAggressionRequest;

    NetFinishStatus finishStatus{};
    NullableList<int32_t> hp;

    static C2SFinishAggressionRequest Build(NetFinishStatus finishStatus,
                                            const std::vector<int32_t>& hp) {
        return {{TYPE}, finishStatus, hp};
    }

    static constexpr auto fields =
        Fields(Field("win", &C2SFinishAggressionRequest::finishStatus),
               Field("hp", &C2SFinishAggressionRequest::hp), OutComeRequest::fields);
};

struct C2SEnterResqueRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kEnterResqueRequest;

    int32_t teamidx = 0;
    /// The UID of the creature to free. Empty when resuming a rescue.
    NullableText id;

    static C2SEnterResqueRequest Build(const std::string& id, int32_t teamidx) {
        return {{TYPE}, teamidx, id};
    }

    static constexpr auto fields =
        Fields(Field("teamidx", &C2SEnterResqueRequest::teamidx),
               Field("id", &C2SEnterResqueRequest::id), OutComeRequest::fields);
};

struct C2SFinishResqueRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kFinishResqueRequest;

    NetFinishStatus finishStatus{};
    NullableList<int32_t> hp;

    static C2SFinishResqueRequest Build(NetFinishStatus finishStatus,
                                        const std::vector<int32_t>& hp) {
        return {{TYPE}, finishStatus, hp};
    }

    static constexpr auto fields =
        Fields(Field("win", &C2SFinishResqueRequest::finishStatus),
               Field("hp", &C2SFinishResqueRequest::hp), OutComeRequest::fields);
};

struct C2SSearchResqueRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kSearchResqueRequest;

    int32_t offset = 0;

    static C2SSearchResqueRequest Build(int32_t offset) { return {{TYPE}, offset}; }

    static constexpr auto fields =
        Fields(Field("offset", &C2SSearchResqueRequest::offset), OutComeRequest::fields);
};

using LobbyRequests =
    WireTypes<C2SLobbyEnter, C2SLobbyQuit, C2SLobbyInvitationReject,
              C2SBoardcastInvitationPushRequest, C2SLobbySearchAggressionRequest,
              C2SLobbyEnterAggressionRequest, C2SFinishAggressionRequest, C2SEnterResqueRequest,
              C2SFinishResqueRequest, C2SSearchResqueRequest>;

}  // namespace ruvo
