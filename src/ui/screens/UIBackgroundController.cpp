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
host::Bitmap DownscaleForBlur(const host::Bitmap& source) {
    constexpr int step = 12, radius = 18;
    host::Bitmap result(std::max(source.width / step, 1), std::max(source.height / step, 1));
    for (int y = 0; y < result.height; ++y) {
        for (int x = 0; x < result.width; ++x) {
            uint32_t sums[4] = {}, count = 0;
            for (int row = y * step - radius; row < y * step + radius; row += 3) {
                const uint32_t* line = source.Row(std::clamp(row, 0, source.height - 1));
                for (int column = x * step - radius; column < x * step + radius; column += 3) {
                    const uint32_t pixel = line[std::clamp(column, 0, source.width - 1)];
                    for (int i = 0; i < 4; ++i) sums[i] += pixel >> (8 * i) & 0xff;
                    ++count;
                }
            }
            for (int i = 0; i < 4; ++i) result.Row(y)[x] |= sums[i] / count << (8 * i);
        }
    }
    return result;
}

}  // namespace

void CameraTexture::OnCreated() {
    const Vector2 size = Service<host::Screen>().Size();
    outputTexture = std::make_shared<host::Texture>(
        host::Bitmap(static_cast<int>(size.x), static_cast<int>(size.y)));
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
                    DownscaleForBlur(cameraTexture.getTexture()->GetBitmap()))));
    bg->GetRectTransform().SetAnchors({0, 0}, {1, 1});
    bg->GetRectTransform().SetOffsets({0, 0}, {0, 0});
    bg->GetNode().SetActive(true);
}

UIBackgroundBase* UIBackgroundController::GetBg(const std::string& name) {
    host::Ref<UIBackgroundBase>& cached = cache[name];
    if (!cached) {
        const auto* asset =
            GetAssetsUtils::GetAsset<UIBackgroundBase>("UILayer/Background/" + name);
        if (!asset) return nullptr;
        cached = &Clone(*asset, &GetNode());
        cached->GetNode().SetName(name);
    }
    cached->GetNode().SetSiblingIndex(0);
    return cached.Get();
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
