#pragma once

#include <cstdint>

namespace ruvo {

/// An interface for collections with a maximum size.
class IBoundable {
public:
    virtual ~IBoundable() = default;
    virtual int32_t GetMax() const = 0;
    virtual int32_t GetCount() const = 0;
};

}  // namespace ruvo
