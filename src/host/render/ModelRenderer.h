#pragma once

#include <vector>

#include "host/render/World.h"
#include "host/sculpt/Clip.h"

namespace ruvo::host {

/// Renders a model in a pose that is set by an animator or other code.
class ModelRenderer final : public Renderable {
public:
    void OnCreated() override;
    void Show(const Camera& camera, WorldDrawList& list) const override;

    bool HasModel() const { return model != nullptr; }
    const Model& GetModel() const { return *model; }
    void SetModel(ModelPtr value);

    void SetJointTransforms(const JointTransforms& value);
    const JointTransforms& GetJointTransforms() const { return jointTransforms; }
    /// Returns the current position of a point that moves with a joint, in the object's local
    /// space. `atRest` is the point's position in the rest pose.
    Vector3 TransformPoint(Joint joint, Vector3 atRest) const;

    /// Raised when the pose has changed.
    Event<> PoseChanged;

    /// An additional opacity from 0 to 1. Unlike the material's alpha, it also fades solid models.
    float opacity = 1;

private:
    float Scale() const { return model ? model->Size() * scale : scale; }

    ModelPtr model;
    float scale = 1;
    bool hasOutline = true;
    JointTransforms jointTransforms{};
    Pose pose{};

public:
    static constexpr auto fields =
        Fields(Field("model", &ModelRenderer::model), Field("scale", &ModelRenderer::scale),
               Field("outline", &ModelRenderer::hasOutline), Renderable::fields);
};

/// Attaches its object to a point on the nearest model above it in the hierarchy.
class Locator final : public Component {
public:
    void OnCreated() override;

private:
    void UpdatePosition();

    Ref<ModelRenderer> model;
    Joint joint = Joint::Body;
    /// The attachment point in the rest pose, as a fraction of the model's bounding box from its
    /// lower left rear corner.
    Vector3 place{0.5f};

public:
    static constexpr auto fields =
        Fields(Field("joint", &Locator::joint), Field("place", &Locator::place));
};

/// A shadow for the nearest model above it in the hierarchy. The ground is level, at the height of
/// this object.
///
/// The shadow stays under the model's body, and fades while the body is in the air.
class Shadow final : public Renderable {
public:
    void Show(const Camera& camera, WorldDrawList& list) const override;

    float strength = 0.3f;

    static constexpr auto fields = Fields(Field("strength", &Shadow::strength), Renderable::fields);
};

}  // namespace ruvo::host
