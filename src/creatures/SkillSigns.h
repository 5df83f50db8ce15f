#pragma once

#include "definitions/rows/Skills.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// The icons for a skill's targets and type of attack. `AttributeInfoHUD` explains them.
class SkillSigns : public host::Component {
public:
    /// Hides the icons if `skill` is null.
    void SetData(const RuvoSkillData* skill) const;

private:
    host::Part<host::Image> targets{this, "Targets"};
    host::Part<host::Image> power{this, "Power"};
};

}  // namespace ruvo
