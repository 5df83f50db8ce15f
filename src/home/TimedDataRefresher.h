#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "host/objects/Component.h"
#include "social/model/RescueProfile.h"

namespace ruvo {

/// Refreshes expired data in the home scene, e.g. daily missions and market listings. Except for
/// contest results, a single request is enough, because its response includes all pending updates.
class TimedDataRefresher final : public host::Component {
public:
    void OnCreated() override;

private:
    void UpdateReleaseTimes(const std::vector<RescueProfile>& captors);
    host::Coroutine RefreshExpiredData();
    /// Returns true if any data has expired since the last request, as of `now`, or if a creature
    /// was captured or freed. Also updates the keys of `releaseTimes`.
    bool CheckForExpiredData(int64_t now);

    // All times are Unix timestamps in seconds (server time).

    int64_t lastRequestTime = 0;
    /// Release times of captured creatures as Unix timestamps in seconds, keyed by creature UID. 0
    /// if not yet known.
    std::map<std::string, int64_t> releaseTimes;
};

}  // namespace ruvo
