#include "base/Log.h"
#include "host/objects/ComponentTypes.h"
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
        clicked += sender.GetNode().Name() + " ";
    }

    std::string push, clicked;
};

struct SceneSwitching : Game {
    SceneSwitching() {
        Service<host::ComponentTypes>().Register<ToldScene>();
        for (const char* name : {"Hall", "Room", "Film", "Half"}) {
            Write("Scenes/" + std::string(name) + ".json", R"({"ToldScene": {}})");
        }
        Write("Scenes/Broken.json", R"({"Nothing": {}})");
        Write("UILayer/Page.json", R"({"UIBaseView": {}, "/AnimatedTitle": {"height": 90}})");
    }

    void Go(std::string_view name, const Dictionary& data = {}) {
        scenes.replaceScene(name, data);
        app.RunFor(1.2);
    }
    static ToldScene& Told(WufScene* scene) { return dynamic_cast<ToldScene&>(*scene); }

    SceneManager& scenes = SceneManager::Instance();
};

TEST_F(SceneSwitching, PassesDataAndRemembersHistory) {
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

    Go("Hall");
    Go("");
    Go("Room");
    EXPECT_EQ(scenes.getCurrentSceneName(), "Room");
    scenes.backScene({{WufScene::kPushUI, "Maze"}});
    app.RunFor(1.2);
    EXPECT_EQ(scenes.getCurrentSceneName(), "Hall");
    EXPECT_EQ(Told(scenes.getScene()).push, "Maze");
    scenes.backScene();
    EXPECT_FALSE(scenes.IsLoading());

    Go("Film", {{WufScene::kPushUI, "Room"}});
    app.RunFor(1.2);
    EXPECT_EQ(scenes.getCurrentSceneName(), "Room");
}

TEST_F(SceneSwitching, CutsceneOpensAboveTheCurrentScene) {
    Go("Hall");
    bool isLoaded = false;
    scenes.pushCutScene("Film", {{WufScene::kPushUI, "Egg"}},
                        [&](bool isOpen) { isLoaded = isOpen; });
    EXPECT_TRUE(HUDController::Instance().AnyAlert());
    app.RunFor(1.2);
    EXPECT_TRUE(isLoaded && !scenes.IsLoading());
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    EXPECT_EQ(scenes.getCurrentSceneName(), "Hall");
    EXPECT_EQ(scenes.getScene()->GetNode().Name(), "Hall");
    const host::Scene* const film = Service<host::Scenes>().Find("Film");
    EXPECT_EQ(Told(film->Find("Film")->Get<WufScene>()).push, "Egg");
    EXPECT_TRUE(scenes.HasCutScene());
    scenes.UnloadScene("Film");
    EXPECT_FALSE(scenes.HasCutScene());
    EXPECT_EQ(Service<host::Scenes>().Find("Film"), nullptr);
}

TEST_F(SceneSwitching, CutsceneBlocksInputBelowIt) {
    struct Listener : host::Button, host::KeyboardHandler {
        void OnPointerClick(const host::PointerPtr&) override { heard += "tap "; }
        void OnKeyboardEvent(const host::KeyboardEvent& typing) override { heard += typing.text; }
        std::string heard;
    };
    Write("Scenes/Film.json", R"({"ToldScene": {}, "/Picture": {
        "Canvas": {"sortingLayer": "Top", "sortingOrder": 500}, "Image": {}}})");
    const Log::Capture log;
    Go("Hall");
    host::Node& button =
        Make<host::Image, Listener>("Button", &host::CreateNode<host::Canvas>("Page"), {90, 90});
    host::EventSystem::Current().SetFocus(button);
    const auto listen = [&] {
        host::Finger().TapImmediately(host::Finger::GetCenter(button));
        Service<host::Input>().Type("a");
        app.RunFor(0.5);
        return std::exchange(button.Get<Listener>()->heard, "");
    };
    ASSERT_EQ(listen(), "tap a");
    // The second cutscene fails to load.
    for (const char* const film : {"Film", "Broken"}) {
        SCOPED_TRACE(film);
        scenes.pushCutScene(film);
        // Every server response closes the loading popup.
        HUDController::DismissLoadingHUD();
        EXPECT_EQ(listen(), "");
        app.RunFor(0.7);
        if (scenes.HasCutScene()) EXPECT_EQ(listen(), "");
        scenes.UnloadScene(film);
        app.AdvanceFrame();
        EXPECT_EQ(listen(), "tap a");
    }
}

TEST_F(SceneSwitching, CutsceneShowsLoadingPopupAtOnce) {
    Go("Hall");
    HUD& question = HUDController::createHUD("", "", HUD::HUDType::kConfirm)->push(true);
    app.RunFor(0.5);
    const auto answer = question.OnAlertButtonDidClickEvent.Subscribe(
        [&](HUD&, int32_t) { scenes.pushCutScene("Film"); });
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    const auto& sign = *Service<host::Scenes>().FindComponent<LoadingHUD>();
    for (int frame = 0; frame < 30; ++frame) {
        app.AdvanceFrame();
        ASSERT_EQ(sign.GetNode().Find("Egg")->Get<host::CanvasGroup>()->Alpha(), 1) << frame;
    }
}

TEST_F(SceneSwitching, SceneChangeCancelsLoadingCutscene) {
    Go("Hall");
    // Counts the frames until the cutscene opens.
    int frames = 0;
    for (scenes.pushCutScene("Film"); !scenes.HasCutScene(); ++frames) app.AdvanceFrame();
    for (const int waited : {0, frames / 2, frames - 2, frames - 1}) {
        for (const bool isBack : {false, true}) {
            SCOPED_TRACE(Format("after {0} frames, back: {1}", waited, int{isBack}));
            scenes.UnloadScene("Film");
            std::string answers;
            scenes.pushCutScene("Film", {},
                                [&](bool isOpen) { answers += isOpen ? "open" : "none"; });
            for (int i = 0; i < waited; ++i) app.AdvanceFrame();
            isBack ? scenes.backScene() : scenes.replaceScene("Room");
            // Simulates another tap on the back button.
            scenes.backScene();
            app.RunFor(1.2);
            EXPECT_EQ(scenes.getScene()->GetNode().Name(), isBack ? "Hall" : "Room");
            EXPECT_EQ(answers, "none");
            EXPECT_FALSE(scenes.IsLoading() || HUDController::Instance().AnyAlert());
        }
    }
}

TEST_F(SceneSwitching, LoadingEndsAfterAnyFailure) {
    const Log::Capture log;
    // Otherwise the title would also report a failed download.
    MainApplication::Instance().useLocalData = true;
    Go("Nowhere");
    EXPECT_EQ(scenes.getCurrentSceneName(), "");
    for (const char* name : {"Broken", "Half"}) {
        Go(name);
        app.RunFor(1.2);
        EXPECT_FALSE(scenes.IsLoading());
        EXPECT_EQ(scenes.getCurrentSceneName(), "MainGameStart");
    }
    Go("Hall", {{WufScene::kPushUI, "fail"}});
    EXPECT_FALSE(scenes.IsLoading());
    EXPECT_GE(log.Count("No such screen"), 1);
    std::string answers;
    const auto note = [&](bool isOpen) { answers += isOpen ? "open " : "none "; };
    scenes.pushCutScene("Broken", {}, note);
    scenes.pushCutScene("Film", {}, note);
    scenes.pushCutScene("Nowhere", {}, note);
    app.RunFor(1.2);
    EXPECT_EQ(answers, "none none none ");
    EXPECT_FALSE(scenes.IsLoading() || HUDController::Instance().AnyAlert());
}

TEST_F(SceneSwitching, BuiltInSceneReplacesBrokenDownload) {
    const Log::Capture log;
    MainApplication::Instance().useLocalData = true;
    Write("Scenes/MainGameStart.json", R"({"Nothing": {}})");
    Go("MainGameStart");
    app.RunFor(1.2);
    EXPECT_TRUE(scenes.getScene());
    EXPECT_GE(log.Count("unknown component Nothing"), 1);
}

TEST_F(SceneSwitching, ScreenButtonsNotifyTheScene) {
    Go("Hall");
    host::Node& screen = host::CreateNode<host::Canvas>("Screen");
    Write("Shop.json", R"({"size": [90, 90], "Image": {}, "UIButton": {}})");
    host::CreateFromTemplate("Shop", &screen);
    host::Finger().Tap("Screen/Shop");
    HUDController::createHUD("", "", HUD::HUDType::kConfirm)->push(true);
    EXPECT_TRUE(scenes.getScene()->OnBackPressed());
    app.RunFor(0.4);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    EXPECT_EQ(Told(scenes.getScene()).clicked, "Shop ");
    EXPECT_FALSE(scenes.getScene()->OnBackPressed());
}

TEST_F(SceneSwitching, SceneChangesLeakNoObjects) {
    Go("Hall");
    const auto use = [&] {
        scenes.getScene()->GetUIHolder().Push("Page");
        for (const bool show : {true, true, false}) {
            HUDController::createHUD("", "", HUD::HUDType::kConfirm)->push(show);
        }
        HUDController::createLoadingHUD();
    };
    use();
    Go("Room");
    Go("Hall");
    const int nodes = LiveNodes();
    for (int i = 0; i < 10; ++i) {
        use();
        Go("Room");
        use();
        Service<LanguageMgr>().setLanguage(Service<LanguageMgr>().GetNextLang());
        Go("Hall");
    }
    EXPECT_EQ(LiveNodes(), nodes);
    EXPECT_EQ(HUDController::Instance().popHUD(), nullptr);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

}  // namespace
}  // namespace ruvo
