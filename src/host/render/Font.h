#pragma once

#include <string>

namespace ruvo::host {

struct Font {
    std::string name;

    bool operator==(const Font&) const = default;
};

}  // namespace ruvo::host
