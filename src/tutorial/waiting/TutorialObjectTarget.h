#pragma once

#include <vector>

#include "host/objects/Node.h"

namespace ruvo {

/// Marks its object as the target of specific tutorial steps.
class TutorialObjectTarget : public host::Component {
public:
    bool ContainID(int32_t step) const;

    /// Returns the first target of the current tutorial step, or null if there is none.
    static host::Node* FindTargetObj();

private:
    /// The IDs of the tutorial steps that target this object.
    std::vector<int32_t> TutorialIDs;

public:
    static constexpr auto fields = Fields(Field("TutorialIDs", &TutorialObjectTarget::TutorialIDs));
};

}  // namespace ruvo
