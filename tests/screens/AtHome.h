#pragma once

#include <cstdlib>

#include "host/window/Window.h"
#include "tests/screens/PracticeGame.h"
#include "tests/ui/Game.h"

namespace ruvo {

/// A player at home, in the whole game with a practice server.
///
///     PICTURES=/tmp build/debug/tests/test_economy --gtest_filter='*Shop*'
struct AtHome : GameWithData {
    void Enter(const PracticeGame::Prepare& prepare = {}) {
        if (std::getenv("PICTURES")) {
            setenv("SDL_VIDEODRIVER", "offscreen", 1);
            const char* const width = std::getenv("WIDTH");
            window.emplace(host::Window::Options{.width = width ? std::atoi(width) : 540});
            window->KeepPictures(true);
            window->SetDrawing(false);
            if (const char* const language = std::getenv("LANGUAGE")) {
                using Language = LanguageMgr::LanguageType;
                Service<LanguageMgr>().setLanguage(Language{std::atoi(language)});
            }
        }
        game.Enter(prepare);
    }
    template <class Screen>
    Screen& Open(std::string_view name, const Dictionary& data = {}) {
        return dynamic_cast<Screen&>(game.Open(name, data));
    }
    void PlayUntil(const std::function<bool()>& condition) { game.PlayUntil(condition); }
    /// Saves what is seen, when the variable PICTURES names a folder.
    void Shoot(const std::string& name) {
        if (!window) return;
        app.PlayFor(0.1);
        window->SetDrawing(true);
        app.Frame();
        window->SetDrawing(false);
        SavePicture(window->Picture(),
                    std::filesystem::path(std::getenv("PICTURES")) / (name + ".png"));
    }
    static Player& Me() { return PracticeGame::Me(); }

    host::Finger finger;
    std::optional<host::Window> window;
    PracticeGame game{app, folder / "accounts"};
};

}  // namespace ruvo
