#include "host/render/ModelRenderer.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>

namespace ruvo::host {

void ModelRenderer::OnCreated() {
    SetGestures(gestures);
}

void ModelRenderer::SetModel(ModelPtr value) {
    model = std::move(value);
    SetGestures(gestures);
}

void ModelRenderer::SetGestures(const Gestures& value) {
    gestures = value;
    if (!model) return;
    pose = PoseOf(*model, gestures);
    Moved();
}

Vector3 ModelRenderer::PlaceOf(Joint joint, Vector3 atRest) const {
    return Vector3(pose[joint] * Vector4(atRest, 1)) * Scale();
}

void ModelRenderer::Show(const Camera& camera, WorldList& list) const {
    if (!model || material.color.a <= 0 || presence <= 0) return;
    Material look = material;
    if (presence < 1) {
        look.color.a = presence * (look.shader == Material::Shader::Solid ? 1 : look.color.a);
        look.shader = Material::Shader::Transparent;
    }
    const Matrix place = GetNode().transform.WorldMatrix();
    const Matrix whole = glm::scale(place, Vector3(Scale()));
    const Vector3 middle = (model->Low() + model->High()) / 2.0f;
    // Poses reach farther than the model at rest.
    const float reach =
        glm::distance(middle, model->High()) * (model->Element().empty() ? 1 : 1.8f);
    const float stretch = glm::length(Vector3(whole[0]));
    if (!camera.Reaches(Vector3(whole * Vector4(middle, 1)), reach * stretch)) return;
    const float distance = camera.DistanceTo(Vector3(place[3]));
    const bool isTransparent = look.shader == Material::Shader::Transparent;
    (isTransparent ? list.transparent : list.solids)
        .push_back({model, pose, whole, look, hasOutline,
                    model->Element().empty() ? -1e9f : place[3].y, distance});
}

void Locator::OnCreated() {
    model = GetNode().GetAbove<ModelRenderer>();
    if (!model) return;
    Listen(model->Moved, [this] { Follow(); });
    Follow();
}

void Locator::Follow() {
    if (!model->HasModel()) return;
    const Model& shape = model->GetModel();
    GetNode().transform.SetPosition(
        model->PlaceOf(joint, glm::mix(shape.Low(), shape.High(), place)));
}

void Shadow::Show(const Camera&, WorldList& list) const {
    const auto* const caster = GetNode().GetAbove<ModelRenderer>();
    if (!caster || !caster->IsRunning() || !caster->HasModel()) return;
    const Model& model = caster->GetModel();
    const Matrix place = caster->GetNode().transform.WorldMatrix();
    const auto toWorld = [&](Vector3 point) { return Vector3(place * Vector4(point, 1)); };
    const Vector3 body = toWorld(caster->PlaceOf(Joint::Root, Vector3(0)));
    const float ground = GetNode().transform.WorldPosition().y;
    const float reach = glm::distance(toWorld(caster->PlaceOf(Joint::Root, model.High())), body);
    const float height = std::max(body.y - ground, 0.0f) / reach;
    const Vector3 size = (model.High() - model.Low()) * (reach / glm::length(model.High()));
    const float width = std::min(size.x, size.z * 1.2f) * 0.62f / (1 + height * 0.5f);
    list.shadows.push_back(
        {{body.x, ground, body.z},
         {width, width * 0.8f},
         strength * caster->material.color.a * caster->presence / (1 + height * 1.5f)});
}

}  // namespace ruvo::host
