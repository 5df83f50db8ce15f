#pragma once

#include <vector>

#include "host/objects/Part.h"
#include "host/render/Color.h"
#include "host/render/ModelRenderer.h"

namespace ruvo {

/// Gives the egg below it the spots of a grade, and all pieces of its shell the colour.
class EggSkin final : public host::Component {
public:
    /// 1 to 5. Any other one looks like the first.
    void SetGrade(int32_t grade);

private:
    std::vector<host::Color> colors;
    host::Part<host::ModelRenderer> shell{this, "Shell"};

public:
    static constexpr auto fields = Fields(Field("colors", &EggSkin::colors));
};

}  // namespace ruvo
