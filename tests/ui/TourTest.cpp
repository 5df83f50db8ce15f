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
    void TapGiftBox() {
        finger.Tap("Tour/World/Box");
        constexpr double popupAnimation = 0.4;
        app.RunFor(popupAnimation);
    }
    void CloseGift() {
        finger.Tap("GotItemHUD/Bg/Buttons/BtnConfirm");
        app.AdvanceFrame();
    }
    void ClosePopup() { finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm"); }
    /// Renames the camp. If the name is too short, a popup says so.
    void EnterName(const char* name) {
        FindNode("Card/Name").Get<host::InputField>()->SetText(name);
        finger.Tap(FindNode("Card/Name"));
        Service<host::Input>().Type(host::Key::Enter);
        app.RunFor(0.5);
    }
    /// Opens the popup about a name that is too short.
    void OpenPopup() { EnterName("M"); }

    HUDController& popups = HUDController::Instance();
    host::Finger finger;
    bool hasLeft = false;
};

TEST_F(Tour, WorldIsVisibleOnlyInCamp) {
    constexpr auto transparentBackground = "EmptyBg", defaultBackground = "DefaultBg";
    EXPECT_EQ(GetBackground(), transparentBackground);
    Tap("Dock/Buttons/List");
    EXPECT_EQ(GetBackground(), defaultBackground);
}

TEST_F(Tour, GiftBoxIsNotOpenedThroughPopup) {
    TapGiftBox();
    ASSERT_NE(popups.findHUD<GotItemHUD>(), nullptr) << "the gift's popup must cover the box";
    TapGiftBox();
    CloseGift();
    EXPECT_FALSE(popups.AnyAlert()) << "the second tap must not open another gift";
}

TEST_F(Tour, CampNameNeedsTwoLetters) {
    EnterName("M");
    EXPECT_EQ(GetTextAt("AnimatedTitle/Title"), "Mantleaf's camp");
    ClosePopup();
    EnterName("Mo");
    EXPECT_EQ(GetTextAt("AnimatedTitle/Title"), "Mo's camp");
}

TEST_F(Tour, BackKeyLeavesCampUnlessPopupIsOpen) {
    OpenPopup();
    ASSERT_NE(popups.findHUD<CommonHUD>(), nullptr);
    PressBack();
    EXPECT_NE(popups.findHUD<CommonHUD>(), nullptr) << "the popup must stay open";
    EXPECT_FALSE(hasLeft);

    ClosePopup();
    PressBack();
    EXPECT_TRUE(hasLeft);
}

TEST_F(Tour, TrainingRaisesLevelOnceExpBarIsFull) {
    const auto& expBar = *FindNode("Card/Exp").Get<ExpBar>();
    finger.Tap(FindNode("Card/Train"));
    EXPECT_TRUE(expBar.IsAnimating());
    EXPECT_EQ(GetTextAt("Card/Level"), "Lv 1");

    constexpr double maxAnimationTime = 5;
    app.RunFor(maxAnimationTime);
    EXPECT_FALSE(expBar.IsAnimating());
    // The first training is worth two levels.
    EXPECT_EQ(GetTextAt("Card/Level"), "Lv 3");
}

/// A fixture that has opened the list of five hundred creatures.
struct ListTour : Tour {
    ListTour() { Tap("Dock/Buttons/List"); }
    void TapCreature(int index) { Tap("List/Content/" + std::to_string(index)); }
    static std::string GetCreatureText(int index, const std::string& path) {
        return GetTextAt("List/Content/" + std::to_string(index) + "/child/" + path);
    }
    static std::string GetFirstLevel() { return GetCreatureText(0, "Status/Text"); }
    void ScrollDown() {
        for (int flick = 0; flick < 5; ++flick) {
            finger.Press(GetCenter("List"));
            finger.MoveBy({0, 500}, 0.05);
            finger.Release();
            app.RunFor(0.5);
        }
    }
};

TEST_F(ListTour, BackKeyReturnsToCamp) {
    EXPECT_EQ(GetScreen().Name(), "TourRuvo");
    PressBack();
    EXPECT_EQ(GetScreen().Name(), "TourCamp");
}

TEST_F(ListTour, TappedCreaturesAreNumbered) {
    TapCreature(2);
    TapCreature(0);
    EXPECT_EQ(GetCreatureText(2, "Selection/txtSelection"), "1");
    EXPECT_EQ(GetCreatureText(0, "Selection/txtSelection"), "2");
}

TEST_F(ListTour, TappedCreaturesAreCounted) {
    TapCreature(0);
    TapCreature(2);
    EXPECT_EQ(GetTextAt("Dock/Buttons/Count"), "2 chosen");
}

TEST_F(ListTour, OnlyVisibleCreaturesHaveCells) {
    const host::Node& cells = FindNode("List/Content");
    EXPECT_NE(cells.Find("0"), nullptr);
    ScrollDown();
    EXPECT_EQ(cells.Find("0"), nullptr);
    constexpr int maxVisibleCells = 30;
    EXPECT_LE(cells.ChildCount(), maxVisibleCells);
}

TEST_F(ListTour, PullingListDownReversesIt) {
    const std::string highestLevel = GetFirstLevel(), lowestLevel = "<size=28>Lv</size> 1";
    EXPECT_NE(highestLevel, lowestLevel);
    constexpr Vector2 bottomOfScreen{352, 10};
    Drag("List", bottomOfScreen);
    EXPECT_EQ(GetFirstLevel(), lowestLevel);
    Drag("List", bottomOfScreen);
    EXPECT_EQ(GetFirstLevel(), highestLevel);
}

/// A fixture that has opened the screen with the nest, the eggs and the tips.
struct NestTour : Tour {
    NestTour() { Tap("Dock/Buttons/Nest"); }
    /// A popup then asks whether the creature shall sleep there.
    void CarryToastoiseToNest() { Drag("Dock/Strip/Content/1", GetCenter("Nest")); }
    void Answer(const std::string& button) { finger.Tap("TroviHUD/Bg/Buttons/" + button); }
    static bool IsNestOccupied() { return FindNode("Nest/Sleeper").IsActive(); }

    static constexpr auto yes = "BtnYes", no = "BtnNo";
};

TEST_F(NestTour, CreatureSleepsOnlyAfterConfirmation) {
    CarryToastoiseToNest();
    Answer(no);
    EXPECT_FALSE(IsNestOccupied());
    CarryToastoiseToNest();
    Answer(yes);
    EXPECT_TRUE(IsNestOccupied());
}

TEST_F(NestTour, HintNamesSleepingCreature) {
    CarryToastoiseToNest();
    Answer(yes);
    EXPECT_EQ(GetTextAt("Nest/Hint"), "Toastoise is fast asleep.");
}

TEST_F(NestTour, SwipeShowsNextEgg) {
    const auto& eggs = *FindNode("Eggs").Get<LoopView>();
    EXPECT_EQ(eggs.DataMidIdx(), 0);
    constexpr Vector2 left{-150, 0};
    Drag("Eggs", GetCenter("Eggs") + left);
    EXPECT_EQ(eggs.DataMidIdx(), 1);
}

TEST_F(NestTour, OpenTipPushesNextOneDown) {
    const float initialY = GetCenter("Tips/Content/1").y;
    Tap("Tips/Content/0");
    EXPECT_LT(GetCenter("Tips/Content/1").y, initialY);
}

TEST_F(NestTour, CloseButtonReturnsToCamp) {
    Tap("AnimatedTitle/BtnClose");
    EXPECT_EQ(GetScreen().Name(), "TourCamp");
}

}  // namespace
}  // namespace ruvo
