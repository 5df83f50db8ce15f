#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "host/render/Texture.h"

namespace ruvo::host {

/// Displays the program in a window, and handles touch, mouse and keyboard input.
///
/// Set the environment variable SDL_VIDEODRIVER to "offscreen" to render without a display.
class Window {
public:
    struct Options {
        std::string title = "Ruvo";
        /// The size in desktop units, which may be larger than pixels. If 0, the window has the
        /// proportions of a phone and fits the display.
        int width = 0, height = 0;
        /// If true, the world is rendered in full detail even without a GPU.
        bool fullDetail = false;

        /// Parses a size such as "540x960". Throws if `text` is invalid.
        void SetSize(const std::string& text);
    };
    explicit Window(const Options& options);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    /// Runs frames in real time until the program quits. Throws if there is no display, unless
    /// SDL_VIDEODRIVER is set.
    void Run();
    /// Processes pending input. Only needed by programs that don't call `Run`.
    void ProcessEvents();

    /// Returns the last frame that was drawn while `SetKeepsFrames` was on, or an empty image if
    /// there is none.
    const Pixels& LastFrame() const;
    void SetKeepsFrames(bool value);
    /// Enables or disables drawing. Programs that only need a few images run faster without it.
    void SetDrawingEnabled(bool value);

private:
    struct Data;
    std::unique_ptr<Data> data;
};

/// Shows an error in a message box, unless the program was started in a terminal.
void ShowErrorBox(const std::string& text);

/// Saves an image as a PNG file. Throws if that fails.
void SaveImage(const Pixels& pixels, const std::filesystem::path& file);

}  // namespace ruvo::host
