#pragma once

#include <vector>

#include "host/render/World.h"
#include "host/sculpt/Clip.h"

namespace ruvo::host {

/// Renders a 3D model in the pose set by an animator or other code.
class ModelRenderer final : public Renderable {
public:
    void OnCreated() override;
    void Show(const Camera& camera, WorldDrawList& list) const override;

    bool HasModel() const { return model != nullptr; }
    const Model& GetModel() const { return *model; }
    void SetModel(ModelPtr value);

    void SetJointTransforms(const JointTransforms& value);
    const JointTransforms& GetJointTransforms() const { return jointTransforms; }
    /// Returns the current position of a point attached to a joint, in the object's local space.
    /// `restPosition` is the point's position in the rest pose, in model units.
    Vector3 TransformPoint(Joint joint, Vector3 restPosition) const;

    Event<> PoseChanged;

    /// The opacity from 0 to 1. Unlike the material's alpha, it also fades opaque models.
    float opacity = 1;

private:
    float Scale() const { return model ? model->Scale() * scale : scale; }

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

/// Attaches its object to a point on the model of its parent's `ModelRenderer`.
class Locator final : public Component {
public:
    void OnCreated() override;

private:
    void UpdatePosition();

    Ref<ModelRenderer> model;
    Joint joint = Joint::Body;
    /// The attachment point in the rest pose, relative to the model's bounding box. (0, 0, 0) is
    /// the bottom-left rear corner and (1, 1, 1) the opposite corner.
    Vector3 anchor{0.5f};

public:
    static constexpr auto fields =
        Fields(Field("joint", &Locator::joint), Field("place", &Locator::anchor));
};

/// A blob shadow on the ground below the nearest ancestor with a `ModelRenderer`. The height of the
/// shadow's own object specifies the ground level.
class Shadow final : public Renderable {
public:
    void Show(const Camera& camera, WorldDrawList& list) const override;

    float strength = 0.3f;

    static constexpr auto fields = Fields(Field("strength", &Shadow::strength), Renderable::fields);
};

}  // namespace ruvo::host
