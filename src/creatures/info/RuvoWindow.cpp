#include "creatures/info/RuvoWindow.h"

#include <algorithm>

#include "host/render/ModelRenderer.h"

namespace ruvo {

CharStutasReplaceEnv* RuvoWindow::Stage() const {
    const host::Node* const world = image->World();
    return world ? world->Get<CharStutasReplaceEnv>() : nullptr;
}

void RuvoWindow::SetRuvo(std::shared_ptr<Ruvo> newRuvo) {
    ruvo = std::move(newRuvo);
    isRuvoPending = ruvo != nullptr;
    isEmpty = false;
}

void RuvoWindow::OnFrame() {
    // The world is created in the first frame.
    CharStutasReplaceEnv* const stage = isRuvoPending ? Stage() : nullptr;
    if (!stage) return;
    isRuvoPending = false;
    if (farView.fieldOfView == 0) {
        const host::Camera& camera = stage->ViewCamera();
        farView = {camera.fieldOfView, camera.GetNode().transform.EulerAngles().x};
    }
    // Prevents the stage from reacting to touches on the whole screen.
    stage->SetEnabled(false);
    // Hides the previous creature, in case the new one has no model.
    stage->OnHide();
    stage->SetDisplayRuvo(*ruvo, true, true);
    stage->ViewCamera().renderTarget = image->GetTexture();
    isEmpty = !stage->CurrentRuvo();
    if (!isEmpty) FitBelowName(*stage);
}

void RuvoWindow::FitBelowName(const CharStutasReplaceEnv& stage) {
    host::Node& creature = stage.CurrentRuvo()->GetNode();
    const auto* const body = creature.Get<host::ModelRenderer>();
    farScale = 1;
    if (name && body && body->HasModel()) {
        // Converts a height above the creature's feet to a fraction of the image's height.
        const auto seen = [&](float height) {
            const Vector3 feet = creature.transform.WorldPosition();
            return stage.ViewCamera().ToViewport(feet + Vector3(0, height, 0)).y;
        };
        const host::Model& model = body->GetModel();
        const float feet = seen(0);
        const float eyes = seen(model.Joints()[host::Joint::Eyes].y * model.Size());
        const host::RectTransform& imageRect = image->GetRectTransform();
        const float edge = imageRect.FromScreen(name->ToScreen({0, name->GetRect().min.y})).y;
        constexpr float halfAnEye = 22;
        const float highest = (edge - halfAnEye) / imageRect.Height() + imageRect.Pivot().y;
        farScale = std::min((highest - feet) / (eyes - feet), 1.0f);
    }
    creature.transform.SetScale(Vector3(farScale));
}

void RuvoWindow::SetZoom(float zoomLevel) {
    auto* const stage = Stage();
    if (!stage || farView.fieldOfView == 0) return;
    stage->OnViewScale(zoomLevel);
    host::Camera& camera = stage->ViewCamera();
    camera.fieldOfView = glm::mix(farView.fieldOfView, nearView.fieldOfView, zoomLevel);
    const float pitch = glm::mix(farView.pitch, nearView.pitch, zoomLevel);
    camera.GetNode().transform.SetEulerAngles({pitch, 0, 0});
    if (AnimatControl* const creature = stage->CurrentRuvo()) {
        creature->GetNode().transform.SetScale(Vector3(glm::mix(farScale, 1.0f, zoomLevel)));
    }
}

void RuvoWindow::ForwardTouch(const host::Pointer& pointer, host::Touch::Phase phase) {
    auto* const stage = Stage();
    if (!stage) return;
    const host::RectTransform& rect = image->GetRectTransform();
    const Vector2 fraction =
        rect.FromScreen(pointer.position, pointer.pressCamera.Get()) / rect.Size() + rect.Pivot();
    stage->Touch(phase, fraction * stage->ViewCamera().PixelViewport().Size());
}

}  // namespace ruvo
