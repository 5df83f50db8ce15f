#pragma once

#include <stdexcept>

namespace ruvo {

/// Thrown if external data, such as a file or a message, is malformed.
struct MalformedDataError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Thrown when a disposed object is used.
struct ObjectDisposedError : std::logic_error {
    using std::logic_error::logic_error;
};

}  // namespace ruvo
