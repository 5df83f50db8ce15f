#pragma once

#include <stdexcept>

namespace ruvo {

/// Data from outside (a file, a message, a template) that does not have the expected form.
struct MalformedData : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// An operation on something that has already ended.
struct Disposed : std::logic_error {
    using std::logic_error::logic_error;
};

}  // namespace ruvo
