#include "creatures/info/RuvoWindow.h"

#include <algorithm>

#include "host/render/ModelRenderer.h"

namespace ruvo {

CharStutasReplaceEnv* RuvoWindow::GetStage() const {
    const host::Node* const world = image->GetWorldRoot();
    return world ? world->Get<CharStutasReplaceEnv>() : nullptr;
}

void RuvoWindow::SetRuvo(std::shared_ptr<Ruvo> newRuvo) {
    ruvo = std::move(newRuvo);
    isRuvoPending = ruvo != nullptr;
    isModelMissing = false;
}

void RuvoWindow::OnFrame() {
    // The world is created in the first frame.
    CharStutasReplaceEnv* const stage = isRuvoPending ? GetStage() : nullptr;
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
    isModelMissing = !stage->CurrentRuvo();
    if (!isModelMissing) ScaleCreatureToFit(*stage);
}

void RuvoWindow::ScaleCreatureToFit(const CharStutasReplaceEnv& stage) {
    host::Node& creature = stage.CurrentRuvo()->GetNode();
    const auto* const renderer = creature.Get<host::ModelRenderer>();
    zoomedOutScale = 1;
    if (name && renderer && renderer->HasModel()) {
        // Converts a height above the creature's feet to a fraction of the image's height.
        const auto toViewportHeight = [&](float height) {
            const Vector3 feet = creature.transform.WorldPosition();
            return stage.ViewCamera().WorldToViewport(feet + Vector3(0, height, 0)).y;
        };
        const host::Model& model = renderer->GetModel();
        const float feet = toViewportHeight(0);
        const float eyes =
            toViewportHeight(model.JointPivots()[host::Joint::Eyes].y * model.Scale());
        const host::RectTransform& imageRect = image->GetRectTransform();
        const float nameBottom =
            imageRect.ScreenToLocal(name->LocalToScreen({0, name->GetRect().min.y})).y;
        constexpr float eyeMargin = 22;
        const float maxEyeHeight =
            (nameBottom - eyeMargin) / imageRect.Height() + imageRect.Pivot().y;
        zoomedOutScale = std::min((maxEyeHeight - feet) / (eyes - feet), 1.0f);
    }
    creature.transform.SetScale(Vector3(zoomedOutScale));
}

void RuvoWindow::SetZoom(float zoomLevel) {
    auto* const stage = GetStage();
    if (!stage || farView.fieldOfView == 0) return;
    stage->OnViewScale(zoomLevel);
    host::Camera& camera = stage->ViewCamera();
    camera.fieldOfView = glm::mix(farView.fieldOfView, nearView.fieldOfView, zoomLevel);
    const float pitch = glm::mix(farView.pitch, nearView.pitch, zoomLevel);
    camera.GetNode().transform.SetEulerAngles({pitch, 0, 0});
    if (AnimatControl* const creature = stage->CurrentRuvo()) {
        creature->GetNode().transform.SetScale(Vector3(glm::mix(zoomedOutScale, 1.0f, zoomLevel)));
    }
}

void RuvoWindow::ForwardTouch(const host::Pointer& pointer, host::Touch::Phase phase) {
    auto* const stage = GetStage();
    if (!stage) return;
    const host::RectTransform& rect = image->GetRectTransform();
    const Vector2 fraction =
        rect.ScreenToLocal(pointer.position, pointer.pressCamera.Get()) / rect.Size() +
        rect.Pivot();
    stage->HandleImageTouch(phase, fraction * stage->ViewCamera().PixelViewport().Size());
}

}  // namespace ruvo
