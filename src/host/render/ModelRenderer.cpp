#include "host/render/ModelRenderer.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>

namespace ruvo::host {

void ModelRenderer::OnCreated() {
    SetJointTransforms(jointTransforms);
}

void ModelRenderer::SetModel(ModelPtr value) {
    model = std::move(value);
    SetJointTransforms(jointTransforms);
}

void ModelRenderer::SetJointTransforms(const JointTransforms& value) {
    jointTransforms = value;
    if (!model) return;
    pose = CalculatePose(*model, jointTransforms);
    PoseChanged();
}

Vector3 ModelRenderer::TransformPoint(Joint joint, Vector3 atRest) const {
    return Vector3(pose[joint] * Vector4(atRest, 1)) * Scale();
}

void ModelRenderer::Show(const Camera& camera, WorldDrawList& list) const {
    if (!model || material.color.a <= 0 || opacity <= 0) return;
    Material look = material;
    if (opacity < 1) {
        look.color.a = opacity * (look.shader == Material::Shader::Solid ? 1 : look.color.a);
        look.shader = Material::Shader::Transparent;
    }
    const Matrix place = GetNode().transform.WorldMatrix();
    const Matrix whole = glm::scale(place, Vector3(Scale()));
    const Vector3 middle = (model->BoundsMin() + model->BoundsMax()) / 2.0f;
    // A pose may extend beyond the bounding box of the rest pose.
    const float reach =
        glm::distance(middle, model->BoundsMax()) * (model->Element().empty() ? 1 : 1.8f);
    const float stretch = glm::length(Vector3(whole[0]));
    if (!camera.IsInView(Vector3(whole * Vector4(middle, 1)), reach * stretch)) return;
    const float distance = camera.DistanceTo(Vector3(place[3]));
    const bool isTransparent = look.shader == Material::Shader::Transparent;
    (isTransparent ? list.transparent : list.solids)
        .push_back({model, pose, whole, look, hasOutline,
                    model->Element().empty() ? -1e9f : place[3].y, distance});
}

void Locator::OnCreated() {
    model = GetNode().GetInParents<ModelRenderer>();
    if (!model) return;
    Listen(model->PoseChanged, [this] { UpdatePosition(); });
    UpdatePosition();
}

void Locator::UpdatePosition() {
    if (!model->HasModel()) return;
    const Model& shape = model->GetModel();
    GetNode().transform.SetPosition(
        model->TransformPoint(joint, glm::mix(shape.BoundsMin(), shape.BoundsMax(), place)));
}

void Shadow::Show(const Camera&, WorldDrawList& list) const {
    const auto* const caster = GetNode().GetInParents<ModelRenderer>();
    if (!caster || !caster->IsRunning() || !caster->HasModel()) return;
    const Model& model = caster->GetModel();
    const Matrix place = caster->GetNode().transform.WorldMatrix();
    const auto toWorld = [&](Vector3 point) { return Vector3(place * Vector4(point, 1)); };
    const Vector3 body = toWorld(caster->TransformPoint(Joint::Root, Vector3(0)));
    const float groundHeight = GetNode().transform.WorldPosition().y;
    const float reach =
        glm::distance(toWorld(caster->TransformPoint(Joint::Root, model.BoundsMax())), body);
    const float height = std::max(body.y - groundHeight, 0.0f) / reach;
    const Vector3 size =
        (model.BoundsMax() - model.BoundsMin()) * (reach / glm::length(model.BoundsMax()));
    const float width = std::min(size.x, size.z * 1.2f) * 0.62f / (1 + height * 0.5f);
    list.shadows.push_back(
        {{body.x, groundHeight, body.z},
         {width, width * 0.8f},
         strength * caster->material.color.a * caster->opacity / (1 + height * 1.5f)});
}

}  // namespace ruvo::host
