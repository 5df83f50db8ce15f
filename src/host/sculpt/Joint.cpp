#include "host/sculpt/Joint.h"

namespace ruvo::host {

Joint ParentOf(Joint joint) {
    switch (joint) {
        case Joint::Root:
        case Joint::Body:
        case Joint::LeftLeg:
        case Joint::RightLeg:
            return Joint::Root;
        case Joint::Eyes:
        case Joint::Crest:
        case Joint::LeftEar:
        case Joint::RightEar:
            return Joint::Head;
        default:
            return Joint::Body;
    }
}

std::optional<Joint> FindJoint(std::string_view name, bool isRight) {
    const auto& names = enumNames<Joint>;
    for (std::size_t i = 0; i < jointCount; ++i) {
        std::string_view known = names[i];
        const std::string_view side = isRight ? "right " : "left ";
        if (known.starts_with(side)) known.remove_prefix(side.size());
        if (known == name) return Joint(i);
    }
    return std::nullopt;
}

}  // namespace ruvo::host
