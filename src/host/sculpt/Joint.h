#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <glm/mat4x4.hpp>
#include <string_view>

#include "base/Json.h"

namespace ruvo::host {

/// Every model moves by these joints, whatever its shape, so that all share one set of clips.
enum class Joint : uint8_t {
    Root,
    Body,
    Head,
    Eyes,
    Crest,
    Tail,
    LeftEar,
    RightEar,
    LeftArm,
    RightArm,
    LeftLeg,
    RightLeg,
    LeftWing,
    RightWing
};
inline constexpr std::size_t jointCount = 14;

/// Parents stand before their children.
Joint ParentOf(Joint joint);

/// "ear" with `isRight` is the right ear; a name without sides is the same joint on both. None for
/// an unknown name.
std::optional<Joint> JointNamed(std::string_view name, bool isRight);

/// Something for each joint.
template <class T>
struct PerJoint : std::array<T, jointCount> {
    using std::array<T, jointCount>::operator[];
    T& operator[](Joint joint) { return (*this)[static_cast<std::size_t>(joint)]; }
    const T& operator[](Joint joint) const { return (*this)[static_cast<std::size_t>(joint)]; }
};

/// Where the joints have taken what they hold, from its place in the model at rest.
using Pose = PerJoint<glm::mat4>;

}  // namespace ruvo::host

namespace ruvo {

template <>
inline constexpr std::array enumNames<host::Joint> = {
    "root",      "body",     "head",      "eyes",     "crest",     "tail",      "left ear",
    "right ear", "left arm", "right arm", "left leg", "right leg", "left wing", "right wing"};

}  // namespace ruvo
