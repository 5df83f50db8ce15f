#pragma once

#include <algorithm>
#include <cstdlib>

#include "definitions/Formulas.h"
#include "definitions/StaticDataContainer.h"
#include "host/time/Clock.h"
#include "host/window/Window.h"
#include "tests/screens/PracticeGame.h"
#include "tests/ui/Game.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

/// A player at home, in the whole game with a practice server.
///
///     PICTURES=/tmp build/debug/tests/test_economy --gtest_filter='*Shop*'
///
/// Pictures may have another WIDTH, HEIGHT and LANGUAGE (0 to 4).
struct AtHome : GameWithData {
    void Enter(const PracticeGame::Prepare& prepare = {}) {
        if (std::getenv("PICTURES")) {
            setenv("SDL_VIDEODRIVER", "offscreen", 1);
            // Nobody would hear that SDL has caught Ctrl-C.
            setenv("SDL_NO_SIGNAL_HANDLERS", "1", 1);
            const auto pixels = [](const char* name, int usual) {
                const char* const value = std::getenv(name);
                return value ? std::atoi(value) : usual;
            };
            window.emplace(host::Window::Options{.width = pixels("WIDTH", 540),
                                                 .height = pixels("HEIGHT", 960)});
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
    void PlayUntil(const std::function<bool()>& condition,
                   std::source_location place = std::source_location::current()) {
        game.PlayUntil(condition, place);
    }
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
    static int CountEvents() {
        return static_cast<int>(
            std::ranges::count_if(Service<StaticDataContainer>().GetDungeonChapterData(),
                                  [](const auto& row) { return Def::IsEventChapter(row.first); }));
    }
    /// The buttons of the menu at home, each with the one that shows it.
    static std::vector<std::pair<std::string, std::string>> MenuButtons() {
        const HomeSubPanelData& groups = Service<UIExtraData>().GetHomeSubPanelData();
        std::vector<std::pair<std::string, std::string>> found;
        const auto add = [&](const char* group, const std::vector<std::string>& buttons) {
            for (const std::string& button : buttons) found.emplace_back(group, button);
        };
        add("BtnCastle", groups.castleBtns);
        add("BtnBattle", groups.battleBtns);
        add("BtnBreeding", groups.breedingBtns);
        add("BtnTrade", groups.tradeBtns);
        return found;
    }
    /// The name of the screen on display.
    static std::string Current() {
        return SceneManager::Instance().getScene()->GetUIHolder().Current()->GetNode().Name();
    }
    /// As on a device that sleeps: the town doesn't live through each second.
    void LetTimePass(double seconds) {
        auto& clock = Service<host::Clock>();
        clock.SetTimeScale(0);
        app.Frame(seconds);
        clock.SetTimeScale(1);
    }
    static bool IsThere(std::string_view path) { return Service<host::Scenes>().FindPath(path); }

    const std::string menu = "Home/TopUIHolder/HomeDefaultOverlay/ZeqBottomMenuLayer/Bg/";
    host::Finger finger;
    std::optional<host::Window> window;
    PracticeGame game{app, folder / "accounts"};
};

}  // namespace ruvo
