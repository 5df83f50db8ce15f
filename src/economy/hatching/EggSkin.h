#pragma once

#include <vector>

#include "host/objects/Node.h"
#include "host/render/Color.h"

namespace ruvo {

/// Gives the egg below it, with all pieces of its shell, the colour of a grade.
class EggSkin final : public host::Component {
public:
    /// 1 to 5. Any other one looks like the first.
    void SetGrade(int32_t grade);

private:
    std::vector<host::Color> colors;

public:
    static constexpr auto fields = Fields(Field("colors", &EggSkin::colors));
};

}  // namespace ruvo
