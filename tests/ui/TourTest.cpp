#include "app/waiting/Components.h"
#include "creatures/items/GotItemHUD.h"
#include "host/device/Input.h"
#include "host/ui/InputField.h"
#include "tests/ui/Game.h"
#include "tools/gallery/Tour.h"
#include "ui/effects/ExpBar.h"
#include "ui/lists/LoopView.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {
namespace {

/// A fixture that plays the gallery's sample game. Paths are relative to the current screen.
struct Tour : GameWithData {
    Tour() {
        RegisterWaitingComponents();
        Service<host::Assets>().Add("tools/gallery/assets");
        ShowTour([this] { hasLeft = true; });
        FinishTransition();
    }
    void FinishTransition() { app.RunFor(1.1); }

    static UIHolder& GetHolder() { return *Service<host::Scenes>().FindComponent<UIHolder>(); }
    static host::Node& GetScreen() { return GetHolder().Current()->GetNode(); }
    static std::string GetBackground() {
        return GetHolder().BackgroundController().Current()->GetNode().Name();
    }
    static host::Node& FindNode(const std::string& path) {
        host::Node* const node = GetScreen().Find(path);
        if (!node) throw std::runtime_error("Can't find " + path);
        return *node;
    }
    static Vector2 GetCenter(const std::string& path) {
        return host::Finger::GetCenter(FindNode(path));
    }
    static std::string GetTextAt(const std::string& path) {
        return FindNode(path).Get<host::Text>()->GetText();
    }

    void Tap(const std::string& path) {
        finger.Tap(FindNode(path));
        FinishTransition();
    }
    void PressBack() {
        Service<host::Input>().Type(host::Key::Back);
        FinishTransition();
    }
    void Drag(const std::string& path, Vector2 target) {
        finger.Press(GetCenter(path));
        finger.MoveTo(target, 0.4);
        finger.Release();
        FinishTransition();
    }
    void EnterName(const char* name) {
        FindNode("Card/Name").Get<host::InputField>()->SetText(name);
        finger.Tap(FindNode("Card/Name"));
        Service<host::Input>().Type(host::Key::Enter);
        app.RunFor(0.5);
    }

    HUDController& popups = HUDController::Instance();
    host::Finger finger;
    bool hasLeft = false;
};

TEST_F(Tour, WorldIsVisibleOnlyInCamp) {
    EXPECT_EQ(GetBackground(), "EmptyBg");
    Tap("Dock/Buttons/List");
    EXPECT_EQ(GetBackground(), "DefaultBg");
}

TEST_F(Tour, GiftBoxIsNotOpenedThroughPopup) {
    finger.Tap("Tour/World/Box");
    ASSERT_NE(popups.findHUD<GotItemHUD>(), nullptr);
    constexpr double popupAnimation = 0.4;
    app.RunFor(popupAnimation);

    finger.Tap("Tour/World/Box");
    finger.Tap("GotItemHUD/Bg/Buttons/BtnConfirm");
    app.AdvanceFrame();
    EXPECT_FALSE(popups.AnyAlert()) << "the second tap has opened another gift";
}

TEST_F(Tour, CampNameNeedsTwoLetters) {
    EnterName("M");
    EXPECT_EQ(GetTextAt("AnimatedTitle/Title"), "Mantleaf's camp");
    finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    EnterName("Mochi");
    EXPECT_EQ(GetTextAt("AnimatedTitle/Title"), "Mochi's camp");
}

TEST_F(Tour, BackKeyLeavesCampUnlessPopupIsOpen) {
    EnterName("M");
    PressBack();
    ASSERT_NE(popups.findHUD<CommonHUD>(), nullptr) << "the back key doesn't close popups";
    EXPECT_FALSE(hasLeft);
    finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    PressBack();
    EXPECT_TRUE(hasLeft);
}

TEST_F(Tour, TrainingRaisesLevel) {
    const auto& expBar = *FindNode("Card/Exp").Get<ExpBar>();
    Tap("Card/Train");
    EXPECT_TRUE(expBar.IsAnimating());
    constexpr double maxAnimationTime = 5;
    app.RunFor(maxAnimationTime);
    EXPECT_FALSE(expBar.IsAnimating());
    EXPECT_NE(GetTextAt("Card/Level"), "Lv 1");
}

/// A fixture that has opened the list of five hundred creatures.
struct ListTour : Tour {
    ListTour() { Tap("Dock/Buttons/List"); }
};

TEST_F(ListTour, BackKeyReturnsToCamp) {
    EXPECT_EQ(GetScreen().Name(), "TourRuvo");
    PressBack();
    EXPECT_EQ(GetScreen().Name(), "TourCamp");
}

TEST_F(ListTour, TappedCreaturesAreNumbered) {
    Tap("List/Content/0");
    Tap("List/Content/2");
    EXPECT_EQ(GetTextAt("Dock/Buttons/Count"), "2 chosen");
    EXPECT_EQ(GetTextAt("List/Content/2/child/Selection/txtSelection"), "2");
}

TEST_F(ListTour, OnlyVisibleCreaturesHaveCells) {
    for (int flick = 0; flick < 5; ++flick) {
        finger.Press(GetCenter("List"));
        finger.MoveBy({0, 500}, 0.05);
        finger.Release();
        app.RunFor(0.5);
    }
    const host::Node& content = FindNode("List/Content");
    EXPECT_EQ(content.Find("0"), nullptr);
    EXPECT_LE(content.ChildCount(), 30);
}

TEST_F(ListTour, PullingListDownReversesIt) {
    const auto getFirstLevel = [] { return GetTextAt("List/Content/0/child/Status/Text"); };
    const std::string highestLevel = getFirstLevel();
    constexpr Vector2 bottomOfScreen{352, 10};
    Drag("List", bottomOfScreen);
    EXPECT_NE(getFirstLevel(), highestLevel);
}

/// A fixture that has opened the screen with the nest, the eggs and the tips.
struct NestTour : Tour {
    NestTour() { Tap("Dock/Buttons/Nest"); }
    /// A popup then asks whether the creature shall sleep there.
    void CarryToastoiseToNest() { Drag("Dock/Strip/Content/1", GetCenter("Nest")); }
};

TEST_F(NestTour, CreatureSleepsOnlyAfterConfirmation) {
    CarryToastoiseToNest();
    finger.Tap("TroviHUD/Bg/Buttons/BtnNo");
    EXPECT_FALSE(FindNode("Nest/Sleeper").IsActive());

    CarryToastoiseToNest();
    finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
    EXPECT_EQ(GetTextAt("Nest/Hint"), "Toastoise is fast asleep.");
}

TEST_F(NestTour, SwipeShowsNextEgg) {
    constexpr Vector2 left{-150, 0};
    Drag("Eggs", GetCenter("Eggs") + left);
    EXPECT_EQ(FindNode("Eggs").Get<LoopView>()->DataMidIdx(), 1);
}

TEST_F(NestTour, OpenTipPushesNextOneDown) {
    const auto getSecondTipY = [] {
        return host::RectTransform::Of(&FindNode("Tips/Content/1"))->AnchoredPosition().y;
    };
    const float initialY = getSecondTipY();
    Tap("Tips/Content/0");
    EXPECT_LT(getSecondTipY(), initialY);
}

TEST_F(NestTour, CloseButtonReturnsToCamp) {
    Tap("AnimatedTitle/BtnClose");
    EXPECT_EQ(GetScreen().Name(), "TourCamp");
}

}  // namespace
}  // namespace ruvo
