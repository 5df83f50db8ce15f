#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "definitions/Formulas.h"
#include "definitions/StaticDataContainer.h"
#include "host/objects/ComponentRegistry.h"
#include "host/time/Clock.h"
#include "host/window/Window.h"
#include "tests/screens/PracticeGame.h"
#include "tests/ui/Game.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

/// A fixture with the complete game, connected to a practice server. Saves a screenshot for each
/// second of play to the folder that the environment variable PICTURES specifies:
///
///     PICTURES=/tmp build/debug/tests/test_economy --gtest_filter='*Shop*'
///
/// The optional variables WIDTH, HEIGHT and LANGUAGE (0 to 4) set their size and language.
struct GameWithServer : GameWithData {
    void StartGame(const PracticeGame::Prepare& prepareAccount = {}) {
        if (std::getenv("PICTURES")) {
            setenv("SDL_VIDEODRIVER", "offscreen", 1);
            // Without this, SDL would convert Ctrl+C into an event that tests don't handle.
            setenv("SDL_NO_SIGNAL_HANDLERS", "1", 1);
            const auto getPixelCount = [](const char* name, int defaultValue) {
                const char* const value = std::getenv(name);
                return value ? std::atoi(value) : defaultValue;
            };
            window.emplace(host::Window::Options{.width = getPixelCount("WIDTH", 540),
                                                 .height = getPixelCount("HEIGHT", 960)});
            window->SetFrameCaptureEnabled(true);
            window->SetDrawingEnabled(false);
            if (const char* const language = std::getenv("LANGUAGE")) {
                using Language = LanguageMgr::LanguageType;
                Service<LanguageMgr>().setLanguage(Language{std::atoi(language)});
            }
            recording = app.Subscribe(host::FramePhase::Input, [this] { RecordScreen(); });
        }
        game.StartGame(prepareAccount);
    }
    /// Like `StartGame`, but with an empty scene instead of the town. Halves the run time of tests
    /// that open their screens directly.
    void StartGameWithoutTown(const PracticeGame::Prepare& prepareAccount = {}) {
        Service<host::ComponentRegistry>().Register<WufScene>();
        Write("Scenes/Home.json", R"({"WufScene": {}})");
        StartGame(prepareAccount);
    }
    template <class Screen>
    Screen& Open(std::string_view name, const Dictionary& data = {}) {
        return dynamic_cast<Screen&>(game.Open(name, data));
    }
    void RunUntil(const std::function<bool()>& condition,
                  std::source_location location = std::source_location::current()) {
        game.RunUntil(condition, location);
    }
    /// Draws the first frame of each second, and saves it at the start of the next frame.
    void RecordScreen() {
        if (isRecordingFrame) {
            std::string name = testing::UnitTest::GetInstance()->current_test_info()->name();
            std::ranges::replace(name, '/', '-');
            SaveLastFrame(Format("{0}-{1:000}", name, recordedSecond));
            window->SetDrawingEnabled(false);
        }
        const double second = std::floor(Service<host::Clock>().Time());
        isRecordingFrame = second > recordedSecond;
        if (isRecordingFrame) window->SetDrawingEnabled(true);
        recordedSecond = second;
    }
    /// Saves an additional screenshot under a name of its own if PICTURES is set.
    void SaveScreenshot(const std::string& name) {
        if (!window) return;
        app.RunFor(0.1);
        window->SetDrawingEnabled(true);
        app.AdvanceFrame();
        window->SetDrawingEnabled(false);
        SaveLastFrame(name);
    }
    void SaveLastFrame(const std::string& name) const {
        SaveImage(window->LastFrame(),
                  std::filesystem::path(std::getenv("PICTURES")) / (name + ".png"));
    }
    static int CountEventChapters() {
        return static_cast<int>(
            std::ranges::count_if(Service<StaticDataContainer>().GetDungeonChapterData(),
                                  [](const auto& row) { return Def::IsEventChapter(row.first); }));
    }
    /// Returns the buttons in the home menu's groups, as pairs of a group button and a button that
    /// it reveals.
    static std::vector<std::pair<std::string, std::string>> GetMenuButtons() {
        const HomeSubPanelData& groups = Service<UIExtraData>().GetHomeSubPanelData();
        std::vector<std::pair<std::string, std::string>> menuButtons;
        const auto addGroup = [&](const char* group, const std::vector<std::string>& buttons) {
            for (const std::string& button : buttons) menuButtons.emplace_back(group, button);
        };
        addGroup("BtnCastle", groups.castleBtns);
        addGroup("BtnBattle", groups.battleBtns);
        addGroup("BtnBreeding", groups.breedingBtns);
        addGroup("BtnTrade", groups.tradeBtns);
        return menuButtons;
    }
    /// Returns the name of the current screen.
    static std::string Current() {
        return SceneManager::Instance().getScene()->GetUIHolder().Current()->GetNode().Name();
    }
    /// Advances the clock in a single frame, as if the device had been asleep. The scene is paused
    /// meanwhile.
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
    bool isRecordingFrame = false;
    double recordedSecond = 0;
    Subscription recording;
    PracticeGame game{app, folder / "accounts"};
};

}  // namespace ruvo
