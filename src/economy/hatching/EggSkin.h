#pragma once

#include <vector>

#include "host/objects/Part.h"
#include "host/render/Color.h"
#include "host/render/ModelRenderer.h"

namespace ruvo {

/// Sets the appearance of an egg and its shell fragments based on the egg's grade.
class EggSkin final : public host::Component {
public:
    /// Sets the egg's grade, from 1 to 5. Other values are treated as 1.
    void SetGrade(int32_t grade);

private:
    std::vector<host::Color> gradeColors;
    host::Part<host::ModelRenderer> shellRenderer{this, "Shell"};

public:
    static constexpr auto fields = Fields(Field("colors", &EggSkin::gradeColors));
};

}  // namespace ruvo
