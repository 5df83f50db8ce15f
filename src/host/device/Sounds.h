#pragma once

#include <filesystem>
#include <functional>
#include <string_view>

namespace ruvo::host {

/// Plays short sounds. Without a window, or without loudspeakers, it is silent.
class Sounds {
public:
    /// Plays the asset "Sound/UI_Button.ogg" or ".wav" for "Sound/UI_Button" once, beside the
    /// others. A missing one is logged.
    void Play(std::string_view path) const;

    /// Leads to the loudspeakers.
    void Connect(std::function<void(const std::filesystem::path&)> player) {
        play = std::move(player);
    }

private:
    std::function<void(const std::filesystem::path&)> play;
};

}  // namespace ruvo::host
