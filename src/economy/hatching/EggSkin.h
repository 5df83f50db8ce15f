#pragma once

#include <vector>

#include "host/objects/Part.h"
#include "host/render/Color.h"
#include "host/render/ModelRenderer.h"

namespace ruvo {

/// The appearance of an egg and its shell fragments. Each grade has its own pattern and colour.
class EggSkin final : public host::Component {
public:
    /// Sets the egg's grade, from 1 to 5. Other values are treated as 1.
    void SetGrade(int32_t grade);

private:
    std::vector<host::Color> colors;
    host::Part<host::ModelRenderer> shell{this, "Shell"};

public:
    static constexpr auto fields = Fields(Field("colors", &EggSkin::colors));
};

}  // namespace ruvo
