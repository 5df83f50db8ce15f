#pragma once

#include <vector>

#include "host/objects/Node.h"

namespace ruvo {

/// Marks what the guide can point at, wherever it stands.
class TutorialObjectTarget : public host::Component {
public:
    bool ContainID(int32_t step) const;

    /// The first that is meant by the guide's present step, or none.
    static host::Node* FindTargetObj();

private:
    /// The steps for which it is meant.
    std::vector<int32_t> TutorialIDs;

public:
    static constexpr auto fields = Fields(Field("TutorialIDs", &TutorialObjectTarget::TutorialIDs));
};

}  // namespace ruvo
