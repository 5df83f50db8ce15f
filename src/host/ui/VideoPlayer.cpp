#include "host/ui/VideoPlayer.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "base/Services.h"
#include "host/device/Assets.h"
#include "host/time/Clock.h"

namespace ruvo::host {

void VideoPlayer::Prepare(std::string path) {
    Stop();
    pendingPath = std::move(path);
}

void VideoPlayer::Stop() {
    isPlaying = false;
    pendingPath.clear();
    decoder.reset();
}

void VideoPlayer::OnFrame() {
    try {
        if (!pendingPath.empty()) return Open(std::exchange(pendingPath, ""));
        if (isPlaying) AdvancePlayback();
    } catch (const std::runtime_error& error) {
        Stop();
        Failed(error.what());
    }
}

void VideoPlayer::Open(const std::string& path) {
    const auto file = Service<Assets>().Find(path);
    if (file.empty()) throw std::runtime_error(path + " not found");
    decoder = std::make_unique<VideoDecoder>(file);
    if (!decoder->DecodeNextFrame()) throw std::runtime_error("The video " + path + " is empty");
    elapsedFrameTime = 0;
    Show();
    Prepared();
}

void VideoPlayer::AdvancePlayback() {
    const double length = 1 / decoder->FrameRate();
    elapsedFrameTime += Service<Clock>().DeltaTime();
    if (elapsedFrameTime < length) return;
    // Skips frames on slow devices.
    for (; elapsedFrameTime >= length; elapsedFrameTime -= length) {
        if (decoder->DecodeNextFrame()) continue;
        Stop();
        return Ended();
    }
    Show();
}

void VideoPlayer::Show() {
    auto& image = *GetNode().Get<RawImage>();
    if (const auto& texture = image.GetTexture()) {
        texture->Replace(decoder->CurrentFrame());
    } else {
        image.SetTexture(std::make_shared<Texture>(decoder->CurrentFrame()));
    }
    const RectTransform* const parent = RectTransform::Of(GetNode().Parent());
    if (!parent) return;
    const Vector2 size(decoder->Width(), decoder->Height());
    const float scale = std::min(parent->Width() / size.x, parent->Height() / size.y);
    RectTransform::Of(&GetNode())->SetSize(size * scale);
}

}  // namespace ruvo::host
