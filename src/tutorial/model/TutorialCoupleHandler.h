#pragma once

#include "creatures/model/Ruvo.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

/// Provides the two parent creatures for the breeding lesson. The creatures exist only on the
/// client.
class TutorialCoupleHandler : public TutorialBaseHandler {
public:
    /// Returns the two parents, creating them on the first call.
    const RuvoList& GetCoupleRuvoList();

private:
    RuvoList ruvoList;
};

}  // namespace ruvo
