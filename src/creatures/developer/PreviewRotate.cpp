#include "creatures/developer/PreviewRotate.h"

#include <charconv>

#include "base/Services.h"
#include "base/Text.h"
#include "host/time/Clock.h"

namespace ruvo {

void PreviewRotate::OnCreated() {
    inputZoom->SetText(Format("{0}", zoomSpeed));
    Listen(inputZoom->EditEnded, [this](const std::string& text) {
        zoomSpeed = 0;
        std::from_chars(text.data(), text.data() + text.size(), zoomSpeed);
    });
    Listen(btnReset->Clicked, [this] {
        if (stageImage->GetWorldRoot()) {
            stageImage->GetWorldRoot()->Find("Pivot")->transform.SetEulerAngles({30, 180, 0});
        }
    });
}

void PreviewRotate::OnFrame() {
    if (!stageImage->GetWorldRoot()) return;
    const float seconds = Service<host::Clock>().DeltaTime();
    const auto getAxis = [this](std::size_t negativeKey, std::size_t positiveKey) {
        return static_cast<float>(keys[positiveKey]->IsDown()) -
               static_cast<float>(keys[negativeKey]->IsDown());
    };
    host::Transform& pivot = stageImage->GetWorldRoot()->Find("Pivot")->transform;
    const Vector3 rotation(getAxis(3, 2) * speedVertical, getAxis(0, 1) * speedHorizontal, 0);
    if (rotation != Vector3(0)) pivot.SetEulerAngles(pivot.EulerAngles() + rotation * seconds);
    host::Transform& cameraTransform = stageImage->GetWorldRoot()->Find("Pivot/Eye")->transform;
    cameraTransform.SetPosition(cameraTransform.Position() +
                                Vector3(0, 0, getAxis(5, 4) * zoomSpeed * seconds));
}

}  // namespace ruvo
