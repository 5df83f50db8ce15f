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
        if (stage->World()) {
            stage->World()->Find("Pivot")->transform.SetEulerAngles({30, 180, 0});
        }
    });
}

void PreviewRotate::OnFrame() {
    if (!stage->World()) return;
    const float seconds = Service<host::Clock>().DeltaTime();
    const auto pull = [this](std::size_t less, std::size_t more) {
        return static_cast<float>(keys[more]->IsDown()) - static_cast<float>(keys[less]->IsDown());
    };
    host::Transform& pivot = stage->World()->Find("Pivot")->transform;
    const Vector3 turn(pull(3, 2) * speedVertical, pull(0, 1) * speedHorizontal, 0);
    if (turn != Vector3(0)) pivot.SetEulerAngles(pivot.EulerAngles() + turn * seconds);
    host::Transform& eye = stage->World()->Find("Pivot/Eye")->transform;
    eye.SetPosition(eye.Position() + Vector3(0, 0, pull(5, 4) * zoomSpeed * seconds));
}

}  // namespace ruvo
