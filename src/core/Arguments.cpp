#include "core/Arguments.h"

namespace ruvo {

std::out_of_range OutOfRange(std::string_view parameter, const FormatArgument& value,
                             std::string_view message) {
    return std::out_of_range(Format("{0} ({1} = {2})", message, parameter, value.Show()));
}

}  // namespace ruvo
