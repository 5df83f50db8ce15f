#pragma once

#include <vector>

#include "host/render/World.h"
#include "host/sculpt/Clip.h"

namespace ruvo::host {

/// Shows a model at its object's place, in the pose that an animator or a program gives it.
class ModelRenderer final : public Visible {
public:
    void OnCreated() override;
    void Show(const Camera& camera, WorldList& list) const override;

    bool HasModel() const { return model != nullptr; }
    const Model& GetModel() const { return *model; }
    void SetModel(ModelPtr value);

    void SetGestures(const Gestures& value);
    const Gestures& GetGestures() const { return gestures; }
    /// Where a joint has taken a place of the model at rest, in the object's own space.
    Vector3 PlaceOf(Joint joint, Vector3 atRest) const;

    /// The pose has changed.
    Event<> Moved;

    /// How much of it is there, from 0 to 1, whatever its material says.
    float presence = 1;

private:
    float Scale() const { return model ? model->Size() * scale : scale; }

    ModelPtr model;
    float scale = 1;
    bool hasOutline = true;
    Gestures gestures{};
    Pose pose{};

public:
    static constexpr auto fields =
        Fields(Field("model", &ModelRenderer::model), Field("scale", &ModelRenderer::scale),
               Field("outline", &ModelRenderer::hasOutline), Visible::fields);
};

/// Keeps its object at a place of the model above it, whatever that does.
class Locator final : public Component {
public:
    void OnCreated() override;

private:
    void Follow();

    Ref<ModelRenderer> model;
    Joint joint = Joint::Body;
    /// A share of the way from the model's lower, left, rear corner to the opposite one.
    Vector3 place{0.5f};

public:
    static constexpr auto fields =
        Fields(Field("joint", &Locator::joint), Field("place", &Locator::place));
};

/// The shadow of the model above it, on level ground at the object's height. It stays under the
/// body and fades while that is in the air.
class Shadow final : public Visible {
public:
    void Show(const Camera& camera, WorldList& list) const override;

    float strength = 0.3f;

    static constexpr auto fields = Fields(Field("strength", &Shadow::strength), Visible::fields);
};

}  // namespace ruvo::host
