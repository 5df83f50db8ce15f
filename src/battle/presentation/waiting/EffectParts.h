#pragma once

#include "host/objects/Node.h"

namespace ruvo {

/// A billboard. Keeps its node facing the camera by copying the camera's rotation.
class billboard final : public host::Component {
public:
    void OnStarted() override { originalRotation = GetNode().transform.WorldRotation(); }
    void OnFrame() override;

private:
    host::Ref<host::Node> camTransform;
    host::Quaternion originalRotation{1, 0, 0, 0};

public:
    static constexpr auto fields = Fields(Field("camTransform", &billboard::camTransform));
};

/// A blob shadow, drawn just above the ground.
class QuadShadow final : public host::Component {
public:
    void OnFrame() override;
};

/// The effect shown on confused creatures.
class ConfusionParticle final : public host::Component {
public:
    void OnStarted() override;

private:
    host::Ref<host::Node> bottom;

public:
    static constexpr auto fields = Fields(Field("bottom", &ConfusionParticle::bottom));
};

}  // namespace ruvo
