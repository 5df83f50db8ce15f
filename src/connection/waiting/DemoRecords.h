#pragma once

#include <vector>

#include "base/Json.h"
#include "wire/messages/waiting/SimpleIncomePacket.h"

/// Messages for the demo match. `NetworkHelper::send` sends the requests as BSON documents.
namespace ruvo {

namespace DemoGameReady {
inline Json Build() {
    return {{"type", 501}};
}
}  // namespace DemoGameReady

namespace DemoPushInput {
inline Json Build(const std::vector<int32_t>& data) {
    return {{"type", 503}, {"data", data}};
}
}  // namespace DemoPushInput

namespace DemoGameNextRound {
inline Json Build() {
    return {{"type", 504}};
}
}  // namespace DemoGameNextRound

struct DemoGameStart : SimpleIncomePacket {
    std::string playerName;
};

struct DemoReset : SimpleIncomePacket {};

}  // namespace ruvo
