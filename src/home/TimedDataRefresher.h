#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "host/objects/Component.h"
#include "social/model/RescueProfile.h"

namespace ruvo {

/// A component that refreshes time-limited data in the home scene, such as daily missions, market
/// offers and captured creatures. Whenever something expires, it sends a single request, because
/// the server adds pending updates to any response.
class TimedDataRefresher final : public host::Component {
public:
    void OnCreated() override;

private:
    void UpdateCaptivityEndTimes(const std::vector<RescueProfile>& captors);
    host::Routine RefreshExpiredData();
    /// True if anything has ended between the last request and `now`.
    bool HasAnythingExpired(int64_t now);

    // Times are in Unix seconds of the server's clock.

    int64_t lastRequestTime = 0;
    /// Keyed by the UID of the player's captured creature. 0 until the server has sent the time.
    std::map<std::string, int64_t> captivityEndTimes;
};

}  // namespace ruvo
