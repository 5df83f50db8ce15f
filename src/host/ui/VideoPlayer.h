#pragma once

#include <memory>
#include <string>

#include "host/render/VideoDecoder.h"
#include "host/ui/Image.h"

namespace ruvo::host {

/// Plays a video, scaled to fit the parent's rectangle.
class VideoPlayer final : public Component {
public:
    using Requires = std::tuple<RawImage>;

    void OnFrame() override;

    /// Opens a video asset such as "Films/Intro.ivf" in the next frame. On success, displays the
    /// start of the video and raises `Prepared`. On failure, raises `Failed`.
    void Prepare(std::string path);
    /// Starts playback. Does nothing if no video is prepared.
    void Play() { isPlaying = decoder != nullptr; }
    /// Stops playback and closes the video. Call `Prepare` to play it again.
    void Stop();
    bool IsPlaying() const { return isPlaying; }

    Event<> Prepared;
    /// Raised with an error message if the video can't be opened or decoded.
    Event<const std::string&> Failed;
    /// Raised when playback reaches the end of the video.
    Event<> Ended;

private:
    void Open(const std::string& path);
    void AdvancePlayback();
    void Show();

    std::string pendingPath;
    std::unique_ptr<VideoDecoder> decoder;
    bool isPlaying = false;
    /// How long the current video frame has been displayed, in seconds.
    double elapsedFrameTime = 0;

public:
    static constexpr auto fields = Fields();
};

}  // namespace ruvo::host
