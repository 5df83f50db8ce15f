#pragma once

#include <variant>

#include "wire/messages/BattleRequests.h"
#include "wire/messages/LobbyRequests.h"
#include "wire/records/BattleRecords.h"

namespace ruvo {

/// A request sent to the server during a battle.
struct BattleRequest
    : std::variant<std::monostate, C2SBattleInitFinish, C2SBattleRoundNext, C2SPvpInputSkill,
                   C2SPvpInputEnd, C2SPvpQTEInputEnd, C2SPvpQTEResultEnd, C2SFinishDungeonRequest,
                   C2SFinishAggressionRequest, C2SFinishResqueRequest> {
    using variant::variant;
};

/// A server message received during a real-time battle.
struct BattlePacket {
    InnerGamePacketType protocol{};
    std::variant<std::monostate, MPBattleStart, MPPvpInputSkill, MPPvpInputEnd, MPPvpQTEInputEnd>
        body;
};

}  // namespace ruvo
