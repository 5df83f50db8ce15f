#include "ui/screens/UIBackgroundController.h"

#include <algorithm>

#include "base/Services.h"
#include "definitions/UIExtraData.h"
#include "host/device/Screen.h"
#include "host/render/Cameras.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

namespace {

std::string GetBackgroundName(const std::string& screen) {
    for (const UiBackgroundPair& pair : Service<UIExtraData>().GetBgData()) {
        if (std::ranges::count(pair.uiName, screen) > 0) return pair.bgName;
    }
    return "DefaultBg";
}

/// Returns a downscaled copy, which looks blurred when stretched to the original size.
host::Pixels DownscaleForBlur(const host::Pixels& sharp) {
    constexpr int step = 12, reach = 18;
    host::Pixels soft(std::max(sharp.width / step, 1), std::max(sharp.height / step, 1));
    for (int y = 0; y < soft.height; ++y) {
        for (int x = 0; x < soft.width; ++x) {
            uint32_t sums[4] = {}, count = 0;
            for (int row = y * step - reach; row < y * step + reach; row += 3) {
                const uint32_t* line = sharp.Row(std::clamp(row, 0, sharp.height - 1));
                for (int column = x * step - reach; column < x * step + reach; column += 3) {
                    const uint32_t pixel = line[std::clamp(column, 0, sharp.width - 1)];
                    for (int i = 0; i < 4; ++i) sums[i] += pixel >> (8 * i) & 0xff;
                    ++count;
                }
            }
            for (int i = 0; i < 4; ++i) soft.Row(y)[x] |= sums[i] / count << (8 * i);
        }
    }
    return soft;
}

}  // namespace

void CameraTexture::OnCreated() {
    const Vector2 size = Service<host::Screen>().Size();
    outputTexture = std::make_shared<host::Texture>(
        host::Pixels(static_cast<int>(size.x), static_cast<int>(size.y)));
    sprite = std::make_shared<host::Sprite>("Screen", outputTexture);
    Listen(GetNode().Get<host::Camera>()->Rendered, [this] { CaptureFrame(); });
}

void CameraTexture::Prepare(std::function<void()> action) {
    iCallback = std::move(action);
}

void CameraTexture::CaptureFrame() {
    if (!iCallback) return;
    outputTexture->Replace(Service<host::Cameras>().ReadScreen());
    std::exchange(iCallback, nullptr)();
}

void UIBackgroundBlur::SetImage(const CameraTexture& cameraTexture) {
    bg->SetSprite(std::make_shared<host::Sprite>(
        "Blur", std::make_shared<host::Texture>(
                    DownscaleForBlur(cameraTexture.getTexture()->GetPixels()))));
    bg->GetRectTransform().SetAnchors({0, 0}, {1, 1});
    bg->GetRectTransform().SetOffsets({0, 0}, {0, 0});
    bg->GetNode().SetActive(true);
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
    const std::string name = GetBackgroundName(screen);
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
