#include "tutorial/waiting/TutorialObjectTarget.h"

#include <algorithm>

#include "base/Services.h"
#include "host/objects/Scenes.h"
#include "tutorial/model/TutorialMgr.h"

namespace ruvo {

bool TutorialObjectTarget::ContainID(int32_t step) const {
    return std::ranges::count(TutorialIDs, step) > 0;
}

host::Node* TutorialObjectTarget::FindTargetObj() {
    const int32_t step = Service<TutorialMgr>().GetCurrentStep();
    for (TutorialObjectTarget* const target :
         Service<host::Scenes>().FindComponents<TutorialObjectTarget>()) {
        if (target->ContainID(step)) return &target->GetNode();
    }
    return nullptr;
}

}  // namespace ruvo
