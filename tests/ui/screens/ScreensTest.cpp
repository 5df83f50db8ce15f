#include <gmock/gmock.h>

#include <cmath>

#include "base/Log.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/Languages.h"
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

using testing::Contains;
using testing::ElementsAre;
using testing::Pair;

/// Records what happens to the screens, and when.
struct Timeline {
    void Add(std::string event) {
        const double seconds = Service<host::Clock>().Time() - start;
        // Rounded, since a frame takes 1/60 of a second.
        events.emplace_back(std::round(seconds * 10) / 10, std::move(event));
    }
    void Restart() {
        start = Service<host::Clock>().Time();
        events.clear();
    }

    double start = 0;
    /// The events with their times in seconds.
    std::vector<std::pair<double, std::string>> events;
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
    std::string background;
    static constexpr auto fields = Fields(Field("isIgnored", &RecordingScreen::isIgnored));

private:
    void RecordCall(const std::string& call) const {
        Service<Timeline>().Add(GetNode().Name() + "." + call);
    }
    void RecordBackground() {
        const auto* const current = Holder() ? Holder()->BackgroundController().Current() : nullptr;
        if (current) background = current->GetNode().Name();
    }
};

/// A fixture with the screens A, B and C, which have titles, and two without titles: "Plain", and
/// "Ignored", which the back button skips.
struct Screens : Game {
    using Names = std::vector<std::string>;

    Screens() {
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
    void FinishTransition() { app.RunFor(1.1); }
    void RunPartOfTransition() { app.RunFor(0.1); }
    RecordingScreen& GetCurrentScreen() {
        return dynamic_cast<RecordingScreen&>(*holder.Current());
    }
    RecordingScreen& GetScreen(std::string_view name) {
        return *holder.GetNode().Find(name)->Get<RecordingScreen>();
    }
    /// Returns the names of the visible screens, and checks that their transitions have finished.
    Names GetVisibleScreens() {
        Names names;
        for (const auto* view : holder.GetNode().GetAllInChildren<RecordingScreen>()) {
            if (!view->GetNode().IsActive()) continue;
            EXPECT_EQ(view->GetAlphaComponent().Alpha(), 1);
            EXPECT_TRUE(view->GetAlphaComponent().IsInteractable());
            EXPECT_EQ(view->Trans2D().AnchoredPosition().x, 0);
            if (view->TranTitle()) EXPECT_EQ(view->TranTitle()->AnchoredPosition().y, 0);
            names.push_back(view->GetNode().Name());
        }
        return names;
    }
    /// Opens A and B, and returns to A. B stays cached.
    void OpenAndLeaveB() {
        holder.PushStack({{"A", {}}, {"B", {}}});
        holder.Back();
        FinishTransition();
    }

    UIHolder& holder = *host::CreateNode<UIHolder>("UIHolder").Get<UIHolder>();
    Timeline& timeline = Service<Timeline>();
    const Subscription changeSubscription = NotificationHelper::Instance().On(
        NotificationDef::kEventOnUIChanged,
        [this](const std::string& screen) { timeline.Add("changed to " + screen); });
};

TEST_F(Screens, FirstScreenAppearsImmediately) {
    holder.Push("A");
    EXPECT_THAT(timeline.events,
                ElementsAre(Pair(0, "A.Show"), Pair(0, "A.DidShow"), Pair(0, "changed to A")));
    EXPECT_EQ(holder.BackgroundController().Current()->FirstScreenName(), "A");
}

TEST_F(Screens, SequentialTransitionHidesOldScreenFirst) {
    holder.Push("A");
    app.AdvanceFrame();
    const auto startSubscription =
        holder.OnViewTransitionInStartCallback.Subscribe([&](UIHolder&, const UIBaseView* screen) {
            timeline.Add(screen->GetNode().Name() + " appears");
        });
    const auto completeSubscription = holder.OnViewTransitionCompleteCallback.Subscribe(
        [&](UIHolder&, UIBaseView*) { timeline.Add("complete"); });

    timeline.Restart();
    holder.Push("B");
    FinishTransition();
    EXPECT_THAT(timeline.events,
                ElementsAre(Pair(0.5, "A.DidHide"), Pair(0.5, "A.Hide"), Pair(0.5, "B.Show"),
                            Pair(0.5, "B appears"), Pair(0.7, "B.DidShow"), Pair(1.0, "complete"),
                            Pair(1.0, "changed to B")));
}

TEST_F(Screens, ReceiveTheirDataBeforeTheyAppear) {
    holder.Push("A");
    holder.Push("B", {{RecordingScreen::kValue, 7}});
    EXPECT_EQ(GetCurrentScreen().value, 7);
}

TEST_F(Screens, BackgroundChangesWhileNoScreenIsVisible) {
    UseBackground("EmptyBg", {"B"});
    holder.Push("A");
    holder.Push("B");
    FinishTransition();
    EXPECT_EQ(GetScreen("A").background, "DefaultBg");
    EXPECT_EQ(GetScreen("B").background, "EmptyBg");
}

TEST_F(Screens, PushDuringTransitionIsIgnored) {
    holder.Push("A");
    holder.Push("B");
    app.RunFor(0.3);
    holder.Push("C");
    FinishTransition();
    EXPECT_EQ(holder.PrintViewStacks(), "[ B] / [ A] / ");
}

TEST_F(Screens, NextTransitionCanStartWhenOneCompletes) {
    holder.Push("A");
    const auto subscription =
        holder.OnViewTransitionCompleteCallback.Subscribe([&](UIHolder&, const UIBaseView* screen) {
            EXPECT_FALSE(screen->GetAlphaComponent().IsInteractable());
            if (screen->GetNode().Name() == "B") holder.Push("C");
        });
    holder.Push("B");
    FinishTransition();
    EXPECT_TRUE(holder.IsAnimating());
    EXPECT_THAT(timeline.events, Contains(Pair(1.0, "changed to B")));
    FinishTransition();
    EXPECT_EQ(GetVisibleScreens(), Names{"C"});
    EXPECT_EQ(holder.PrintViewStacks(), "[ C] / [ B] / [ A] / ");
}

TEST_F(Screens, EveryTransitionEndsWithOneScreen) {
    using enum UIManagerTransition;
    const std::map<std::string, std::string> nextScreen = {{"A", "B"}, {"B", "C"}, {"C", "A"}};
    std::string screen = "A";
    holder.Push(screen);
    for (const auto first : {kAniNone, kAniSimpleFade, kTransitionLToR, kAnimSequence}) {
        for (const auto second : {kAniNone, kAniSimpleFade, kTransitionRToL, kAnimSequence}) {
            for (const auto transition : {first, second}) {
                screen = nextScreen.at(screen);
                holder.Push(screen, {}, transition);
                FinishTransition();
                EXPECT_EQ(GetVisibleScreens(), Names{screen})
                    << "after transition " << static_cast<int>(transition);
            }
        }
    }
}

TEST_F(Screens, BackSkipsIgnoredScreens) {
    holder.PushStack({{"A", {}}, {"Ignored", {}}, {"B", {}}});
    EXPECT_EQ(GetVisibleScreens(), Names{"B"});
    holder.Back();
    FinishTransition();
    EXPECT_EQ(GetVisibleScreens(), Names{"A"});
}

TEST_F(Screens, BackDuringTransitionIsIgnored) {
    holder.PushStack({{"A", {}}, {"B", {}}, {"C", {}}});
    holder.Back();
    holder.Back();
    FinishTransition();
    EXPECT_EQ(GetVisibleScreens(), Names{"B"});
}

TEST_F(Screens, ReopenedScreenRemovesThoseAboveIt) {
    holder.PushStack({{"A", {}}, {"B", {}}, {"C", {}}, {"Plain", {}}, {"B", {}}});
    EXPECT_EQ(holder.PrintViewStacks(), "[ B] / [ A] / ");
}

TEST_F(Screens, BackDoesNothingAfterClearingHistory) {
    holder.PushStack({{"A", {}}, {"B", {}}});
    holder.ClearHistory();
    const Log::Capture log;
    holder.Back();
    EXPECT_EQ(log.Count("There is the last view"), 1);
}

TEST_F(Screens, BackOnLastScreenGoesToParentHolder) {
    holder.PushStack({{"A", {}}, {"B", {}}});
    UIHolder& innerHolder = *host::CreateNode<UIHolder>("Inner").Get<UIHolder>();
    // A holder can't be its own parent.
    innerHolder.SetParentHolder(&innerHolder);
    innerHolder.Back();
    EXPECT_EQ(holder.Count(), 2);
    innerHolder.SetParentHolder(&holder);
    innerHolder.Back();
    EXPECT_EQ(holder.Count(), 1);
}

TEST_F(Screens, MissingScreenDoesNotLockHolder) {
    holder.Push("A");
    const Log::Capture log;
    holder.Push("Missing");
    EXPECT_EQ(log.Count("UILayer/Missing"), 1);
    holder.Push("B");
    FinishTransition();
    EXPECT_EQ(GetVisibleScreens(), Names{"B"});
}

TEST_F(Screens, TransitionEndsWhenOldScreenIsDestroyed) {
    holder.Push("A");
    holder.Push("B");
    RunPartOfTransition();
    GetScreen("A").GetNode().DestroyImmediate();
    RunPartOfTransition();
    EXPECT_FALSE(holder.IsAnimating());
    EXPECT_EQ(GetVisibleScreens(), Names{"B"});
}

TEST_F(Screens, OldScreenReturnsWhenNewOneIsDestroyed) {
    holder.Push("A");
    holder.Push("B");
    RunPartOfTransition();
    GetCurrentScreen().Dismiss();
    RunPartOfTransition();
    EXPECT_FALSE(holder.IsAnimating());
    EXPECT_EQ(GetVisibleScreens(), Names{"A"});
}

TEST_F(Screens, BackSkipsScreenThatIsDestroyedMeanwhile) {
    holder.PushStack({{"A", {}}, {"B", {}}, {"C", {}}});
    holder.Back();
    RunPartOfTransition();
    GetScreen("B").Dismiss();
    RunPartOfTransition();
    EXPECT_EQ(GetVisibleScreens(), Names{"A"});
}

TEST_F(Screens, DismissedScreenRevealsPreviousOne) {
    holder.PushStack({{"A", {}}, {"B", {}}});
    GetCurrentScreen().Dismiss();
    app.RunFor(0.1);
    EXPECT_EQ(GetVisibleScreens(), Names{"A"});
}

TEST_F(Screens, QueuedScreensOpenInOrder) {
    holder.Push("A");
    holder.Push("B");
    holder.PushWhenIdle("C", {{RecordingScreen::kValue, 3}});
    holder.PushWhenIdle("Plain");
    for (int transition = 0; transition < 3; ++transition) FinishTransition();
    EXPECT_EQ(holder.PrintViewStacks(), "[ Plain] / [ C] / [ B] / [ A] / ");
    EXPECT_EQ(GetScreen("C").value, 3);
}

TEST_F(Screens, ScreenChangesLeakNoObjects) {
    OpenAndLeaveB();
    const int nodeCount = CountNodes();
    for (int i = 0; i < 200; ++i) {
        holder.Push("B");
        FinishTransition();
        holder.Back();
        FinishTransition();
    }
    EXPECT_EQ(CountNodes(), nodeCount);
}

TEST_F(Screens, HiddenScreensIgnoreLanguageChanges) {
    OpenAndLeaveB();
    auto& language = Service<LanguageMgr>();
    language.setLanguage(language.GetNextLang());
    EXPECT_EQ(GetScreen("A").languageChanges, 1);
    EXPECT_EQ(GetScreen("B").languageChanges, 0);
}

TEST_F(Screens, PopAllKeepsCachedScreens) {
    OpenAndLeaveB();
    holder.PopAll();
    app.AdvanceFrame();
    EXPECT_EQ(holder.Current(), nullptr);
    EXPECT_EQ(holder.GetNode().GetAllInChildren<RecordingScreen>(), std::vector{&GetScreen("B")});
}

TEST_F(Screens, WideWindowShowsBackgroundBesidePage) {
    holder.Push("A");
    const host::Node& sideImages =
        *holder.BackgroundController().Current()->GetNode().Find("Sides");
    // The page is 710 units wide. The images cover the space beside it and one unit more.
    const struct {
        float windowWidth, imageWidth;
    } cases[] = {{1254, 273}, {3000, 1146}, {700, 1}};
    for (const auto& [windowWidth, imageWidth] : cases) {
        SCOPED_TRACE(windowWidth);
        Service<host::Screen>().Resize({windowWidth, 1254});
        app.AdvanceFrame();
        for (const char* const side : {"Left", "Right"}) {
            EXPECT_NEAR(host::RectTransform::Of(sideImages.Find(side))->Width(), imageWidth, 0.5);
        }
    }
}

TEST_F(Screens, ShareTheirBackground) {
    UseBackground("BlurBg", {"B", "C"});
    holder.PushStack({{"A", {}}, {"B", {}}, {"C", {}}});
    const UIBackgroundBase& background = *holder.BackgroundController().Current();
    EXPECT_EQ(background.FirstScreenName(), "B") << "C keeps the background";
    EXPECT_EQ(background.GetNode().SiblingIndex(), 0) << "the background is behind all screens";
    EXPECT_FALSE(holder.GetNode().Find("DefaultBg")->IsActive());
}

TEST_F(Screens, CapturedWorldCanBeTheBackground) {
    UseBackground("BlurBg", {"B"});
    holder.Push("B");
    auto& background = dynamic_cast<UIBackgroundBlur&>(*holder.BackgroundController().Current());
    auto& cameraTexture = *host::CreateNode<CameraTexture>("Eye").Get<CameraTexture>();
    cameraTexture.Prepare([&] { background.SetImage(cameraTexture); });
    app.RunFor(0.1);
    const auto& image = *background.GetNode().Find("Image")->Get<host::Image>();
    EXPECT_EQ(image.GetRectTransform().Size(), background.Trans2D().Size());
    EXPECT_NE(image.GetSprite(), nullptr);
}

TEST_F(Screens, NewCaptureOfWorldReplacesPendingOne) {
    auto& cameraTexture = *host::CreateNode<CameraTexture>("Eye").Get<CameraTexture>();
    Names captures;
    cameraTexture.Prepare([&] { captures.push_back("first"); });
    cameraTexture.Prepare([&] { captures.push_back("second"); });
    app.RunFor(0.1);
    EXPECT_THAT(captures, ElementsAre("second"));
}

struct ScreenWidgets : Game {};

TEST_F(ScreenWidgets, TextsFollowTheLanguage) {
    auto& language = Service<LanguageMgr>();
    language.setLanguage(LanguageMgr::LanguageType::LANG_EN);
    const host::Node& node = Load(R"({"UIText": {"langKey": "common/cancel", "size": 30,
        "tcFontSize": 22, "style": "bold"}})");
    const auto& text = *node.Get<UIText>();
    EXPECT_EQ(text.GetText(), "Cancel");
    EXPECT_EQ(text.GetFont()->Name(), "Round Title");
    EXPECT_EQ(text.GetFontStyle(), host::FontStyle::Normal) << "the title font is already bold";

    language.setLanguage(LanguageMgr::LanguageType::LANG_TC);
    EXPECT_EQ(text.GetText(), "取消");
    EXPECT_EQ(text.GetFont()->Name(), "Round TC Title");
    EXPECT_EQ(text.FontSize(), 22);

    language.setLanguage(LanguageMgr::LanguageType::LANG_JP);
    EXPECT_EQ(text.FontSize(), 30);
}

TEST_F(ScreenWidgets, DefaultOutlinesAreThickened) {
    const host::Node& node = Load(R"({"UIText": {"text": "Hello"}, "OutlinePlus": {}})");
    EXPECT_EQ(node.Get<UIExtension::OutlinePlus>()->EffectDistance(), Vector2(2, -2));
}

TEST_F(ScreenWidgets, TriumphTextsUseTheLanguagesFont) {
    std::vector<host::Node*> triumphTexts{&Load(R"({"is": "triumph"})")};
    for (const auto type : LanguageMgr::GetAllLanguages()) {
        Service<LanguageMgr>().setLanguage(type);
        // Both existing texts and new copies must have the right font.
        triumphTexts.push_back(&Clone(*triumphTexts.back()));
        const std::string_view font = languages.at(static_cast<std::size_t>(type)).fontName;
        for (const host::Node* const triumphText : triumphTexts) {
            EXPECT_EQ(triumphText->Get<UIText>()->GetFont()->Name(), Format("{0} Triumph", font));
        }
    }
}

TEST_F(ScreenWidgets, ButtonFadesGraduallyOnlyWhileVisible) {
    host::Node& node = Load(R"({"is": "button", "active": false})");
    auto& button = *node.Get<UIButton>();
    const auto getAlpha = [&] { return node.Get<host::CanvasGroup>()->Alpha(); };
    node.SetActive(true);
    button.SetInteractable(false);
    app.AdvanceFrame();
    EXPECT_EQ(getAlpha(), 0.5f) << "the button has only just appeared";

    button.SetInteractable(true);
    app.AdvanceFrame();
    EXPECT_LT(getAlpha(), 1);
    constexpr double fadeTime = 0.2;
    app.RunFor(fadeTime);
    EXPECT_EQ(getAlpha(), 1);
}

/// A fixture with a button whose sign changes while it is pressed.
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

TEST_F(SignButtons, ChangeTheirSignWhilePressed) {
    EXPECT_EQ(button.getText(), "Buy");
    const auto& sign = *node.Find("Sign")->Get<host::Image>();
    finger.Press(host::Finger::GetCenter(node));
    EXPECT_NE(sign.GetOverrideSprite(), nullptr);
    finger.Release();
    EXPECT_EQ(sign.GetOverrideSprite(), nullptr);
}

TEST_F(SignButtons, ReportClicksToGlobalListenersFirst) {
    std::vector<std::string> notifiedListeners;
    const auto globalSubscription = UIEventManager::Instance().OnButtonClickedDelegate.Subscribe(
        [&](const host::Component& sender, const AnyRef&) {
            EXPECT_EQ(&sender, &button);
            notifiedListeners.push_back("global");
        });
    const auto buttonSubscription =
        button.Clicked.Subscribe([&] { notifiedListeners.push_back("button"); });
    finger.Tap(node);
    EXPECT_THAT(notifiedListeners, ElementsAre("global", "button"));
}

}  // namespace
}  // namespace ruvo
