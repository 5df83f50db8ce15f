#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "host/render/Texture.h"

namespace ruvo::host {

/// The application window. Renders the game, plays its audio and receives input.
///
/// To render without a display, set the environment variable SDL_VIDEODRIVER to "offscreen".
class Window {
public:
    struct Options {
        std::string title = "Ruvo";
        /// The window size in logical pixels. If 0, the window is sized to fit the display, with a
        /// phone's aspect ratio.
        int width = 0, height = 0;
        /// Whether to render the 3D world in full detail even without a GPU.
        bool forceFullDetail = false;

        /// Sets the window size from text such as "540x960". Throws if the text is invalid.
        void SetSize(const std::string& text);
    };
    explicit Window(const Options& options);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    /// Runs the main loop until the program quits. Throws if there is no display, unless
    /// SDL_VIDEODRIVER is set.
    void Run();
    /// Processes pending window and input events. Only needed if `Run` isn't used.
    void ProcessEvents();

    /// Returns the last captured frame, or an empty image if there is none.
    const Bitmap& LastFrame() const;
    void SetFrameCaptureEnabled(bool value);
    /// Enables or disables drawing, e.g. to save time between captured frames.
    void SetDrawingEnabled(bool value);

private:
    struct Data;
    std::unique_ptr<Data> data;
};

/// Shows an error in a message box, unless the program was started from a terminal.
void ShowErrorBox(const std::string& text);

/// Saves an image as a PNG file. Throws on failure.
void SaveImage(const Bitmap& pixels, const std::filesystem::path& file);

}  // namespace ruvo::host
