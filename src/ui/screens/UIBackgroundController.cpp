#include "ui/screens/UIBackgroundController.h"

#include <algorithm>

#include "app/GetAssetsUtils.h"
#include "base/Services.h"
#include "definitions/UIExtraData.h"
#include "host/device/Screen.h"
#include "host/render/Cameras.h"

namespace ruvo {

namespace {

std::string BackgroundOf(const std::string& screen) {
    for (const UiBackgroundPair& pair : Service<UIExtraData>().GetBgData()) {
        if (std::ranges::count(pair.uiName, screen) > 0) return pair.bgName;
    }
    return "DefaultBg";
}

}  // namespace

void CameraTexture::OnCreated() {
    const Vector2 size = Service<host::Screen>().Size();
    outputTexture = std::make_shared<host::Texture>(
        host::Pixels(static_cast<int>(size.x), static_cast<int>(size.y)));
    sprite = std::make_shared<host::Sprite>("Screen", outputTexture);
    Listen(GetNode().Get<host::Camera>()->Rendered, [this] { Grab(); });
}

void CameraTexture::Prepare(std::function<void()> action) {
    iCallback = std::move(action);
}

void CameraTexture::Grab() {
    if (!iCallback) return;
    outputTexture->Replace(Service<host::Cameras>().ReadScreen());
    std::exchange(iCallback, nullptr)();
}

void UIBackgroundBlur::SetImage(const CameraTexture& cameraTexture) {
    bg->SetSprite(cameraTexture.getSprite());
    bg->GetRectTransform().SetAnchors({0, 0}, {1, 1});
    bg->GetRectTransform().SetOffsets({0, 0}, {0, 0});
}

UIBackgroundBase* UIBackgroundController::GetBg(const std::string& name) {
    host::Ref<UIBackgroundBase>& known = cache[name];
    if (!known) {
        const auto* original =
            GetAssetsUtils::GetAsset<UIBackgroundBase>("UILayer/Background/" + name);
        if (!original) return nullptr;
        known = &Clone(*original, &GetNode());
        known->GetNode().SetName(name);
    }
    known->GetNode().SetSiblingIndex(0);
    return known.Get();
}

void UIBackgroundController::ChangeBackground(const UIBaseView& inUi) {
    const std::string& screen = inUi.GetNode().Name();
    const std::string name = BackgroundOf(screen);
    if (current && current->GetNode().Name() == name) return;
    UIBackgroundBase* const next = GetBg(name);
    if (!next) return;
    next->SetInView(screen);
    if (current) current->Hide();
    current = next;
    next->Show();
    next->OnViewDidShow();
}

}  // namespace ruvo
