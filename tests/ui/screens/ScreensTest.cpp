#include <gmock/gmock.h>

#include "base/Log.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/UIExtraData.h"
#include "host/objects/ComponentRegistry.h"
#include "host/time/Clock.h"
#include "tests/ui/Game.h"
#include "ui/effects/OutlinePlus.h"
#include "ui/screens/UIButton.h"
#include "ui/screens/UIEventManager.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {
namespace {

using testing::ElementsAre;

/// Records what happens to the screens, and when.
struct Timeline {
    void Add(const std::string& event) {
        const double seconds = Service<host::Clock>().Time() - start;
        events.push_back(event);
        times[event] = seconds;
    }
    /// Returns when an event happened, in seconds.
    double GetTime(const std::string& event) const {
        const auto found = times.find(event);
        if (found == times.end()) throw std::logic_error("\"" + event + "\" didn't happen");
        return found->second;
    }
    void Restart() {
        start = Service<host::Clock>().Time();
        events.clear();
        times.clear();
    }

    double start = 0;
    std::vector<std::string> events;
    std::map<std::string, double> times;
};

/// A screen that records its calls and backgrounds.
class RecordingScreen : public UIBaseView {
public:
    static constexpr DataKey<int> kValue{"value"};

    void Show() override {
        RecordCall("Show");
        RecordBackground();
        UIBaseView::Show();
    }
    void Hide() override {
        RecordCall("Hide");
        RecordBackground();
        UIBaseView::Hide();
    }
    void OnViewDidShow() override { RecordCall("DidShow"); }
    void OnViewDidHide() override { RecordCall("DidHide"); }
    void SetData(const Dictionary& data) override { value = data.Get(kValue).value_or(0); }
    void OnLangChanged(LanguageMgr::LanguageType) override { ++languageChanges; }
    UIHistoryType HistoryType() const override {
        return isIgnored ? UIHistoryType::Ignore : UIHistoryType::Default;
    }

    int value = 0, languageChanges = 0;
    bool isIgnored = false;
    /// The name of the background when the screen was last shown or hidden.
    std::string lastBackground;
    static constexpr auto fields = Fields(Field("isIgnored", &RecordingScreen::isIgnored));

private:
    void RecordCall(const std::string& call) const {
        Service<Timeline>().Add(GetNode().Name() + "." + call);
    }
    void RecordBackground() {
        const auto* const current = Holder() ? Holder()->BackgroundController().Current() : nullptr;
        if (current) lastBackground = current->GetNode().Name();
    }
};

/// A fixture with the screens A, B and C, which have titles, and two without titles: "Plain", and
/// "Ignored", which the back button skips.
struct Screens : host::TemplateFiles {
    using Names = std::vector<std::string>;

    Screens() {
        RegisterComponents();
        // Uses the game's own colours.
        std::filesystem::remove_all(folder / "Pieces");
        Service<host::ComponentRegistry>().Register<RecordingScreen>();
        constexpr auto titled = R"({"RecordingScreen": {}, "/AnimatedTitle": {"top": 0,
            "height": 90, "pivot": [0.5, 1]}})";
        for (const char* name : {"A", "B", "C"}) {
            Write("UILayer/" + std::string(name) + ".json", titled);
        }
        Write("UILayer/Plain.json", R"({"RecordingScreen": {}})");
        Write("UILayer/Ignored.json", R"({"RecordingScreen": {"isIgnored": true}})");
    }

    static void UseBackground(const std::string& background, const Names& screens) {
        Json data;
        data["uiBgdata"].push_back({{"bgName", background}, {"uiName", screens}});
        Service<UIExtraData>().Load(data);
    }
    /// Opens several screens without transitions. Only the last one becomes visible.
    void OpenAll(const Names& names) {
        std::vector<std::pair<std::string, Dictionary>> screens;
        for (const std::string& name : names) screens.push_back({name, {}});
        holder.PushStack(screens);
    }
    void FinishTransition() { app.RunFor(1.1); }
    void RunPartOfTransition() { app.RunFor(0.1); }
    RecordingScreen& GetScreen(const std::string& name) {
        const host::Node* const screen = holder.GetNode().Find(name);
        if (!screen) throw std::logic_error("Screen " + name + " doesn't exist");
        return *screen->Get<RecordingScreen>();
    }
    bool IsTouchable(const std::string& name) {
        return GetScreen(name).GetAlphaComponent().IsInteractable();
    }
    /// Checks that only this screen is visible, and that its transition has finished.
    void ExpectOnlyVisible(const std::string& name,
                           std::source_location location = std::source_location::current()) {
        const testing::ScopedTrace caller(location.file_name(), static_cast<int>(location.line()),
                                          "");
        Names visibleScreens;
        for (const auto* const view : holder.GetNode().GetAllInChildren<RecordingScreen>()) {
            if (view->GetNode().IsActive()) visibleScreens.push_back(view->GetNode().Name());
        }
        ASSERT_THAT(visibleScreens, ElementsAre(name));
        const UIBaseView& screen = GetScreen(name);
        EXPECT_EQ(screen.GetAlphaComponent().Alpha(), 1);
        EXPECT_TRUE(IsTouchable(name));
        EXPECT_EQ(screen.Trans2D().AnchoredPosition().x, 0);
        if (screen.TranTitle()) EXPECT_EQ(screen.TranTitle()->AnchoredPosition().y, 0);
    }
    /// Adds a listener that opens C at the end of the transition to B.
    Subscription OpenCOnceBIsComplete() {
        return holder.OnViewTransitionCompleteCallback.Subscribe(
            [this](UIHolder&, const UIBaseView* screen) {
                if (screen == &GetScreen("B")) holder.Push("C");
            });
    }
    /// Opens B, and returns to the previous screen. B stays cached.
    void OpenAndLeaveB() {
        holder.Push("B");
        FinishTransition();
        holder.Back();
        FinishTransition();
    }

    UIHolder& holder = *host::CreateNode<UIHolder>("UIHolder").Get<UIHolder>();
    Timeline& timeline = Service<Timeline>();
    /// The names of all screens that have been opened, in order.
    Names openedScreens;
    const Subscription startSubscription = holder.OnViewTransitionInStartCallback.Subscribe(
        [this](UIHolder&, const UIBaseView* screen) {
            timeline.Add(screen->GetNode().Name() + " appears");
        });
    const Subscription completeSubscription = holder.OnViewTransitionCompleteCallback.Subscribe(
        [this](UIHolder&, const UIBaseView* screen) {
            timeline.Add(screen->GetNode().Name() + " is complete");
        });
    const Subscription changeSubscription = NotificationHelper::Instance().On(
        NotificationDef::kEventOnUIChanged, [this](const std::string& screen) {
            timeline.Add("changed to " + screen);
            openedScreens.push_back(screen);
        });
};

TEST_F(Screens, FirstScreenAppearsImmediately) {
    holder.Push("A");
    EXPECT_THAT(timeline.events,
                ElementsAre("A.Show", "A.DidShow", "A is complete", "changed to A"));
    ExpectOnlyVisible("A");
}

TEST_F(Screens, NextScreenAppearsOnceOldOneIsHidden) {
    holder.Push("A");
    timeline.Restart();
    holder.Push("B");
    FinishTransition();
    EXPECT_THAT(timeline.events, ElementsAre("A.DidHide", "A.Hide", "B.Show", "B appears",
                                             "B.DidShow", "B is complete", "changed to B"));
}

TEST_F(Screens, ScreensFadeAfterOldTitleHasLeftAndBeforeNewOneArrives) {
    holder.Push("A");
    timeline.Restart();
    holder.Push("B");
    FinishTransition();
    constexpr double titleTime = 0.3, fadeTime = 0.2, tolerance = 0.05;
    EXPECT_NEAR(timeline.GetTime("A.Hide"), titleTime + fadeTime, tolerance);
    EXPECT_NEAR(timeline.GetTime("B.DidShow"), titleTime + 2 * fadeTime, tolerance);
    EXPECT_NEAR(timeline.GetTime("B is complete"), titleTime + 2 * fadeTime + titleTime, tolerance);
}

TEST_F(Screens, ReceiveTheirDataBeforeTheyAppear) {
    holder.Push("A");
    holder.Push("B", {{RecordingScreen::kValue, 7}});
    EXPECT_EQ(GetScreen("B").GetAlphaComponent().Alpha(), 0);
    EXPECT_EQ(GetScreen("B").value, 7);
}

TEST_F(Screens, PushDuringTransitionIsIgnored) {
    holder.Push("A");
    holder.Push("B");
    RunPartOfTransition();
    holder.Push("C");
    FinishTransition();
    EXPECT_THAT(openedScreens, ElementsAre("A", "B"));
    EXPECT_EQ(holder.Count(), 2);
}

TEST_F(Screens, ListenerCanOpenNextScreenWhenTransitionCompletes) {
    holder.Push("A");
    const Subscription subscription = OpenCOnceBIsComplete();
    holder.Push("B");
    FinishTransition();
    FinishTransition();
    ExpectOnlyVisible("C");
    EXPECT_THAT(openedScreens, ElementsAre("A", "B", "C"));
}

TEST_F(Screens, ScreenIsNotTouchableOnceListenerHasOpenedNextOne) {
    holder.Push("A");
    const Subscription subscription = OpenCOnceBIsComplete();
    holder.Push("B");
    FinishTransition();
    EXPECT_TRUE(holder.IsAnimating()) << "the transition to C should have started";
    EXPECT_FALSE(IsTouchable("B"));
}

TEST_F(Screens, AnyTwoTransitionsCanFollowEachOther) {
    using enum UIManagerTransition;
    constexpr std::array transitions{kAniNone, kAniSimpleFade, kTransitionLToR, kTransitionRToL,
                                     kAnimSequence};
    holder.Push("A");
    for (const auto first : transitions) {
        for (const auto second : transitions) {
            SCOPED_TRACE(Format("transition {0}, then {1}", static_cast<int>(first),
                                static_cast<int>(second)));
            holder.Push("B", {}, first);
            FinishTransition();
            ExpectOnlyVisible("B");
            holder.Push("A", {}, second);
            FinishTransition();
            ExpectOnlyVisible("A");
        }
    }
}

TEST_F(Screens, BackSkipsIgnoredScreens) {
    OpenAll({"A", "Ignored", "B"});
    ExpectOnlyVisible("B");
    holder.Back();
    FinishTransition();
    ExpectOnlyVisible("A");
}

TEST_F(Screens, BackDuringTransitionIsIgnored) {
    OpenAll({"A", "B", "C"});
    holder.Back();
    holder.Back();
    FinishTransition();
    ExpectOnlyVisible("B");
}

TEST_F(Screens, ReopenedScreenRemovesThoseAboveIt) {
    OpenAll({"A", "B", "C", "Plain", "B"});
    EXPECT_EQ(holder.Count(), 2);
    ExpectOnlyVisible("B");
    holder.Back();
    FinishTransition();
    ExpectOnlyVisible("A");
}

TEST_F(Screens, StackIsPrintedFromTopToBottom) {
    OpenAll({"A", "B"});
    EXPECT_EQ(holder.PrintViewStacks(), "[ B] / [ A] / ");
}

TEST_F(Screens, BackDoesNothingAfterClearingHistory) {
    OpenAll({"A", "B"});
    holder.ClearHistory();
    holder.Back();
    FinishTransition();
    ExpectOnlyVisible("B");
}

TEST_F(Screens, BackOnLastScreenGoesToParentHolder) {
    OpenAll({"A", "B"});
    UIHolder& innerHolder = *host::CreateNode<UIHolder>("Inner").Get<UIHolder>();
    innerHolder.Push("C");
    innerHolder.Back();
    EXPECT_EQ(holder.Count(), 2);
    innerHolder.SetParentHolder(&holder);
    innerHolder.Back();
    EXPECT_EQ(holder.Count(), 1);
}

TEST_F(Screens, HolderCannotBeItsOwnParent) {
    holder.Push("A");
    holder.SetParentHolder(&holder);
    // Only infinite recursion can fail this step.
    holder.Back();
}

TEST_F(Screens, MissingScreenIsLogged) {
    const Log::Capture log;
    holder.Push("Missing");
    EXPECT_EQ(log.Count("UILayer/Missing"), 1);
}

TEST_F(Screens, MissingScreenDoesNotPreventNextOne) {
    holder.Push("A");
    holder.Push("Missing");
    holder.Push("B");
    FinishTransition();
    ExpectOnlyVisible("B");
}

TEST_F(Screens, TransitionEndsWhenOldScreenIsDestroyed) {
    holder.Push("A");
    holder.Push("B");
    RunPartOfTransition();
    GetScreen("A").GetNode().DestroyImmediate();
    RunPartOfTransition();
    EXPECT_FALSE(holder.IsAnimating());
    ExpectOnlyVisible("B");
}

TEST_F(Screens, OldScreenReturnsWhenNewOneIsDestroyed) {
    holder.Push("A");
    holder.Push("B");
    RunPartOfTransition();
    GetScreen("B").Dismiss();
    RunPartOfTransition();
    EXPECT_FALSE(holder.IsAnimating());
    ExpectOnlyVisible("A");
}

TEST_F(Screens, BackSkipsScreenThatIsDestroyedMeanwhile) {
    OpenAll({"A", "B", "C"});
    holder.Back();
    RunPartOfTransition();
    GetScreen("B").Dismiss();
    RunPartOfTransition();
    ExpectOnlyVisible("A");
}

TEST_F(Screens, DismissedScreenRevealsPreviousOne) {
    OpenAll({"A", "B"});
    GetScreen("B").Dismiss();
    app.RunFor(0.1);
    ExpectOnlyVisible("A");
}

TEST_F(Screens, QueuedScreensOpenInOrder) {
    holder.Push("A");
    holder.Push("B");
    holder.PushWhenIdle("C");
    holder.PushWhenIdle("Plain");
    for (int transition = 0; transition < 3; ++transition) FinishTransition();
    EXPECT_THAT(openedScreens, ElementsAre("A", "B", "C", "Plain"));
}

TEST_F(Screens, QueuedScreenReceivesItsData) {
    holder.PushWhenIdle("A", {{RecordingScreen::kValue, 3}});
    app.AdvanceFrame();
    EXPECT_EQ(GetScreen("A").value, 3);
}

TEST_F(Screens, ScreenChangesLeakNoObjects) {
    holder.Push("A");
    OpenAndLeaveB();
    const int nodeCount = Game::CountNodes();
    OpenAndLeaveB();
    EXPECT_EQ(Game::CountNodes(), nodeCount);
}

TEST_F(Screens, HiddenScreensIgnoreLanguageChanges) {
    holder.Push("A");
    OpenAndLeaveB();
    auto& language = Service<LanguageMgr>();
    language.setLanguage(language.GetNextLang());
    EXPECT_EQ(GetScreen("A").languageChanges, 1);
    EXPECT_EQ(GetScreen("B").languageChanges, 0);
}

TEST_F(Screens, PopAllKeepsCachedScreens) {
    holder.Push("A");
    OpenAndLeaveB();
    holder.PopAll();
    app.AdvanceFrame();
    EXPECT_EQ(holder.Current(), nullptr);
    EXPECT_THAT(holder.GetNode().GetAllInChildren<RecordingScreen>(), ElementsAre(&GetScreen("B")));
}

TEST_F(Screens, BackgroundChangesWhileNoScreenIsVisible) {
    UseBackground("EmptyBg", {"B"});
    holder.Push("A");
    holder.Push("B");
    FinishTransition();
    EXPECT_EQ(GetScreen("A").lastBackground, "DefaultBg") << "when A was hidden";
    EXPECT_EQ(GetScreen("B").lastBackground, "EmptyBg") << "when B was shown";
}

TEST_F(Screens, NextScreenWithSameBackgroundDoesNotReplaceIt) {
    UseBackground("BlurBg", {"B", "C"});
    const UIBackgroundController& backgrounds = holder.BackgroundController();
    OpenAll({"A", "B"});
    EXPECT_EQ(backgrounds.Current()->FirstScreenName(), "B");
    OpenAll({"C"});
    EXPECT_EQ(backgrounds.Current()->FirstScreenName(), "B");
}

TEST_F(Screens, OnlyCurrentBackgroundIsVisible) {
    UseBackground("BlurBg", {"B"});
    OpenAll({"A", "B"});
    EXPECT_TRUE(holder.GetNode().Find("BlurBg")->IsActive());
    EXPECT_FALSE(holder.GetNode().Find("DefaultBg")->IsActive());
}

TEST_F(Screens, BackgroundIsBehindAllScreens) {
    UseBackground("BlurBg", {"B"});
    OpenAll({"A", "B"});
    EXPECT_EQ(holder.GetNode().Find("BlurBg")->SiblingIndex(), 0);
}

/// A fixture with images that fill the window on both sides of the page.
struct WideWindow : Screens {
    WideWindow() { holder.Push("A"); }
    void ResizeWindow(float width) {
        Service<host::Screen>().Resize({width, 1254});
        app.AdvanceFrame();
    }
    float GetImageWidth(std::string_view side) const {
        const host::Node& background = holder.BackgroundController().Current()->GetNode();
        return host::RectTransform::Of(background.Find("Sides")->Find(side))->Width();
    }

    static constexpr float pageWidth = 710;
    /// Each image overlaps the page by one unit.
    static constexpr float overlap = 1;
    static constexpr float tolerance = 0.5f;
};

TEST_F(WideWindow, ImagesFillSpaceBesidePage) {
    ResizeWindow(100 + pageWidth + 100);
    EXPECT_NEAR(GetImageWidth("Left"), 100 + overlap, tolerance);
    EXPECT_NEAR(GetImageWidth("Right"), 100 + overlap, tolerance);
    ResizeWindow(1000 + pageWidth + 1000);
    EXPECT_NEAR(GetImageWidth("Left"), 1000 + overlap, tolerance);
    EXPECT_NEAR(GetImageWidth("Right"), 1000 + overlap, tolerance);
}

TEST_F(WideWindow, NarrowWindowHasNoSpaceForImages) {
    ResizeWindow(pageWidth - 10);
    EXPECT_NEAR(GetImageWidth("Left"), overlap, tolerance);
    EXPECT_NEAR(GetImageWidth("Right"), overlap, tolerance);
}

/// A fixture with a camera that can capture the world.
struct CapturedWorld : Screens {
    UIBackgroundBlur& OpenScreenWithBlurredBackground() {
        UseBackground("BlurBg", {"B"});
        holder.Push("B");
        return dynamic_cast<UIBackgroundBlur&>(*holder.BackgroundController().Current());
    }
    CameraTexture& camera = *host::CreateNode<CameraTexture>("Eye").Get<CameraTexture>();
};

TEST_F(CapturedWorld, FillsBlurredBackground) {
    UIBackgroundBlur& background = OpenScreenWithBlurredBackground();
    const auto& image = *background.GetNode().Find("Image")->Get<host::Image>();
    EXPECT_EQ(image.GetSprite(), nullptr);

    camera.Prepare([&] { background.SetImage(camera); });
    app.AdvanceFrame();
    EXPECT_NE(image.GetSprite(), nullptr);
    EXPECT_EQ(image.GetRectTransform().Size(), background.Trans2D().Size());
}

TEST_F(CapturedWorld, NewCaptureReplacesPendingOne) {
    Names captures;
    camera.Prepare([&] { captures.push_back("first"); });
    camera.Prepare([&] { captures.push_back("second"); });
    app.AdvanceFrame();
    EXPECT_THAT(captures, ElementsAre("second"));
}

struct ScreenWidgets : Game {
    using LanguageType = LanguageMgr::LanguageType;

    LanguageMgr& language = Service<LanguageMgr>();
};

TEST_F(ScreenWidgets, TextsAreTranslated) {
    language.setLanguage(LanguageType::LANG_EN);
    const auto& text = *Load(R"({"UIText": {"langKey": "common/cancel"}})").Get<UIText>();
    EXPECT_EQ(text.GetText(), "Cancel");
    language.setLanguage(LanguageType::LANG_TC);
    EXPECT_EQ(text.GetText(), "取消");
}

TEST_F(ScreenWidgets, BoldTextsUseTitleFontOfTheirLanguage) {
    language.setLanguage(LanguageType::LANG_EN);
    const auto& text = *Load(R"({"UIText": {"style": "bold"}})").Get<UIText>();
    EXPECT_EQ(text.GetFont()->Name(), "Round Title");
    EXPECT_EQ(text.GetFontStyle(), host::FontStyle::Normal) << "the title font is already bold";
    language.setLanguage(LanguageType::LANG_TC);
    EXPECT_EQ(text.GetFont()->Name(), "Round TC Title");
}

TEST_F(ScreenWidgets, LanguageCanHaveItsOwnTextSize) {
    const auto& text = *Load(R"({"UIText": {"size": 30, "tcFontSize": 22}})").Get<UIText>();
    language.setLanguage(LanguageType::LANG_TC);
    EXPECT_EQ(text.FontSize(), 22);
    language.setLanguage(LanguageType::LANG_JP);
    EXPECT_EQ(text.FontSize(), 30);
}

TEST_F(ScreenWidgets, OutlineIsTwoUnitsWideByDefault) {
    const host::Node& node = Load(R"({"UIText": {"text": "Hello"}, "OutlinePlus": {}})");
    EXPECT_EQ(node.Get<UIExtension::OutlinePlus>()->EffectDistance(), Vector2(2, -2));
}

TEST_F(ScreenWidgets, TriumphTextsUseVariantOfLanguagesFont) {
    const auto& text = *Load(R"({"is": "triumph"})").Get<UIText>();
    language.setLanguage(LanguageType::LANG_EN);
    EXPECT_EQ(text.GetFont()->Name(), "Round Triumph");
    language.setLanguage(LanguageType::LANG_SC);
    EXPECT_EQ(text.GetFont()->Name(), "Round SC Triumph");
    language.setLanguage(LanguageType::LANG_TC);
    EXPECT_EQ(text.GetFont()->Name(), "Round TC Triumph");
}

TEST_F(ScreenWidgets, CopiedTextUsesCurrentLanguagesFont) {
    const host::Node& text = Load(R"({"is": "triumph"})");
    language.setLanguage(LanguageType::LANG_TC);
    EXPECT_EQ(Clone(text).Get<UIText>()->GetFont()->Name(), "Round TC Triumph");
}

/// A fixture with a button that is still hidden.
struct FadingButton : Game {
    float GetAlpha() const { return node.Get<host::CanvasGroup>()->Alpha(); }

    host::Node& node = Load(R"({"is": "button", "active": false})");
    UIButton& button = *node.Get<UIButton>();
};

TEST_F(FadingButton, AppearsAlreadyFadedIfDisabled) {
    node.SetActive(true);
    button.SetInteractable(false);
    app.AdvanceFrame();
    EXPECT_EQ(GetAlpha(), 0.5f);
}

TEST_F(FadingButton, FadesGraduallyWhileVisible) {
    node.SetActive(true);
    app.AdvanceFrame();
    button.SetInteractable(false);
    constexpr double fadeTime = 0.2;
    app.RunFor(fadeTime / 2);
    EXPECT_LT(GetAlpha(), 1);
    EXPECT_GT(GetAlpha(), 0.5f);
    app.RunFor(fadeTime);
    EXPECT_EQ(GetAlpha(), 0.5f);
}

/// A fixture with a button that contains a sign. The sign changes while the button is pressed.
struct SignButtons : Game {
    host::Node& node = Load(R"({
        "size": [100, 100], "Image": {},
        "UIButton": {"additionalData": [{"targetGraphic": "Sign", "sprState": {"pressedSprite": "Icons/Star"}}],
                     "transition": "spriteSwap"},
        "/Sign": {"Image": {}, "/Text": {"UIText": {"text": "Buy"}}}
    })");
    UIButton& button = *node.Get<UIButton>();
    host::Finger finger;
};

TEST_F(SignButtons, HaveTextOfTheirSign) {
    EXPECT_EQ(button.getText(), "Buy");
}

TEST_F(SignButtons, ChangeTheirSignWhilePressed) {
    const auto& sign = *node.Find("Sign")->Get<host::Image>();
    EXPECT_EQ(sign.GetOverrideSprite(), nullptr);
    finger.Press(host::Finger::GetCenter(node));
    EXPECT_NE(sign.GetOverrideSprite(), nullptr);
    finger.Release();
    EXPECT_EQ(sign.GetOverrideSprite(), nullptr);
}

TEST_F(SignButtons, IntroduceThemselvesToGlobalListeners) {
    const host::Component* clickedButton = nullptr;
    const auto subscription = UIEventManager::Instance().OnButtonClickedDelegate.Subscribe(
        [&](const host::Component& sender, const AnyRef&) { clickedButton = &sender; });
    finger.Tap(node);
    EXPECT_EQ(clickedButton, &button);
}

TEST_F(SignButtons, ReportClicksToGlobalListenersFirst) {
    std::vector<std::string> notifiedListeners;
    const auto globalSubscription = UIEventManager::Instance().OnButtonClickedDelegate.Subscribe(
        [&](const host::Component&, const AnyRef&) { notifiedListeners.push_back("global"); });
    const auto buttonSubscription =
        button.Clicked.Subscribe([&] { notifiedListeners.push_back("button"); });
    finger.Tap(node);
    EXPECT_THAT(notifiedListeners, ElementsAre("global", "button"));
}

}  // namespace
}  // namespace ruvo
