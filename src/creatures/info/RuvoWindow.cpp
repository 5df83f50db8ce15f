#include "creatures/info/RuvoWindow.h"

#include "host/render/ModelRenderer.h"

namespace ruvo {

namespace {

/// The name would hide the eyes of the tallest ones, which are smaller here.
void FitBelowName(host::Node& creature) {
    const auto* const body = creature.Get<host::ModelRenderer>();
    if (!body || !body->HasModel()) return;
    constexpr float highestEyes = 1.55f;
    const host::Model& model = body->GetModel();
    const float eyes = model.Joints()[host::Joint::Eyes].y * model.Size();
    if (eyes > highestEyes) creature.transform.SetScale(Vector3(highestEyes / eyes));
}

}  // namespace

CharStutasReplaceEnv* RuvoWindow::Stage() const {
    const host::Node* const world = image->World();
    return world ? world->Get<CharStutasReplaceEnv>() : nullptr;
}

void RuvoWindow::SetRuvo(std::shared_ptr<Ruvo> newRuvo) {
    ruvo = std::move(newRuvo);
    isNew = ruvo != nullptr;
    isEmpty = false;
}

void RuvoWindow::OnFrame() {
    // The world comes with the first frame.
    CharStutasReplaceEnv* const stage = isNew ? Stage() : nullptr;
    if (!stage) return;
    isNew = false;
    if (farView.fieldOfView == 0) {
        const host::Camera& camera = stage->ViewCamera();
        farView = {camera.fieldOfView, camera.GetNode().transform.EulerAngles().x};
    }
    // It would hear fingers on the whole screen.
    stage->SetEnabled(false);
    // Otherwise the one before would stay where a body is missing.
    stage->OnHide();
    stage->SetDisplayRuvo(*ruvo, true, true);
    stage->ViewCamera().picture = image->GetTexture();
    isEmpty = !stage->CurrentRuvo();
    if (!isEmpty) FitBelowName(stage->CurrentRuvo()->GetNode());
}

void RuvoWindow::SetZoom(float zoomLevel) {
    auto* const stage = Stage();
    if (!stage || farView.fieldOfView == 0) return;
    stage->OnViewScale(zoomLevel);
    host::Camera& camera = stage->ViewCamera();
    camera.fieldOfView = glm::mix(farView.fieldOfView, nearView.fieldOfView, zoomLevel);
    const float pitch = glm::mix(farView.pitch, nearView.pitch, zoomLevel);
    camera.GetNode().transform.SetEulerAngles({pitch, 0, 0});
}

void RuvoWindow::Tell(const host::Pointer& pointer, host::Touch::Phase phase) {
    auto* const stage = Stage();
    if (!stage) return;
    const host::RectTransform& rect = image->GetRectTransform();
    const Vector2 share =
        rect.FromScreen(pointer.position, pointer.pressCamera.Get()) / rect.Size() + rect.Pivot();
    stage->Touch(phase, share * stage->ViewCamera().ScreenPart().Size());
}

}  // namespace ruvo
