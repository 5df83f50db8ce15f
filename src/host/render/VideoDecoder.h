#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include "host/render/Texture.h"

namespace ruvo::host {

/// Decodes a video frame by frame. Supports VP9 video without audio in IVF files.
class VideoDecoder {
public:
    /// Opens a video file. Throws if the file is missing or isn't a supported video.
    explicit VideoDecoder(const std::filesystem::path& file);
    ~VideoDecoder();
    VideoDecoder(const VideoDecoder&) = delete;
    VideoDecoder& operator=(const VideoDecoder&) = delete;

    int Width() const { return width; }
    int Height() const { return height; }
    /// Returns the frame rate in frames per second.
    double FrameRate() const { return rate; }

    /// Decodes the next frame. Returns false at the end of the video. Throws if the file is
    /// corrupt.
    bool DecodeNextFrame();
    Bitmap CurrentFrame() const;

private:
    struct Decoder;

    std::string data;
    std::string_view unreadData;
    int width, height;
    double rate;
    std::unique_ptr<Decoder> decoder;
};

}  // namespace ruvo::host
