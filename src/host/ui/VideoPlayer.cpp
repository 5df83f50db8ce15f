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
    wanted = std::move(path);
}

void VideoPlayer::Stop() {
    isPlaying = false;
    wanted.clear();
    film.reset();
}

void VideoPlayer::OnFrame() {
    try {
        if (!wanted.empty()) return Open(std::exchange(wanted, ""));
        if (isPlaying) Advance();
    } catch (const std::runtime_error& problem) {
        Stop();
        Failed(problem.what());
    }
}

void VideoPlayer::Open(const std::string& path) {
    const auto file = Service<Assets>().Find(path);
    if (file.empty()) throw std::runtime_error("There is no film " + path);
    film = std::make_unique<Film>(file);
    if (!film->Advance()) throw std::runtime_error("The film " + path + " is empty");
    seen = 0;
    Show();
    Prepared();
}

void VideoPlayer::Advance() {
    const double length = 1 / film->Rate();
    seen += Service<Clock>().DeltaTime();
    if (seen < length) return;
    // A slow device leaves out pictures.
    for (; seen >= length; seen -= length) {
        if (film->Advance()) continue;
        Stop();
        return Ended();
    }
    Show();
}

void VideoPlayer::Show() {
    auto& image = *GetNode().Get<RawImage>();
    if (const auto& texture = image.GetTexture()) {
        texture->Replace(film->Picture());
    } else {
        image.SetTexture(std::make_shared<Texture>(film->Picture()));
    }
    const RectTransform* const room = RectTransform::Of(GetNode().Parent());
    if (!room) return;
    const Vector2 size(film->Width(), film->Height());
    const float scale = std::min(room->Width() / size.x, room->Height() / size.y);
    RectTransform::Of(&GetNode())->SetSize(size * scale);
}

}  // namespace ruvo::host
