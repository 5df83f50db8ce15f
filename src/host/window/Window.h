#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "host/render/Texture.h"

namespace ruvo::host {

/// The window that shows the running program and hears fingers, mouse and keys.
///
/// With SDL_VIDEODRIVER=offscreen it draws without a display.
class Window {
public:
    struct Options {
        std::string title = "Ruvo";
        /// In the desktop's units; a display with small pixels has more of them. Without them the
        /// window has the shape of a phone and suits the display.
        int width = 0, height = 0;
        /// Draws the world in full detail where no graphics chip helps, too.
        bool thorough = false;

        /// From a text such as "540x960".
        void SetSize(const std::string& text);
    };
    explicit Window(const Options& options);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    /// Plays frames until the program quits. Time passes by itself. Fails where nobody could see
    /// them and nobody asked for that.
    void Run();
    /// Hears the player; for programs that play their frames themselves.
    void TakeEvents();

    /// The last frame that was drawn while pictures were kept; empty before the first.
    const Pixels& Picture() const;
    void KeepPictures(bool value);
    /// Programs that want to see one moment need not draw those before it.
    void SetDrawing(bool value);

private:
    struct Data;
    std::unique_ptr<Data> data;
};

/// Tells those who have started the program without a terminal why it ends.
void ShowProblem(const std::string& text);

/// Writes a PNG file.
void SavePicture(const Pixels& pixels, const std::filesystem::path& file);

}  // namespace ruvo::host
