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

/// A fixture with the whole game, a practice server, and a player at home. Saves screenshots if the
/// environment variable PICTURES is set:
///
///     PICTURES=/tmp build/debug/tests/test_economy --gtest_filter='*Shop*'
///
/// The optional variables WIDTH, HEIGHT and LANGUAGE (0 to 4) configure the screenshots.
struct AtHome : GameWithData {
    void Enter(const PracticeGame::Prepare& prepare = {}) {
        if (std::getenv("PICTURES")) {
            setenv("SDL_VIDEODRIVER", "offscreen", 1);
            // Otherwise SDL would turn Ctrl-C into an event, which tests don't handle.
            setenv("SDL_NO_SIGNAL_HANDLERS", "1", 1);
            const auto pixels = [](const char* name, int usual) {
                const char* const value = std::getenv(name);
                return value ? std::atoi(value) : usual;
            };
            window.emplace(host::Window::Options{.width = pixels("WIDTH", 540),
                                                 .height = pixels("HEIGHT", 960)});
            window->SetKeepsFrames(true);
            window->SetDrawingEnabled(false);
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
    void RunUntil(const std::function<bool()>& condition,
                  std::source_location place = std::source_location::current()) {
        game.RunUntil(condition, place);
    }
    /// Saves a screenshot if the environment variable PICTURES is set.
    void SaveScreenshot(const std::string& name) {
        if (!window) return;
        app.RunFor(0.1);
        window->SetDrawingEnabled(true);
        app.AdvanceFrame();
        window->SetDrawingEnabled(false);
        SaveImage(window->LastFrame(),
                  std::filesystem::path(std::getenv("PICTURES")) / (name + ".png"));
    }
    static int CountEvents() {
        return static_cast<int>(
            std::ranges::count_if(Service<StaticDataContainer>().GetDungeonChapterData(),
                                  [](const auto& row) { return Def::IsEventChapter(row.first); }));
    }
    /// Returns the buttons of the home menu, each with the group button that reveals it.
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
    /// Returns the name of the current screen.
    static std::string Current() {
        return SceneManager::Instance().getScene()->GetUIHolder().Current()->GetNode().Name();
    }
    /// Skips time in a single frame, as if the device had been asleep. Doesn't simulate the scene.
    void SkipSeconds(double seconds) {
        auto& clock = Service<host::Clock>();
        clock.SetTimeScale(0);
        app.AdvanceFrame(seconds);
        clock.SetTimeScale(1);
    }
    static bool ObjectExists(std::string_view path) {
        return Service<host::Scenes>().FindNodeByPath(path);
    }

    const std::string menuPath = "Home/TopUIHolder/HomeDefaultOverlay/ZeqBottomMenuLayer/Bg/";
    host::Finger finger;
    std::optional<host::Window> window;
    PracticeGame game{app, folder / "accounts"};
};

}  // namespace ruvo
