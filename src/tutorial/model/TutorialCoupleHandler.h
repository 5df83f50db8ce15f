#pragma once

#include "creatures/model/Ruvo.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

/// Lends the player two parents for the first egg. The server doesn't know them.
class TutorialCoupleHandler : public TutorialBaseHandler {
public:
    /// The same two every time.
    const RuvoList& GetCoupleRuvoList();

private:
    RuvoList ruvoList;
};

}  // namespace ruvo
