#include "base/Log.h"
#include "host/objects/ComponentRegistry.h"
#include "host/time/Clock.h"
#include "host/ui/Selectable.h"
#include "tests/ui/Game.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"
#include "ui/screens/UIButton.h"

namespace ruvo {
namespace {

/// A scene that records its data and button clicks.
class ToldScene : public WufScene {
public:
    void OnCreated() override {
        WufScene::OnCreated();
        if (GetNode().Name() == "Half") throw std::runtime_error("No such piece");
    }
    void OnStarted() override {
        // Loading has finished at this point, so a scene may switch to another one.
        if (push == "Room") SceneManager::Instance().replaceScene(push);
    }
    void onSceneLoaded(const Dictionary& data) override {
        push = data.Get(kPushUI).value_or("");
        if (push == "fail") throw std::runtime_error("No such screen");
        SceneManager::Instance().replaceScene("Room");
    }
    void IUIButtonClicked(host::Component& sender, const AnyRef&) override {
        clickedButtons += sender.GetNode().Name() + " ";
    }

    std::string push, clickedButtons;
};

struct SceneSwitching : Game {
    SceneSwitching() {
        Service<host::ComponentRegistry>().Register<ToldScene>();
        for (const char* name : {"Hall", "Room", "Film", "Half"}) {
            Write("Scenes/" + std::string(name) + ".json", R"({"ToldScene": {}})");
        }
        Write("Scenes/Broken.json", R"({"Nothing": {}})");
        Write("UILayer/Page.json", R"({"UIBaseView": {}, "/AnimatedTitle": {"height": 90}})");
    }

    void SwitchTo(std::string_view name, const Dictionary& data = {}) {
        scenes.replaceScene(name, data);
        app.RunFor(1.2);
    }
    static ToldScene& Told(WufScene* scene) { return dynamic_cast<ToldScene&>(*scene); }

    SceneManager& scenes = SceneManager::Instance();
};

TEST_F(SceneSwitching, PassesSceneDataAndKeepsHistory) {
    scenes.replaceScene("Hall", {{WufScene::kPushUI, "Shop"}});
    scenes.replaceScene("Room");
    // Loading works even while game time is paused.
    Service<host::Clock>().SetTimeScale(0);
    app.RunFor(0.9);
    EXPECT_NE(Service<host::Scenes>().Find("Loading"), nullptr);
    EXPECT_EQ(scenes.getScene(), nullptr);
    app.RunFor(0.3);
    EXPECT_EQ(Told(scenes.getScene()).push, "Shop");
    EXPECT_EQ(Service<host::Scenes>().Find("Loading"), nullptr);
    EXPECT_FALSE(scenes.IsLoading());

    SwitchTo("Hall");
    SwitchTo("");
    SwitchTo("Room");
    EXPECT_EQ(scenes.getCurrentSceneName(), "Room");
    scenes.backScene({{WufScene::kPushUI, "Maze"}});
    app.RunFor(1.2);
    EXPECT_EQ(scenes.getCurrentSceneName(), "Hall");
    EXPECT_EQ(Told(scenes.getScene()).push, "Maze");
    scenes.backScene();
    EXPECT_FALSE(scenes.IsLoading());

    SwitchTo("Film", {{WufScene::kPushUI, "Room"}});
    app.RunFor(1.2);
    EXPECT_EQ(scenes.getCurrentSceneName(), "Room");
}

TEST_F(SceneSwitching, CutsceneOpensAboveTheCurrentScene) {
    SwitchTo("Hall");
    bool isLoaded = false;
    scenes.pushCutScene("Film", {{WufScene::kPushUI, "Egg"}},
                        [&](bool isOpen) { isLoaded = isOpen; });
    EXPECT_TRUE(HUDController::Instance().AnyAlert());
    app.RunFor(1.2);
    EXPECT_TRUE(isLoaded && !scenes.IsLoading());
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    EXPECT_EQ(scenes.getCurrentSceneName(), "Hall");
    EXPECT_EQ(scenes.getScene()->GetNode().Name(), "Hall");
    const host::Scene* const cutscene = Service<host::Scenes>().Find("Film");
    EXPECT_EQ(Told(cutscene->Find("Film")->Get<WufScene>()).push, "Egg");
    EXPECT_TRUE(scenes.IsCutSceneOpen());
    scenes.UnloadScene("Film");
    EXPECT_FALSE(scenes.IsCutSceneOpen());
    EXPECT_EQ(Service<host::Scenes>().Find("Film"), nullptr);
}

TEST_F(SceneSwitching, CutsceneBlocksInputBelowIt) {
    struct Listener : host::Button, host::KeyboardHandler {
        void OnPointerClick(const host::PointerPtr&) override { receivedInput += "tap "; }
        void OnKeyboardEvent(const host::KeyboardEvent& typing) override {
            receivedInput += typing.text;
        }
        std::string receivedInput;
    };
    Write("Scenes/Film.json", R"({"ToldScene": {}, "/Picture": {
        "Canvas": {"sortingLayer": "Top", "sortingOrder": 500}, "Image": {}}})");
    const Log::Capture log;
    SwitchTo("Hall");
    host::Node& button = MakeNode<host::Image, Listener>(
        "Button", &host::CreateNode<host::Canvas>("Page"), {90, 90});
    host::EventSystem::Current().SetFocus(button);
    const auto sendInput = [&] {
        host::Finger().TapImmediately(host::Finger::GetCenter(button));
        Service<host::Input>().Type("a");
        app.RunFor(0.5);
        return std::exchange(button.Get<Listener>()->receivedInput, "");
    };
    ASSERT_EQ(sendInput(), "tap a");
    // The second cutscene fails to load.
    for (const char* const film : {"Film", "Broken"}) {
        SCOPED_TRACE(film);
        scenes.pushCutScene(film);
        // Every server response closes the loading popup.
        HUDController::DismissLoadingHUD();
        EXPECT_EQ(sendInput(), "");
        app.RunFor(0.7);
        if (scenes.IsCutSceneOpen()) EXPECT_EQ(sendInput(), "");
        scenes.UnloadScene(film);
        app.AdvanceFrame();
        EXPECT_EQ(sendInput(), "tap a");
    }
}

TEST_F(SceneSwitching, CutsceneShowsLoadingPopupImmediately) {
    SwitchTo("Hall");
    HUD& confirmPopup = HUDController::createHUD("", "", HUD::HUDType::kConfirm)->push(true);
    app.RunFor(0.5);
    const auto answer = confirmPopup.OnAlertButtonDidClickEvent.Subscribe(
        [&](HUD&, int32_t) { scenes.pushCutScene("Film"); });
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    const auto& loadingPopup = *Service<host::Scenes>().FindComponent<LoadingHUD>();
    for (int frame = 0; frame < 30; ++frame) {
        app.AdvanceFrame();
        ASSERT_EQ(loadingPopup.GetNode().Find("Egg")->Get<host::CanvasGroup>()->Alpha(), 1)
            << frame;
    }
}

TEST_F(SceneSwitching, SceneChangeCancelsLoadingCutscene) {
    SwitchTo("Hall");
    // Counts the frames until the cutscene opens.
    int frames = 0;
    for (scenes.pushCutScene("Film"); !scenes.IsCutSceneOpen(); ++frames) app.AdvanceFrame();
    for (const int waited : {0, frames / 2, frames - 2, frames - 1}) {
        for (const bool isBack : {false, true}) {
            SCOPED_TRACE(Format("after {0} frames, back: {1}", waited, int{isBack}));
            scenes.UnloadScene("Film");
            std::string results;
            scenes.pushCutScene("Film", {},
                                [&](bool isOpen) { results += isOpen ? "open" : "none"; });
            for (int i = 0; i < waited; ++i) app.AdvanceFrame();
            isBack ? scenes.backScene() : scenes.replaceScene("Room");
            // Simulates another tap on the back button.
            scenes.backScene();
            app.RunFor(1.2);
            EXPECT_EQ(scenes.getScene()->GetNode().Name(), isBack ? "Hall" : "Room");
            EXPECT_EQ(results, "none");
            EXPECT_FALSE(scenes.IsLoading() || HUDController::Instance().AnyAlert());
        }
    }
}

TEST_F(SceneSwitching, LoadingEndsAfterAnyFailure) {
    const Log::Capture log;
    // Otherwise the title would also report a failed download.
    MainApplication::Instance().useLocalData = true;
    SwitchTo("Nowhere");
    EXPECT_EQ(scenes.getCurrentSceneName(), "");
    for (const char* name : {"Broken", "Half"}) {
        SwitchTo(name);
        app.RunFor(1.2);
        EXPECT_FALSE(scenes.IsLoading());
        EXPECT_EQ(scenes.getCurrentSceneName(), "MainGameStart");
    }
    SwitchTo("Hall", {{WufScene::kPushUI, "fail"}});
    EXPECT_FALSE(scenes.IsLoading());
    EXPECT_GE(log.Count("No such screen"), 1);
    std::string results;
    const auto recordResult = [&](bool isOpen) { results += isOpen ? "open " : "none "; };
    scenes.pushCutScene("Broken", {}, recordResult);
    scenes.pushCutScene("Film", {}, recordResult);
    scenes.pushCutScene("Nowhere", {}, recordResult);
    app.RunFor(1.2);
    EXPECT_EQ(results, "none none none ");
    EXPECT_FALSE(scenes.IsLoading() || HUDController::Instance().AnyAlert());
}

TEST_F(SceneSwitching, BuiltInSceneReplacesInvalidDownload) {
    const Log::Capture log;
    MainApplication::Instance().useLocalData = true;
    Write("Scenes/MainGameStart.json", R"({"Nothing": {}})");
    SwitchTo("MainGameStart");
    app.RunFor(1.2);
    EXPECT_TRUE(scenes.getScene());
    EXPECT_GE(log.Count("unknown component Nothing"), 1);
}

TEST_F(SceneSwitching, ScreenButtonsNotifyTheScene) {
    SwitchTo("Hall");
    host::Node& screen = host::CreateNode<host::Canvas>("Screen");
    Write("Shop.json", R"({"size": [90, 90], "Image": {}, "UIButton": {}})");
    host::CreateFromTemplate("Shop", &screen);
    host::Finger().Tap("Screen/Shop");
    HUDController::createHUD("", "", HUD::HUDType::kConfirm)->push(true);
    EXPECT_TRUE(scenes.getScene()->OnBackPressed());
    app.RunFor(0.4);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    EXPECT_EQ(Told(scenes.getScene()).clickedButtons, "Shop ");
    EXPECT_FALSE(scenes.getScene()->OnBackPressed());
}

TEST_F(SceneSwitching, SceneChangesLeakNoObjects) {
    SwitchTo("Hall");
    const auto openScreenAndPopups = [&] {
        scenes.getScene()->GetUIHolder().Push("Page");
        for (const bool show : {true, true, false}) {
            HUDController::createHUD("", "", HUD::HUDType::kConfirm)->push(show);
        }
        HUDController::createLoadingHUD();
    };
    openScreenAndPopups();
    SwitchTo("Room");
    SwitchTo("Hall");
    const int nodes = CountNodes();
    for (int i = 0; i < 10; ++i) {
        openScreenAndPopups();
        SwitchTo("Room");
        openScreenAndPopups();
        Service<LanguageMgr>().setLanguage(Service<LanguageMgr>().GetNextLang());
        SwitchTo("Hall");
    }
    EXPECT_EQ(CountNodes(), nodes);
    EXPECT_EQ(HUDController::Instance().popHUD(), nullptr);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

}  // namespace
}  // namespace ruvo
