#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <glm/mat4x4.hpp>
#include <string_view>

#include "base/Json.h"

namespace ruvo::host {

/// The joints of a model. All models have the same joints, so that they can share animation clips.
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

/// Returns the parent joint, which always has a lower index. The root is its own parent.
Joint ParentOf(Joint joint);

/// Finds a joint by its base name, such as "head" or "ear". For paired joints, `isRight` selects
/// the side. Returns `std::nullopt` if the name is unknown.
std::optional<Joint> FindJoint(std::string_view name, bool isRight);

/// An array indexed by `Joint`.
template <class T>
struct PerJoint : std::array<T, jointCount> {
    using std::array<T, jointCount>::operator[];
    T& operator[](Joint joint) { return (*this)[static_cast<std::size_t>(joint)]; }
    const T& operator[](Joint joint) const { return (*this)[static_cast<std::size_t>(joint)]; }
};

/// The skinning matrices of all joints, which transform points from the rest pose to the current
/// pose.
using Pose = PerJoint<glm::mat4>;

}  // namespace ruvo::host

namespace ruvo {

template <>
inline constexpr std::array enumNames<host::Joint> = {
    "root",      "body",     "head",      "eyes",     "crest",     "tail",      "left ear",
    "right ear", "left arm", "right arm", "left leg", "right leg", "left wing", "right wing"};

}  // namespace ruvo
