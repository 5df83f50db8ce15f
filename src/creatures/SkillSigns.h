#pragma once

#include "definitions/rows/Skills.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// Signs for whom a skill meets and what it strikes with. `AttributeInfoHUD` explains them.
class SkillSigns : public host::Component {
public:
    /// None shows nothing.
    void SetData(const RuvoSkillData* skill) const;

private:
    host::Part<host::Image> targets{this, "Targets"};
    host::Part<host::Image> power{this, "Power"};
};

}  // namespace ruvo
