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

/// A fixture that plays the gallery's sample game.
struct Tour : GameWithData {
    Tour() {
        RegisterWaitingComponents();
        Service<host::Assets>().Add("tools/gallery/assets");
        ShowTour([this] { hasLeft = true; });
        app.RunFor(0.5);
    }
    host::Node& FindNode(const std::string& path) {
        host::Node* const node = holder().GetNode().Find(path);
        if (!node) throw std::runtime_error("Can't find " + path);
        return *node;
    }
    std::string GetTextAt(const std::string& path) {
        return FindNode(path).Get<host::Text>()->GetText();
    }
    void Tap(const std::string& path) {
        finger.Tap("UIHolder/" + path);
        app.RunFor(1.1);
    }
    void PressBack() {
        Service<host::Input>().Type(host::Key::Back);
        app.RunFor(1.1);
    }
    /// Drags an object to a point on the screen.
    void Drag(const std::string& from, Vector2 target) {
        finger.Press("UIHolder/" + from);
        finger.MoveTo(target, 0.4);
        finger.Release();
        app.RunFor(1.1);
    }
    std::string Screen() { return holder().Current()->GetNode().Name(); }
    UIHolder& holder() { return *Service<host::Scenes>().FindComponent<UIHolder>(); }

    HUDController& popups = HUDController::Instance();
    host::Finger finger;
    bool hasLeft = false;
};

TEST_F(Tour, CampOffersGiftNamingAndTraining) {
    EXPECT_EQ(holder().BackgroundController().Current()->GetNode().Name(), "EmptyBg");
    finger.Tap("Tour/World/Box");
    ASSERT_NE(popups.findHUD<GotItemHUD>(), nullptr);
    app.RunFor(0.4);
    // The box is now behind the popup.
    finger.Tap("Tour/World/Box");
    finger.Tap("GotItemHUD/Bg/Buttons/BtnConfirm");
    app.AdvanceFrame();
    EXPECT_FALSE(popups.AnyAlert());

    const auto enterName = [&](const char* name) {
        FindNode("TourCamp/Card/Name").Get<host::InputField>()->SetText(name);
        finger.Tap("UIHolder/TourCamp/Card/Name");
        Service<host::Input>().Type(host::Key::Enter);
        app.RunFor(0.5);
    };
    enterName("M");
    EXPECT_EQ(GetTextAt("TourCamp/AnimatedTitle/Title"), "Mantleaf's camp");
    PressBack();
    ASSERT_NE(popups.findHUD<CommonHUD>(), nullptr) << "the back key doesn't close popups";
    EXPECT_FALSE(hasLeft);
    finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    enterName("Mochi");
    EXPECT_EQ(GetTextAt("TourCamp/AnimatedTitle/Title"), "Mochi's camp");

    Tap("TourCamp/Card/Train");
    EXPECT_TRUE(FindNode("TourCamp/Card/Exp").Get<ExpBar>()->IsAnimating());
    app.RunFor(5);
    EXPECT_FALSE(FindNode("TourCamp/Card/Exp").Get<ExpBar>()->IsAnimating());
    EXPECT_NE(GetTextAt("TourCamp/Card/Level"), "Lv 1");
    PressBack();
    EXPECT_TRUE(hasLeft);
}

TEST_F(Tour, LongCreatureListReusesCells) {
    Tap("TourCamp/Dock/Buttons/List");
    EXPECT_EQ(Screen(), "TourRuvo");
    EXPECT_EQ(holder().BackgroundController().Current()->GetNode().Name(), "DefaultBg");
    const host::Node& content = FindNode("TourRuvo/List/Content");
    const auto firstLevel = [&] { return GetTextAt("TourRuvo/List/Content/0/child/Status/Text"); };
    const std::string initialLevel = firstLevel();
    Tap("TourRuvo/List/Content/0");
    Tap("TourRuvo/List/Content/2");
    EXPECT_EQ(GetTextAt("TourRuvo/Dock/Buttons/Count"), "2 chosen");
    EXPECT_EQ(GetTextAt("TourRuvo/List/Content/2/child/Selection/txtSelection"), "2");
    for (int i = 0; i < 5; ++i) {
        finger.Press("UIHolder/TourRuvo/List");
        finger.MoveBy({0, 500}, 0.05);
        finger.Release();
        app.RunFor(0.5);
    }
    EXPECT_EQ(content.Find("0"), nullptr);
    EXPECT_LE(content.ChildCount(), 30);
    FindNode("TourRuvo/List").Get<GridView>()->ScrollToTop();
    app.AdvanceFrame();
    Drag("TourRuvo/List", {352, 10});
    EXPECT_NE(firstLevel(), initialLevel);
    PressBack();
    EXPECT_EQ(Screen(), "TourCamp");
}

TEST_F(Tour, CreatureCanBeDraggedToNest) {
    Tap("TourCamp/Dock/Buttons/Nest");
    const Vector2 nest = host::Finger::GetCenter(FindNode("TourNest/Nest"));
    Drag("TourNest/Dock/Strip/Content/1", nest);
    ASSERT_NE(popups.findHUD<CommonHUD>(), nullptr);
    finger.Tap("TroviHUD/Bg/Buttons/BtnNo");
    EXPECT_FALSE(FindNode("TourNest/Nest/Sleeper").IsActive());
    Drag("TourNest/Dock/Strip/Content/1", nest);
    finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
    EXPECT_EQ(GetTextAt("TourNest/Nest/Hint"), "Toastoise is fast asleep.");

    Drag("TourNest/Eggs", host::Finger::GetCenter(FindNode("TourNest/Eggs")) + Vector2(-150, 0));
    EXPECT_EQ(FindNode("TourNest/Eggs").Get<LoopView>()->DataMidIdx(), 1);
    const auto getTipY = [&] {
        return host::RectTransform::Of(&FindNode("TourNest/Tips/Content/1"))->AnchoredPosition().y;
    };
    const float initialY = getTipY();
    Tap("TourNest/Tips/Content/0");
    EXPECT_LT(getTipY(), initialY);
    Tap("TourNest/AnimatedTitle/BtnClose");
    EXPECT_EQ(Screen(), "TourCamp");
}

}  // namespace
}  // namespace ruvo
