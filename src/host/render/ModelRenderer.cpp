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

Vector3 ModelRenderer::TransformPoint(Joint joint, Vector3 restPosition) const {
    return Vector3(pose[joint] * Vector4(restPosition, 1)) * Scale();
}

void ModelRenderer::Show(const Camera& camera, WorldDrawList& list) const {
    if (!model || material.color.a <= 0 || opacity <= 0) return;
    Material drawnMaterial = material;
    if (opacity < 1) {
        drawnMaterial.color.a =
            opacity *
            (drawnMaterial.shader == Material::Shader::Opaque ? 1 : drawnMaterial.color.a);
        drawnMaterial.shader = Material::Shader::Transparent;
    }
    const Matrix worldMatrix = GetNode().transform.WorldMatrix();
    const Matrix modelMatrix = glm::scale(worldMatrix, Vector3(Scale()));
    const Vector3 center = (model->BoundsMin() + model->BoundsMax()) / 2.0f;
    // A pose may extend beyond the bounding box of the rest pose.
    const float boundingRadius =
        glm::distance(center, model->BoundsMax()) * (model->Element().empty() ? 1 : 1.8f);
    const float worldScale = glm::length(Vector3(modelMatrix[0]));
    if (!camera.IsSphereInView(Vector3(modelMatrix * Vector4(center, 1)),
                               boundingRadius * worldScale))
        return;
    const float distance = camera.GetDepth(Vector3(worldMatrix[3]));
    const bool isTransparent = drawnMaterial.shader == Material::Shader::Transparent;
    (isTransparent ? list.transparentModels : list.opaqueModels)
        .push_back({model, pose, modelMatrix, drawnMaterial, hasOutline,
                    model->Element().empty() ? -1e9f : worldMatrix[3].y, distance});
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
        model->TransformPoint(joint, glm::mix(shape.BoundsMin(), shape.BoundsMax(), anchor)));
}

void Shadow::Show(const Camera&, WorldDrawList& list) const {
    const auto* const caster = GetNode().GetInParents<ModelRenderer>();
    if (!caster || !caster->IsRunning() || !caster->HasModel()) return;
    const Model& model = caster->GetModel();
    const Matrix worldMatrix = caster->GetNode().transform.WorldMatrix();
    const auto toWorld = [&](Vector3 point) { return Vector3(worldMatrix * Vector4(point, 1)); };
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
