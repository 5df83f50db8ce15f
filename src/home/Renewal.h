#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "host/objects/Component.h"
#include "social/model/RescueProfile.h"

namespace ruvo {

/// Much of what the server tells ends at a certain time: the day with its missions, invasions and
/// gift, an offer on the market, a captivity. What comes next it tells with any answer. So while
/// the player is at home, it is asked once after each end.
class Renewal final : public host::Component {
public:
    void OnCreated() override;

private:
    void LearnEnds(const std::vector<RescueProfile>& captors);
    host::Routine Watch();
    /// Whether anything has ended between the last question and this time.
    bool IsAnythingOver(int64_t now);

    // Unix seconds by the server's clock.

    int64_t lastAsked = 0;
    /// By captured creature of the player; 0 until the server has told it.
    std::map<std::string, int64_t> captivityEnds;
};

}  // namespace ruvo
