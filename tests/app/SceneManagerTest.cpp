#include <gmock/gmock.h>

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

using testing::ElementsAre;

/// A scene that records the screen it is asked to open, and clicks on its buttons.
class RecordingScene : public WufScene {
public:
    void onSceneLoaded(const Dictionary& data) override {
        requestedScreen = data.Get(kPushUI).value_or("");
        // Has no effect, because the scene change hasn't finished yet.
        SceneManager::Instance().replaceScene("Room");
    }
    void IUIButtonClicked(host::Component& sender, const AnyRef&) override {
        clickedButtons.push_back(sender.GetNode().Name());
    }

    std::string requestedScreen;
    std::vector<std::string> clickedButtons;
};

/// A scene that switches to the one named in its data, which it receives before it starts.
class RedirectingScene : public WufScene {
public:
    void onSceneLoaded(const Dictionary& data) override { target = data.Get(kPushUI).value_or(""); }
    void OnStarted() override { SceneManager::Instance().replaceScene(target); }

private:
    std::string target;
};

class CreationFailureScene : public WufScene {
public:
    void OnCreated() override {
        WufScene::OnCreated();
        throw std::runtime_error("No such piece");
    }
};

class DataFailureScene : public WufScene {
public:
    void onSceneLoaded(const Dictionary&) override { throw std::runtime_error("No such screen"); }
};

struct SceneSwitching : Game {
    SceneSwitching() {
        Service<host::ComponentRegistry>()
            .Register<RecordingScene, RedirectingScene, CreationFailureScene, DataFailureScene>();
        for (const char* name : {"Hall", "Room", "Film"}) {
            Write("Scenes/" + std::string(name) + ".json", R"({"RecordingScene": {}})");
        }
        Write("Scenes/Redirect.json", R"({"RedirectingScene": {}})");
        Write("Scenes/CreationFailure.json", R"({"CreationFailureScene": {}})");
        Write("Scenes/DataFailure.json", R"({"DataFailureScene": {}})");
        Write("Scenes/Broken.json", R"({"Nothing": {}})");
        Write("UILayer/Page.json", R"({"UIBaseView": {}, "/AnimatedTitle": {"height": 90}})");
    }

    void SwitchTo(std::string_view name, const Dictionary& data = {}) {
        scenes.replaceScene(name, data);
        app.RunFor(loadingTime);
    }
    RecordingScene& CurrentScene() const {
        return dynamic_cast<RecordingScene&>(*scenes.getScene());
    }
    std::string GetOpenSceneName() const { return scenes.getScene()->GetNode().Name(); }
    static HUD& OpenMessage() {
        return HUDController::createHUD("", "", HUD::HUDType::kConfirm)->push(true);
    }

    /// Enough for a scene or cutscene to open, in seconds.
    static constexpr double loadingTime = 1.2;
    SceneManager& scenes = SceneManager::Instance();
};

TEST_F(SceneSwitching, ShowsLoadingSceneEvenWhilePaused) {
    const auto isLoadingSceneOpen = [] {
        return Service<host::Scenes>().Find("Loading") != nullptr;
    };
    Service<host::Clock>().SetTimeScale(0);
    scenes.replaceScene("Hall");

    // The loading scene is shown for a second.
    app.RunFor(0.9);
    EXPECT_TRUE(isLoadingSceneOpen());
    EXPECT_EQ(scenes.getScene(), nullptr);

    app.RunFor(0.3);
    EXPECT_FALSE(isLoadingSceneOpen());
    EXPECT_EQ(GetOpenSceneName(), "Hall");
    EXPECT_FALSE(scenes.IsLoading());
}

TEST_F(SceneSwitching, IgnoresRequestsDuringSceneChange) {
    scenes.replaceScene("Hall", {{WufScene::kPushUI, "Shop"}});
    scenes.replaceScene("Room");
    app.RunFor(loadingTime);
    EXPECT_EQ(scenes.getCurrentSceneName(), "Hall");
    EXPECT_EQ(CurrentScene().requestedScreen, "Shop");
}

TEST_F(SceneSwitching, BackReturnsToPreviousScene) {
    SwitchTo("Hall");
    // Neither of these adds a scene to the history.
    SwitchTo("Hall");
    SwitchTo("");
    SwitchTo("Room");
    EXPECT_EQ(scenes.getCurrentSceneName(), "Room");

    scenes.backScene({{WufScene::kPushUI, "Maze"}});
    app.RunFor(loadingTime);
    EXPECT_EQ(scenes.getCurrentSceneName(), "Hall");
    EXPECT_EQ(CurrentScene().requestedScreen, "Maze");

    scenes.backScene();
    EXPECT_FALSE(scenes.IsLoading()) << "there is no earlier scene";
}

TEST_F(SceneSwitching, SceneMayRedirectWhenItStarts) {
    SwitchTo("Redirect", {{WufScene::kPushUI, "Room"}});
    app.RunFor(loadingTime);
    EXPECT_EQ(scenes.getCurrentSceneName(), "Room");
}

TEST_F(SceneSwitching, CutsceneOpensAboveTheCurrentScene) {
    SwitchTo("Hall");
    bool isOpen = false;
    scenes.pushCutScene("Film", {{WufScene::kPushUI, "Egg"}},
                        [&](bool hasOpened) { isOpen = hasOpened; });
    EXPECT_TRUE(HUDController::Instance().AnyAlert()) << "the loading popup is shown";

    app.RunFor(loadingTime);
    EXPECT_TRUE(isOpen);
    EXPECT_FALSE(scenes.IsLoading());
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    EXPECT_TRUE(scenes.IsCutSceneOpen());
    const host::Scene* const cutscene = Service<host::Scenes>().Find("Film");
    ASSERT_NE(cutscene, nullptr);
    EXPECT_EQ(cutscene->Find("Film")->Get<RecordingScene>()->requestedScreen, "Egg");
    EXPECT_EQ(scenes.getCurrentSceneName(), "Hall");
    EXPECT_EQ(GetOpenSceneName(), "Hall");

    scenes.UnloadScene("Film");
    EXPECT_FALSE(scenes.IsCutSceneOpen());
    EXPECT_EQ(Service<host::Scenes>().Find("Film"), nullptr);
}

TEST_F(SceneSwitching, LoadingPopupReplacesMessageWithoutFading) {
    SwitchTo("Hall");
    const auto subscription = OpenMessage().OnAlertButtonDidClickEvent.Subscribe(
        [&](HUD&, int32_t) { scenes.pushCutScene("Film"); });
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");

    const auto& loadingPopup = *Service<host::Scenes>().FindComponent<LoadingHUD>();
    constexpr int halfSecond = 30;
    for (int frame = 0; frame < halfSecond; ++frame) {
        app.AdvanceFrame();
        ASSERT_EQ(loadingPopup.GetNode().Find("Egg")->Get<host::CanvasGroup>()->Alpha(), 1)
            << "in frame " << frame;
    }
}

TEST_F(SceneSwitching, SceneChangeCancelsLoadingCutscene) {
    SwitchTo("Hall");
    int loadingFrames = 0;
    for (scenes.pushCutScene("Film"); !scenes.IsCutSceneOpen(); ++loadingFrames) app.AdvanceFrame();
    scenes.UnloadScene("Film");

    std::vector<bool> results;
    const auto loadCutscene = [&](int frames) {
        results.clear();
        scenes.pushCutScene("Film", {}, [&](bool hasOpened) { results.push_back(hasOpened); });
        for (int i = 0; i < frames; ++i) app.AdvanceFrame();
    };
    const auto expectOnlyScene = [&](const char* name) {
        app.RunFor(loadingTime);
        EXPECT_THAT(results, ElementsAre(false));
        EXPECT_FALSE(scenes.IsLoading());
        EXPECT_FALSE(HUDController::Instance().AnyAlert());
        EXPECT_EQ(GetOpenSceneName(), name);
    };
    for (const int frames : {0, loadingFrames / 2, loadingFrames - 2, loadingFrames - 1}) {
        SCOPED_TRACE(Format("after {0} frames", frames));
        loadCutscene(frames);
        scenes.replaceScene("Room");
        // Has no effect, because the scene is already changing.
        scenes.backScene();
        expectOnlyScene("Room");

        loadCutscene(frames);
        scenes.backScene();
        expectOnlyScene("Hall");
    }
}

/// A fixture with a focused button, which records the input that reaches it.
struct InputBelowCutscene : SceneSwitching {
    struct Listener : host::Button, host::KeyboardHandler {
        void OnPointerClick(const host::PointerPtr&) override { receivedInput += "tap "; }
        void OnKeyboardEvent(const host::KeyboardEvent& typing) override {
            receivedInput += typing.text;
        }
        std::string receivedInput;
    };

    InputBelowCutscene() {
        Write("Scenes/Film.json", R"({"RecordingScene": {}, "/Picture": {
            "Canvas": {"sortingLayer": "Top", "sortingOrder": 500}, "Image": {}}})");
        SwitchTo("Hall");
        button = &MakeNode<host::Image, Listener>("Button", &host::CreateNode<host::Canvas>("Page"),
                                                  {90, 90});
        host::EventSystem::Current().SetFocus(*button);
    }
    /// Taps the button and presses a key. Returns the input that the button has received.
    std::string TapAndType() {
        host::Finger().TapImmediately(host::Finger::GetCenter(*button));
        Service<host::Input>().Type("a");
        app.RunFor(0.5);
        return std::exchange(button->Get<Listener>()->receivedInput, "");
    }

    host::Node* button;
};

TEST_F(InputBelowCutscene, IsBlockedUntilCutsceneClosesOrFails) {
    const Log::Capture log;
    ASSERT_EQ(TapAndType(), "tap a");
    scenes.pushCutScene("Film");
    // Every server response closes the loading popup.
    HUDController::DismissLoadingHUD();
    EXPECT_EQ(TapAndType(), "") << "the cutscene is still loading";

    app.RunFor(loadingTime);
    ASSERT_TRUE(scenes.IsCutSceneOpen());
    EXPECT_EQ(TapAndType(), "") << "the cutscene is in front";

    scenes.UnloadScene("Film");
    app.AdvanceFrame();
    EXPECT_EQ(TapAndType(), "tap a");

    // This cutscene can't be loaded.
    scenes.pushCutScene("Broken");
    EXPECT_EQ(TapAndType(), "");
    app.RunFor(loadingTime);
    EXPECT_EQ(TapAndType(), "tap a");
}

TEST_F(SceneSwitching, TitleReplacesScenesThatCantBeLoaded) {
    const Log::Capture log;
    // Otherwise the title would also report a failed download.
    MainApplication::Instance().useLocalData = true;
    for (const char* name : {"Broken", "CreationFailure"}) {
        SwitchTo(name);
        app.RunFor(loadingTime);
        EXPECT_FALSE(scenes.IsLoading()) << name;
        EXPECT_EQ(scenes.getCurrentSceneName(), "MainGameStart") << name;
    }
}

TEST_F(SceneSwitching, UnknownSceneIsIgnored) {
    const Log::Capture log;
    SwitchTo("Nowhere");
    EXPECT_EQ(scenes.getCurrentSceneName(), "");
}

TEST_F(SceneSwitching, LoadingEndsEvenIfSceneRejectsItsData) {
    const Log::Capture log;
    SwitchTo("DataFailure");
    EXPECT_FALSE(scenes.IsLoading());
    EXPECT_GE(log.Count("No such screen"), 1);
}

TEST_F(SceneSwitching, EachFailedCutsceneIsReported) {
    const Log::Capture log;
    SwitchTo("Hall");
    std::vector<std::string> results;
    const auto push = [&](const std::string& name) {
        scenes.pushCutScene(name, {}, [&results, name](bool isOpen) {
            results.push_back(name + (isOpen ? " opened" : " failed"));
        });
    };
    push("Nowhere");
    push("Broken");
    // Fails immediately, because the previous cutscene is still loading.
    push("Film");
    app.RunFor(loadingTime);
    EXPECT_THAT(results, ElementsAre("Nowhere failed", "Film failed", "Broken failed"));
    EXPECT_FALSE(scenes.IsLoading());
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(SceneSwitching, BuiltInSceneReplacesInvalidDownload) {
    const Log::Capture log;
    MainApplication::Instance().useLocalData = true;
    Write("Scenes/MainGameStart.json", R"({"Nothing": {}})");
    SwitchTo("MainGameStart");
    app.RunFor(loadingTime);
    EXPECT_TRUE(scenes.getScene());
    EXPECT_GE(log.Count("unknown component Nothing"), 1);
}

TEST_F(SceneSwitching, OnlyButtonsOutsidePopupsNotifyTheScene) {
    SwitchTo("Hall");
    Write("Shop.json", R"({"size": [90, 90], "Image": {}, "UIButton": {}})");
    host::CreateFromTemplate("Shop", &host::CreateNode<host::Canvas>("Screen"));
    host::Finger().Tap("Screen/Shop");

    OpenMessage();
    app.RunFor(0.4);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    EXPECT_THAT(CurrentScene().clickedButtons, ElementsAre("Shop"));
}

TEST_F(SceneSwitching, BackKeyIsConsumedWhilePopupIsOpen) {
    SwitchTo("Hall");
    HUD& message = OpenMessage();
    EXPECT_TRUE(scenes.getScene()->OnBackPressed());
    message.Dismiss();
    EXPECT_FALSE(scenes.getScene()->OnBackPressed());
}

TEST_F(SceneSwitching, SceneChangesLeakNoObjects) {
    const auto openScreenAndPopups = [&] {
        scenes.getScene()->GetUIHolder().Push("Page");
        OpenMessage();
        OpenMessage();
        // This message waits until another one closes.
        HUDController::createHUD("", "", HUD::HUDType::kConfirm)->push(false);
        HUDController::createLoadingHUD();
    };
    const auto visitBothScenes = [&] {
        openScreenAndPopups();
        SwitchTo("Room");
        openScreenAndPopups();
        // Updates all texts that still exist.
        Service<LanguageMgr>().setLanguage(Service<LanguageMgr>().GetNextLang());
        SwitchTo("Hall");
    };
    SwitchTo("Hall");
    visitBothScenes();
    const int nodeCount = CountNodes();
    for (int i = 0; i < 10; ++i) visitBothScenes();
    EXPECT_EQ(CountNodes(), nodeCount);
    EXPECT_EQ(HUDController::Instance().popHUD(), nullptr) << "no message is waiting any more";
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

}  // namespace
}  // namespace ruvo
