#include "host/render/Cameras.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Screen.h"

namespace ruvo::host {

Cameras::Cameras()
    : drawingSubscription(Application::Current().Subscribe(FramePhase::Drawing, [this] {
          if (!readScreen) Render([](const Camera&) {});
      })) {}

Camera* Cameras::Main() const {
    const auto found = std::ranges::find_if(
        cameras, [](const Camera* camera) { return camera->GetNode().tag == "MainCamera"; });
    return found == cameras.end() ? nullptr : *found;
}

std::vector<Camera*> Cameras::InDrawOrder() const {
    std::vector<Camera*> sortedCameras = cameras;
    std::ranges::stable_sort(sortedCameras, {}, &Camera::sortingOrder);
    return sortedCameras;
}

Bitmap Cameras::ReadScreen() const {
    if (readScreen) return readScreen();
    const Vector2 size = Service<Screen>().Size();
    Bitmap black(static_cast<int>(size.x), static_cast<int>(size.y));
    std::ranges::fill(black.data, 0xff000000);
    return black;
}

void Cameras::Render(const std::function<void(const Camera&)>& draw) const {
    const std::vector<Camera*> sortedCameras = InDrawOrder();
    // Listeners of `Rendered` may destroy cameras.
    for (const Ref<Camera>& camera :
         std::vector<Ref<Camera>>(sortedCameras.begin(), sortedCameras.end())) {
        if (!camera || !camera->IsRunning()) continue;
        draw(*camera);
        try {
            camera->Rendered();
        } catch (...) {
            Log::CurrentException("A listener of Camera::Rendered failed");
        }
    }
}

}  // namespace ruvo::host
