#pragma once

#include <vector>

#include "host/objects/Node.h"

namespace ruvo {

/// Marks its object as the target of specific tutorial steps.
class TutorialObjectTarget : public host::Component {
public:
    bool ContainID(int32_t step) const;

    /// Returns the first object that is a target of the current step, or null.
    static host::Node* FindTargetObj();

private:
    /// The IDs of the steps whose target is this object.
    std::vector<int32_t> TutorialIDs;

public:
    static constexpr auto fields = Fields(Field("TutorialIDs", &TutorialObjectTarget::TutorialIDs));
};

}  // namespace ruvo
