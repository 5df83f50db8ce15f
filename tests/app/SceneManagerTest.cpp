#include <gmock/gmock.h>

#include "app/GameStartScene.h"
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

/// A scene that requests another one before its own scene change has finished.
class ImpatientScene : public WufScene {
public:
    void onSceneLoaded(const Dictionary&) override {
        SceneManager::Instance().replaceScene("Room");
    }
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
            .Register<RecordingScene, RedirectingScene, ImpatientScene, CreationFailureScene,
                      DataFailureScene>();
        for (const char* name : {"Hall", "Room", "Film"}) {
            Write("Scenes/" + std::string(name) + ".json", R"({"RecordingScene": {}})");
        }
        Write("Scenes/Redirect.json", R"({"RedirectingScene": {}})");
        Write("Scenes/Impatient.json", R"({"ImpatientScene": {}})");
        Write("Scenes/CreationFailure.json", R"({"CreationFailureScene": {}})");
        Write("Scenes/DataFailure.json", R"({"DataFailureScene": {}})");
        Write("Scenes/Broken.json", R"({"Nothing": {}})");
        Write("UILayer/Page.json", R"({"UIBaseView": {}, "/AnimatedTitle": {"height": 90}})");
        // Otherwise, the title scene would report a failed download.
        MainApplication::Instance().useLocalData = true;
    }

    void SwitchTo(std::string_view name, const Dictionary& data = {}) {
        scenes.replaceScene(name, data);
        app.RunFor(loadingTime);
    }
    RecordingScene& CurrentScene() const {
        return dynamic_cast<RecordingScene&>(*scenes.getScene());
    }
    /// Returns the name of the current scene's root object.
    std::string GetSceneObjectName() const { return scenes.getScene()->GetNode().Name(); }
    static bool IsLoadingSceneOpen() { return Service<host::Scenes>().Find("Loading") != nullptr; }
    /// Returns the opacity of the loading popup, or 0 if it isn't open.
    static float GetLoadingPopupAlpha() {
        const auto* const popup = Service<host::Scenes>().FindComponent<LoadingHUD>();
        return popup ? popup->GetNode().Find("Egg")->Get<host::CanvasGroup>()->Alpha() : 0;
    }
    /// Starts a cutscene, and records its name and whether it has opened.
    void PushCutscene(const std::string& name) {
        scenes.pushCutScene(name, {}, [this, name](bool hasOpened) {
            cutsceneResults.push_back(name + (hasOpened ? " opened" : " failed"));
        });
    }
    static HUD& OpenMessage() {
        return HUDController::createHUD("", "", HUD::HUDType::kConfirm)->push(true);
    }
    /// Creates a message that waits until another one closes.
    static void QueueMessage() {
        constexpr bool isShown = false;
        HUDController::createHUD("", "", HUD::HUDType::kConfirm)->push(isShown);
    }
    void OpenScreenAndPopups() {
        scenes.getScene()->GetUIHolder().Push("Page");
        OpenMessage();
        OpenMessage();
        QueueMessage();
        HUDController::createLoadingHUD();
    }
    /// Waits until the open message accepts taps, and taps its button.
    void TapMessageButton() {
        app.RunFor(0.5);
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    }

    /// Enough for a scene or cutscene to open, in seconds.
    static constexpr double loadingTime = 1.2;
    static constexpr const char* title = "MainGameStart";
    SceneManager& scenes = SceneManager::Instance();
    std::vector<std::string> cutsceneResults;
};

TEST_F(SceneSwitching, LoadingSceneIsShownForOneSecondEvenWhilePaused) {
    Service<host::Clock>().SetTimeScale(0);
    scenes.replaceScene("Hall");
    app.RunFor(0.9);
    EXPECT_TRUE(IsLoadingSceneOpen());
    EXPECT_EQ(scenes.getScene(), nullptr);

    app.RunFor(0.3);
    EXPECT_FALSE(IsLoadingSceneOpen());
    EXPECT_EQ(GetSceneObjectName(), "Hall");
    EXPECT_FALSE(scenes.IsLoading());
}

TEST_F(SceneSwitching, SceneReceivesItsData) {
    SwitchTo("Hall", {{WufScene::kPushUI, "Shop"}});
    EXPECT_EQ(CurrentScene().requestedScreen, "Shop");
}

TEST_F(SceneSwitching, IgnoresRequestsDuringSceneChange) {
    SwitchTo("Room");
    SwitchTo("Hall");
    scenes.replaceScene("Film");
    scenes.replaceScene("Room");
    scenes.backScene();
    app.RunFor(loadingTime);
    EXPECT_EQ(scenes.getCurrentSceneName(), "Film");
}

TEST_F(SceneSwitching, SceneCannotRedirectBeforeItStarts) {
    SwitchTo("Impatient");
    app.RunFor(loadingTime);
    EXPECT_EQ(scenes.getCurrentSceneName(), "Impatient");
}

TEST_F(SceneSwitching, BackOpensPreviousSceneWithNewData) {
    SwitchTo("Hall", {{WufScene::kPushUI, "Shop"}});
    SwitchTo("Room");
    scenes.backScene({{WufScene::kPushUI, "Maze"}});
    app.RunFor(loadingTime);
    EXPECT_EQ(scenes.getCurrentSceneName(), "Hall");
    EXPECT_EQ(CurrentScene().requestedScreen, "Maze");
}

TEST_F(SceneSwitching, HistoryContainsNoRepeatedOrUnnamedScenes) {
    for (const char* name : {"Hall", "Hall", "", "Room"}) SwitchTo(name);
    scenes.backScene();
    app.RunFor(loadingTime);
    EXPECT_EQ(scenes.getCurrentSceneName(), "Hall");

    scenes.backScene();
    EXPECT_FALSE(scenes.IsLoading()) << "there should be no earlier scene";
}

TEST_F(SceneSwitching, SceneMayRedirectWhenItStarts) {
    SwitchTo("Redirect", {{WufScene::kPushUI, "Room"}});
    app.RunFor(loadingTime);
    EXPECT_EQ(scenes.getCurrentSceneName(), "Room");
}

TEST_F(SceneSwitching, CutsceneOpensAboveCurrentScene) {
    SwitchTo("Hall");
    scenes.pushCutScene("Film");
    app.RunFor(loadingTime);
    EXPECT_TRUE(scenes.IsCutSceneOpen());
    EXPECT_EQ(scenes.getCurrentSceneName(), "Hall");
    EXPECT_EQ(GetSceneObjectName(), "Hall");
}

TEST_F(SceneSwitching, CutsceneReceivesItsData) {
    SwitchTo("Hall");
    scenes.pushCutScene("Film", {{WufScene::kPushUI, "Egg"}});
    app.RunFor(loadingTime);
    const host::Node* const cutscene = Service<host::Scenes>().FindNodeByPath("Film");
    ASSERT_NE(cutscene, nullptr);
    EXPECT_EQ(cutscene->Get<RecordingScene>()->requestedScreen, "Egg");
}

TEST_F(SceneSwitching, OpenedCutsceneIsReported) {
    SwitchTo("Hall");
    PushCutscene("Film");
    app.RunFor(loadingTime);
    EXPECT_THAT(cutsceneResults, ElementsAre("Film opened"));
}

TEST_F(SceneSwitching, LoadingPopupIsShownUntilCutsceneOpens) {
    SwitchTo("Hall");
    scenes.pushCutScene("Film");
    EXPECT_TRUE(HUDController::Instance().AnyAlert());
    app.RunFor(loadingTime);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    EXPECT_FALSE(scenes.IsLoading());
}

TEST_F(SceneSwitching, UnloadingCutsceneClosesIt) {
    SwitchTo("Hall");
    scenes.pushCutScene("Film");
    app.RunFor(loadingTime);
    ASSERT_TRUE(scenes.IsCutSceneOpen());
    scenes.UnloadScene("Film");
    EXPECT_FALSE(scenes.IsCutSceneOpen());
    EXPECT_EQ(Service<host::Scenes>().Find("Film"), nullptr);
}

TEST_F(SceneSwitching, LoadingPopupReplacesMessageWithoutFading) {
    SwitchTo("Hall");
    const auto subscription = OpenMessage().OnAlertButtonDidClickEvent.Subscribe(
        [&](HUD&, int32_t) { scenes.pushCutScene("Film"); });
    TapMessageButton();

    // Shorter than the loading time.
    constexpr int fadeFrames = 30;
    for (int frame = 0; frame < fadeFrames; ++frame) {
        app.AdvanceFrame();
        ASSERT_EQ(GetLoadingPopupAlpha(), 1) << "the popup should be opaque in frame " << frame;
    }
}

/// A fixture in which the scene changes while a cutscene is loading.
struct LoadingCutscene : SceneSwitching {
    /// Changes the scene from "Hall" to "Room" at several stages of loading a cutscene, and expects
    /// that the cutscene is cancelled each time.
    void ExpectCancellation(const std::function<void()>& changeToRoom) {
        SwitchTo("Hall");
        for (const int frames : MeasureLoadingStages()) {
            SCOPED_TRACE(Format("after loading for {0} frames", frames));
            SwitchTo("Room");
            SwitchTo("Hall");
            LoadCutscene(frames);
            changeToRoom();
            ExpectOnlyScene("Room");
        }
    }
    /// Loads a cutscene once. Returns the times of several loading stages, in frames.
    std::vector<int> MeasureLoadingStages() {
        int loadingFrames = 0;
        scenes.pushCutScene("Film");
        for (; !scenes.IsCutSceneOpen(); ++loadingFrames) app.AdvanceFrame();
        scenes.UnloadScene("Film");
        return {0, loadingFrames / 2, loadingFrames - 2, loadingFrames - 1};
    }
    void LoadCutscene(int frames) {
        cutsceneResults.clear();
        PushCutscene("Film");
        for (int i = 0; i < frames; ++i) app.AdvanceFrame();
    }
    void ExpectOnlyScene(const char* name) {
        app.RunFor(loadingTime);
        EXPECT_THAT(cutsceneResults, ElementsAre("Film failed"));
        EXPECT_FALSE(scenes.IsLoading());
        EXPECT_FALSE(HUDController::Instance().AnyAlert());
        EXPECT_EQ(GetSceneObjectName(), name);
    }
};

TEST_F(LoadingCutscene, IsCancelledWhenSceneChanges) {
    ExpectCancellation([&] { scenes.replaceScene("Room"); });
}

TEST_F(LoadingCutscene, IsCancelledWhenPreviousSceneReopens) {
    ExpectCancellation([&] { scenes.backScene(); });
}

/// A fixture with a focused button, which records the input that reaches it.
struct InputBelowCutscene : SceneSwitching {
    struct Listener : host::Button, host::KeyboardHandler {
        void OnPointerClick(const host::PointerPtr&) override { receivedInput.push_back("tap"); }
        void OnKeyboardEvent(const host::KeyboardEvent&) override {
            receivedInput.push_back("key");
        }
        std::vector<std::string> receivedInput;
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
    std::vector<std::string> TapAndType() {
        host::Finger().TapImmediately(host::Finger::GetCenter(*button));
        Service<host::Input>().Type("a");
        app.RunFor(0.5);
        return std::exchange(button->Get<Listener>()->receivedInput, {});
    }

    const testing::Matcher<std::vector<std::string>> isReceived = ElementsAre("tap", "key");
    const testing::Matcher<std::vector<std::string>> isBlocked = testing::IsEmpty();
    host::Node* button;
};

TEST_F(InputBelowCutscene, IsBlockedUntilCutsceneCloses) {
    scenes.pushCutScene("Film");
    app.RunFor(loadingTime);
    ASSERT_TRUE(scenes.IsCutSceneOpen());
    EXPECT_THAT(TapAndType(), isBlocked);

    scenes.UnloadScene("Film");
    app.AdvanceFrame();
    EXPECT_THAT(TapAndType(), isReceived);
}

TEST_F(InputBelowCutscene, IsBlockedWhileCutsceneLoads) {
    ASSERT_THAT(TapAndType(), isReceived);
    scenes.pushCutScene("Film");
    // Every server response closes the loading popup.
    HUDController::DismissLoadingHUD();
    EXPECT_THAT(TapAndType(), isBlocked);
}

TEST_F(InputBelowCutscene, IsBlockedUntilCutsceneFailsToLoad) {
    const Log::Capture expectedErrors;
    scenes.pushCutScene("Broken");
    EXPECT_THAT(TapAndType(), isBlocked);
    app.RunFor(loadingTime);
    EXPECT_THAT(TapAndType(), isReceived);
}

TEST_F(SceneSwitching, TitleReplacesScenesThatCantBeLoaded) {
    const Log::Capture expectedErrors;
    for (const char* name : {"Broken", "CreationFailure"}) {
        SwitchTo("Hall");
        SwitchTo(name);
        app.RunFor(loadingTime);
        EXPECT_FALSE(scenes.IsLoading()) << name;
        EXPECT_EQ(scenes.getCurrentSceneName(), title) << name;
    }
}

TEST_F(SceneSwitching, UnknownSceneIsIgnored) {
    const Log::Capture expectedErrors;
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
    const Log::Capture expectedErrors;
    SwitchTo("Hall");
    PushCutscene("Nowhere");
    PushCutscene("Broken");
    // Fails immediately, because the previous cutscene is still loading.
    PushCutscene("Film");
    app.RunFor(loadingTime);
    EXPECT_THAT(cutsceneResults, ElementsAre("Nowhere failed", "Film failed", "Broken failed"));
}

TEST_F(SceneSwitching, LoadingPopupClosesWhenCutsceneFails) {
    const Log::Capture expectedErrors;
    SwitchTo("Hall");
    for (const char* name : {"Nowhere", "Broken", "Film"}) PushCutscene(name);
    EXPECT_TRUE(HUDController::Instance().AnyAlert());
    app.RunFor(loadingTime);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    EXPECT_FALSE(scenes.IsLoading());
}

TEST_F(SceneSwitching, BuiltInSceneReplacesInvalidDownload) {
    const Log::Capture log;
    Write("Scenes/MainGameStart.json", R"({"Nothing": {}})");
    SwitchTo(title);
    EXPECT_EQ(log.Count("unknown component Nothing"), 1);
    app.RunFor(loadingTime);
    EXPECT_NE(dynamic_cast<const GameStartScene*>(scenes.getScene()), nullptr);
}

TEST_F(SceneSwitching, OnlyButtonsOutsidePopupsNotifyTheScene) {
    SwitchTo("Hall");
    Write("Shop.json", R"({"size": [90, 90], "Image": {}, "UIButton": {}})");
    host::CreateFromTemplate("Shop", &host::CreateNode<host::Canvas>("Screen"));
    host::Finger().Tap("Screen/Shop");

    OpenMessage();
    TapMessageButton();
    EXPECT_FALSE(HUDController::Instance().AnyAlert()) << "the tap should have closed the message";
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
    const auto visitBothScenes = [&] {
        for (const char* name : {"Room", "Hall"}) {
            SwitchTo(name);
            OpenScreenAndPopups();
        }
    };
    visitBothScenes();
    const int nodeCount = CountNodes();
    for (int i = 0; i < 10; ++i) visitBothScenes();
    EXPECT_EQ(CountNodes(), nodeCount);
}

TEST_F(SceneSwitching, PopupsCloseWithTheirScene) {
    SwitchTo("Hall");
    OpenScreenAndPopups();
    SwitchTo("Room");
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(SceneSwitching, QueuedMessagesAreDiscardedWithTheirScene) {
    SwitchTo("Hall");
    OpenScreenAndPopups();
    SwitchTo("Room");
    // Opens the next message in the queue.
    HUDController::Instance().showHUD();
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(SceneSwitching, LanguageCanChangeAfterSceneCloses) {
    SwitchTo("Hall");
    OpenScreenAndPopups();
    SwitchTo("Room");
    // Updates all texts. Only a crash can fail this test.
    Service<LanguageMgr>().setLanguage(Service<LanguageMgr>().GetNextLang());
}

}  // namespace
}  // namespace ruvo
