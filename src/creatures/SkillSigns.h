#pragma once

#include "definitions/rows/Skills.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// Displays icons for a skill's targets and attack type.
class SkillSigns : public host::Component {
public:
    /// Shows the icons for a skill, or hides them if `skill` is null.
    void SetData(const RuvoSkillData* skill) const;

private:
    host::Part<host::Image> targetIcon{this, "Targets"};
    host::Part<host::Image> power{this, "Power"};
};

}  // namespace ruvo
