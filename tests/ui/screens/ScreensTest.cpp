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

struct CallLog {
    std::vector<std::string> entries;
};

/// A screen that records its calls and backgrounds.
class ToldScreen : public UIBaseView {
public:
    static constexpr DataKey<int> kValue{"value"};

    void Show() override { RecordCall("Show"), UIBaseView::Show(); }
    void Hide() override { RecordCall("Hide"), UIBaseView::Hide(); }
    void OnViewDidShow() override { RecordCall("DidShow"); }
    void OnViewDidHide() override { RecordCall("DidHide"); }
    void SetData(const Dictionary& data) override { value = data.Get(kValue).value_or(0); }
    void OnLangChanged(LanguageMgr::LanguageType) override { ++languages; }
    UIHistoryType HistoryType() const override {
        return isIgnored ? UIHistoryType::Ignore : UIHistoryType::Default;
    }

    int value = 0, languages = 0;
    bool isIgnored = false;
    /// The name of the background when the screen was last shown or hidden.
    std::string background;
    static constexpr auto fields = Fields(Field("isIgnored", &ToldScreen::isIgnored));

private:
    void RecordCall(const std::string& event) {
        Service<CallLog>().entries.push_back(GetNode().Name() + "." + event);
        const auto* const currentBackground =
            Holder() ? Holder()->BackgroundController().Current() : nullptr;
        if (currentBackground && !event.starts_with("Did"))
            background = currentBackground->GetNode().Name();
    }
};

struct Screens : Game {
    Screens() {
        Service<host::ComponentRegistry>().Register<ToldScreen>();
        constexpr auto titled = R"({"ToldScreen": {}, "/AnimatedTitle": {"top": 0, "height": 90,
            "pivot": [0.5, 1]}})";
        for (const char* name : {"A", "B", "C"}) {
            Write("UILayer/" + std::string(name) + ".json", titled);
        }
        Write("UILayer/Plain.json", R"({"ToldScreen": {}})");
        Write("UILayer/Passing.json", R"({"ToldScreen": {"isIgnored": true}})");
    }

    ToldScreen& GetCurrentScreen() { return dynamic_cast<ToldScreen&>(*holder.Current()); }
    /// Returns the names of the visible screens, and checks that their transitions have finished.
    std::vector<std::string> GetVisibleScreens() {
        std::vector<std::string> names;
        for (const auto* view : holder.GetNode().GetAllInChildren<ToldScreen>()) {
            if (!view->GetNode().IsActive()) continue;
            EXPECT_EQ(view->GetAlphaComponent().Alpha(), 1);
            EXPECT_TRUE(view->GetAlphaComponent().IsInteractable());
            EXPECT_EQ(view->Trans2D().AnchoredPosition().x, 0);
            if (view->TranTitle()) EXPECT_EQ(view->TranTitle()->AnchoredPosition().y, 0);
            names.push_back(view->GetNode().Name());
        }
        return names;
    }
    using Names = std::vector<std::string>;

    UIHolder& holder = *host::CreateNode<UIHolder>("UIHolder").Get<UIHolder>();
    Names& calls = Service<CallLog>().entries;
};

TEST_F(Screens, SequentialPushKeepsOrderAndTiming) {
    Service<UIExtraData>().Load(
        ParseJson(R"({"uiBgdata": [{"bgName": "EmptyBg", "uiName": ["B"]}]})", "test"));
    holder.Push("A");
    EXPECT_EQ(calls, (Names{"A.Show", "A.DidShow"}));
    EXPECT_EQ(holder.BackgroundController().Current()->ScreenName(), "A");
    app.AdvanceFrame();
    calls.clear();

    const double start = Service<host::Clock>().Time();
    std::vector<std::pair<double, std::string>> timeline;
    const auto record = [&](const std::string& event) {
        // Rounded, since a frame takes 1/60 of a second.
        timeline.emplace_back(std::round((Service<host::Clock>().Time() - start) * 10) / 10, event);
        calls.push_back(event);
    };
    const auto startSubscription = holder.OnViewTransitionInStartCallback.Subscribe(
        [&](UIHolder&, const UIBaseView* view) { record("begun " + view->GetNode().Name()); });
    const auto complete =
        holder.OnViewTransitionCompleteCallback.Subscribe([&](UIHolder& sender, UIBaseView*) {
            record("complete");
            EXPECT_FALSE(holder.Current()->GetAlphaComponent().IsInteractable());
            if (holder.Current()->GetNode().Name() == "B") sender.Push("C");
        });
    Subscription changeSubscription;
    NotificationHelper::Instance().register_(
        NotificationDef::kEventOnUIChanged, changeSubscription,
        [&](const AnyRef& name) { record("changed to " + *name.As<std::string>()); });

    holder.Push("B", {{ToldScreen::kValue, 7}});
    EXPECT_EQ(GetCurrentScreen().value, 7);
    app.RunFor(0.3);
    holder.Push("Plain");
    app.RunFor(0.38);
    EXPECT_EQ(calls, (Names{"A.DidHide", "A.Hide", "B.Show", "begun B"}));
    EXPECT_EQ(holder.GetNode().Find("A")->Get<ToldScreen>()->background, "DefaultBg");
    EXPECT_EQ(GetCurrentScreen().background, "EmptyBg");
    app.RunFor(0.05);
    EXPECT_EQ(calls.back(), "B.DidShow");
    app.RunFor(0.3);
    EXPECT_EQ(timeline, (std::vector<std::pair<double, std::string>>{
                            {0.5, "begun B"}, {1.0, "complete"}, {1.0, "changed to B"}}));
    EXPECT_TRUE(holder.IsAnimating());
    app.RunFor(1.1);
    EXPECT_EQ(GetVisibleScreens(), Names{"C"});
    EXPECT_EQ(holder.PrintViewStacks(), "[ C] / [ B] / [ A] / ");
}

TEST_F(Screens, BackSkipsIgnoredScreens) {
    holder.PushStack({{"A", {}}, {"Passing", {}}, {"B", {}}});
    EXPECT_EQ(GetVisibleScreens(), Names{"B"});
    holder.Back();
    holder.Back();
    app.RunFor(1.1);
    EXPECT_EQ(GetVisibleScreens(), Names{"A"});
    holder.PushStack({{"B", {}}, {"C", {}}, {"Plain", {}}, {"B", {}}});
    EXPECT_EQ(holder.PrintViewStacks(), "[ B] / [ A] / ");
    holder.ClearHistory();
    const Log::Capture log;
    holder.Back();
    EXPECT_EQ(log.Count("There is the last view"), 1);

    UIHolder& innerHolder = *host::CreateNode<UIHolder>("Inner").Get<UIHolder>();
    holder.Push("C", {}, UIManagerTransition::kAniNone);
    innerHolder.SetParentHolder(&innerHolder);
    innerHolder.Back();
    EXPECT_EQ(holder.Count(), 2);
    innerHolder.SetParentHolder(&holder);
    innerHolder.Back();
    EXPECT_EQ(holder.Count(), 1);
}

TEST_F(Screens, EveryTransitionEndsWithOneScreen) {
    using enum UIManagerTransition;
    holder.Push("A");
    const char* names[] = {"B", "C", "A"};
    int next = 0;
    for (const auto first : {kAniNone, kAniSimpleFade, kTransitionLToR, kAnimSequence}) {
        for (const auto second : {kAniNone, kAniSimpleFade, kTransitionRToL, kAnimSequence}) {
            for (const auto kind : {first, second}) {
                const std::string name = names[next++ % 3];
                holder.Push(name, {}, kind);
                app.RunFor(1.1);
                EXPECT_EQ(GetVisibleScreens(), Names{name}) << static_cast<int>(kind);
            }
        }
    }
}

TEST_F(Screens, HolderIsUnlockedAfterInterruptedTransitions) {
    holder.Push("A");
    {
        const Log::Capture log;
        holder.Push("Missing");
        EXPECT_EQ(log.Count("UILayer/Missing"), 1);
    }
    // First the old screen is destroyed during the transition, then the new one.
    holder.Push("B");
    app.RunFor(0.1);
    holder.GetNode().Find("A")->DestroyImmediate();
    app.RunFor(0.1);
    EXPECT_FALSE(holder.IsAnimating());
    EXPECT_EQ(GetVisibleScreens(), Names{"B"});
    holder.Push("C");
    app.RunFor(0.1);
    GetCurrentScreen().Dismiss();
    app.RunFor(0.1);
    EXPECT_FALSE(holder.IsAnimating());
    EXPECT_EQ(GetVisibleScreens(), Names{"B"});
    // The same applies when going back.
    holder.PushStack({{"A", {}}, {"C", {}}});
    holder.Back();
    app.RunFor(0.1);
    GetCurrentScreen().Dismiss();
    app.RunFor(0.1);
    EXPECT_EQ(GetVisibleScreens(), Names{"B"});

    holder.Push("C");
    holder.PushWhenIdle("A", {{ToldScreen::kValue, 3}});
    holder.PushWhenIdle("Plain");
    app.RunFor(3);
    EXPECT_EQ(holder.PrintViewStacks(), "[ Plain] / [ A] / [ C] / [ B] / ");
    GetCurrentScreen().Dismiss();
    app.RunFor(0.1);
    EXPECT_EQ(GetCurrentScreen().value, 3);
}

TEST_F(Screens, ScreenChangesLeakNoObjects) {
    holder.PushStack({{"A", {}}, {"B", {}}});
    holder.Back();
    app.RunFor(1);
    const int nodes = CountNodes();
    auto& language = Service<LanguageMgr>();
    for (int i = 0; i < 200; ++i) {
        holder.Push("B");
        app.RunFor(1.05);
        holder.Back();
        app.RunFor(1.05);
    }
    EXPECT_EQ(CountNodes(), nodes);
    ToldScreen& hidden = *holder.GetNode().Find("B")->Get<ToldScreen>();
    const int initialCount = GetCurrentScreen().languages;
    language.setLanguage(language.GetNextLang());
    EXPECT_EQ(GetCurrentScreen().languages, initialCount + 1);
    EXPECT_EQ(hidden.languages, 0);
    holder.PopAll();
    app.AdvanceFrame();
    EXPECT_EQ(holder.Current(), nullptr);
    EXPECT_EQ(holder.GetNode().GetAllInChildren<ToldScreen>(), std::vector{&hidden});
}

TEST_F(Screens, TextsFollowTheLanguage) {
    auto& language = Service<LanguageMgr>();
    language.setLanguage(LanguageMgr::LanguageType::LANG_EN);
    host::Node& node = Load(R"({"UIText": {"langKey": "common/cancel", "size": 30, "tcFontSize": 22,
        "style": "bold"}, "OutlinePlus": {}})");
    const auto& text = *node.Get<UIText>();
    EXPECT_EQ(text.GetText(), "Cancel");
    EXPECT_EQ(text.GetFont()->Name(), "Round Title");
    EXPECT_EQ(text.GetFontStyle(), host::FontStyle::Normal);
    EXPECT_EQ(node.Get<UIExtension::OutlinePlus>()->EffectDistance(), Vector2(2, -2));
    language.setLanguage(LanguageMgr::LanguageType::LANG_TC);
    EXPECT_EQ(text.GetText(), "取消");
    EXPECT_EQ(text.GetFont()->Name(), "Round TC Title");
    EXPECT_EQ(text.FontSize(), 22);
    language.setLanguage(LanguageMgr::LanguageType::LANG_JP);
    EXPECT_EQ(text.FontSize(), 30);
}

TEST_F(Screens, TriumphTextsUseTheLanguagesFont) {
    std::vector<host::Node*> triumphTexts{&Load(R"({"is": "triumph"})")};
    for (const auto type : LanguageMgr::GetAllLanguages()) {
        Service<LanguageMgr>().setLanguage(type);
        triumphTexts.push_back(&Clone(*triumphTexts.back()));
        const std::string_view font = languages.at(static_cast<std::size_t>(type)).fontName;
        for (const host::Node* const triumphText : triumphTexts) {
            EXPECT_EQ(triumphText->Get<UIText>()->GetFont()->Name(), Format("{0} Triumph", font));
        }
    }
}

TEST_F(Screens, ButtonShowsStateAndReportsClicks) {
    host::Node& node = Load(R"({
        "size": [100, 100], "Image": {},
        "UIButton": {"additionalData": [{"targetGraphic": "Sign", "sprState": {"pressedSprite": "Icons/Star"}}],
                     "transition": "spriteSwap"},
        "/Sign": {"Image": {}, "/Text": {"UIText": {"text": "Buy"}}}
    })");
    auto& button = *node.Get<UIButton>();
    EXPECT_EQ(button.getText(), "Buy");
    Names order;
    const auto subscription = UIEventManager::Instance().OnButtonClickedDelegate.Subscribe(
        [&](const host::Component& sender, const AnyRef&) {
            order.push_back(sender.GetNode().Name());
        });
    const auto clickSubscription = button.Clicked.Subscribe([&] { order.push_back("own"); });
    const auto& sign = *node.Find("Sign")->Get<host::Image>();
    host::Finger finger;
    finger.Press(host::Finger::GetCenter(node));
    EXPECT_NE(sign.GetOverrideSprite(), nullptr);
    finger.Release();
    EXPECT_EQ(sign.GetOverrideSprite(), nullptr);
    EXPECT_EQ(order, (Names{"Test", "own"}));
}

TEST_F(Screens, DisabledButtonAppearsFadedAtOnce) {
    host::Node& node = Load(R"({"is": "button", "active": false})");
    const auto alpha = [&] { return node.Get<host::CanvasGroup>()->Alpha(); };
    node.SetActive(true);
    node.Get<UIButton>()->SetInteractable(false);
    app.AdvanceFrame();
    EXPECT_EQ(alpha(), 0.5f);
    node.Get<UIButton>()->SetInteractable(true);
    app.AdvanceFrame();
    EXPECT_LT(alpha(), 1) << "visible buttons change gradually";
    app.RunFor(0.2);
    EXPECT_EQ(alpha(), 1);
}

TEST_F(Screens, WideWindowShowsBackgroundBesidePage) {
    holder.Push("A");
    const host::Node& sideImages =
        *holder.BackgroundController().Current()->GetNode().Find("Sides");
    const auto widths = [&](Vector2 screen) {
        Service<host::Screen>().Resize(screen);
        app.AdvanceFrame();
        return Vector2(host::RectTransform::Of(sideImages.Find("Left"))->Width(),
                       host::RectTransform::Of(sideImages.Find("Right"))->Width());
    };
    // The screen is 1254 units high, and the page 710 wide.
    EXPECT_EQ(glm::round(widths({1254, 1254})), Vector2(273));
    EXPECT_EQ(glm::round(widths({3000, 1254})), Vector2(1146));
    EXPECT_EQ(glm::round(widths({700, 1254})), Vector2(1));
}

TEST_F(Screens, CapturedWorldCanBeTheBackground) {
    Service<UIExtraData>().Load(
        ParseJson(R"({"uiBgdata": [{"bgName": "BlurBg", "uiName": ["B", "C"]}]})", "test"));
    auto& camera = host::CreateNode<CameraTexture>("Eye");
    auto& texture = *camera.Get<CameraTexture>();
    int captureCount = 0;
    texture.Prepare([&] { captureCount += 10; });
    texture.Prepare([&] { ++captureCount; });
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_EQ(captureCount, 1);

    holder.PushStack({{"A", {}}, {"B", {}}, {"C", {}}});
    auto& blur = dynamic_cast<UIBackgroundBlur&>(*holder.BackgroundController().Current());
    EXPECT_EQ(blur.ScreenName(), "B");
    EXPECT_EQ(blur.GetNode().SiblingIndex(), 0);
    EXPECT_FALSE(holder.GetNode().Find("DefaultBg")->IsActive());
    blur.SetImage(texture);
    const auto& image = *blur.GetNode().Find("Image")->Get<host::Image>();
    EXPECT_EQ(image.GetRectTransform().Size(), blur.Trans2D().Size());
    EXPECT_NE(image.GetSprite(), nullptr);
}

}  // namespace
}  // namespace ruvo
