#include "ui/env/ScreenCameraTransition.h"

#include "base/Services.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

struct LatestTransition {
    host::Ref<ScreenCameraTransition> transition;
};

}  // namespace

ScreenCameraTransition* ScreenCameraTransition::LastTransition() {
    return Service<LatestTransition>().transition.Get();
}

void ScreenCameraTransition::OnCreated() {
    screenFork = &GetNode().GetOrAdd<host::ScreenFork>();
    screenFork->SetEnabled(false);
    cameraTransition = &GetNode().GetOrAdd<host::CameraTransition>();
    cameraTransition->SetEnabled(false);
    cameraTransition->SetTheshold(transitionTheshold);
    cameraTransition->transitionMask = transitionMask;
}

void ScreenCameraTransition::OnEnabled() {
    const ScreenCameraTransition* const last = LastTransition();
    if (last && last != this && last->screenFork->copyTo) {
        cameraTransition->secondaryTexture = last->screenFork->copyTo;
        cameraTransition->SetValue(0);
        cameraTransition->SetEnabled(true);
    }
    Service<LatestTransition>().transition = this;
}

void ScreenCameraTransition::AllocateCopyTexture() {
    const Vector2 size = GetNode().Get<host::Camera>()->PixelViewport().Size();
    const auto width = static_cast<int>(size.x), height = static_cast<int>(size.y);
    host::TexturePtr& copy = screenFork->copyTo;
    if (copy && copy->Width() == width && copy->Height() == height) return;
    copy = std::make_shared<host::Texture>(host::Bitmap(width, height));
}

void ScreenCameraTransition::OnFrame() {
    if (!cameraTransition->IsEnabled()) return;
    const float step = Service<host::Clock>().DeltaTime();
    const float value = cameraTransition->Value();
    cameraTransition->SetValue(transitionDuration > 0 ? value + step / transitionDuration : 1);
    if (cameraTransition->Value() < 1) return;
    cameraTransition->SetEnabled(false);
    cameraTransition->secondaryTexture = nullptr;
}

}  // namespace ruvo
