#pragma once

#include "creatures/model/Ruvo.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

/// Provides the two parents for the breeding lesson. They exist only on the client.
class TutorialCoupleHandler : public TutorialBaseHandler {
public:
    /// Returns the same two creatures on every call.
    const RuvoList& GetCoupleRuvoList();

private:
    RuvoList ruvoList;
};

}  // namespace ruvo
