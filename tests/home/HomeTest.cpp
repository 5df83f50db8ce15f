#include <gmock/gmock.h>

#include <glm/geometric.hpp>

#include "connection/model/ServerLink.h"
#include "creatures/model/Team.h"
#include "definitions/UIExtraData.h"
#include "home/GameHomeScene.h"
#include "home/HomeDefaultOverlay.h"
#include "home/ResumeBattle.h"
#include "tests/screens/AtHome.h"
#include "tests/wire/Hex.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {
namespace {

struct Home : AtHome {
    void SetUp() override { Enter(HasPlayedForWeeks); }

    static GameHomeScene& Scene() {
        return dynamic_cast<GameHomeScene&>(*SceneManager::Instance().getScene());
    }
    static std::string Current() { return Scene().GetUIHolder().Current()->GetNode().Name(); }
    static HUD* Popup() { return Service<host::Scenes>().FindComponent<HUD>(); }
    /// Closes what has opened, by the device's back key and the popups' buttons.
    void ComeBack() {
        for (int i = 0; i < 9 && (Popup() || Current() != "HomeDefaultLayer"); ++i) {
            if (HUD* const popup = Popup()) {
                popup->Dismiss();
            } else {
                EXPECT_TRUE(Scene().OnBackPressed());
            }
            app.PlayFor(1.5);
        }
        EXPECT_EQ(Current(), "HomeDefaultLayer");
        EXPECT_FALSE(Popup());
    }
    Vector2 Eye() const {
        const Vector3 place =
            MenuScene3D::Instance().CameraController().GetNode().transform.WorldPosition();
        return {place.x, place.z};
    }
    static Vector2 Seen(const SceneHitObject& building) {
        const auto& eye = MenuScene3D::Instance().Raycaster().GetCamera();
        return Vector2(eye.ToScreen(building.Aim()));
    }
    static SceneHitObject& Building(std::string_view name) {
        for (SceneHitObject* const one : MenuScene3D::Instance().HitObject()) {
            if (one->GetNode().Name() == name) return *one;
        }
        throw std::runtime_error("No such building");
    }

    const std::string menu = "Home/TopUIHolder/HomeDefaultOverlay/ZeqBottomMenuLayer/Bg/";
};

TEST_F(Home, EveryButtonLeadsSomewhereAndBack) {
    const auto visit = [&](const std::string& button) {
        SCOPED_TRACE(button);
        finger.Tap(button);
        app.PlayFor(4);
        EXPECT_TRUE(Popup() || Current() != "HomeDefaultLayer");
        Shoot(button.substr(button.rfind('/') + 1));
        ComeBack();
    };
    for (const char* const button :
         {"Functions/BtnMission", "Functions/BtnMails", "Functions/BtnFriends",
          "Functions/BtnSpRanking", "BtnSetting", "Shield"}) {
        visit("UIHolder/HomeDefaultLayer/" + std::string(button));
    }
    visit(menu + "Buttons/BtnGuild");
    const HomeSubPanelData& groups = Service<UIExtraData>().GetHomeSubPanelData();
    const std::pair<std::string, const std::vector<std::string>&> panels[] = {
        {"BtnCastle", groups.castleBtns},
        {"BtnBattle", groups.battleBtns},
        {"BtnBreeding", groups.breedingBtns},
        {"BtnTrade", groups.tradeBtns}};
    for (const auto& [group, buttons] : panels) {
        for (const std::string& button : buttons) {
            // It leads into a battle as long as there is no list of dungeons.
            if (button == "BtnMaze") continue;
            finger.Tap(menu + "Buttons/" + group);
            app.PlayFor(0.3);
            visit(menu + "SubBtnPanel/Locator/Buttons/" + button);
        }
    }
}

TEST_F(Home, TheCameraFliesToABuildingAndBack) {
    const Vector2 overview = Eye();
    finger.Tap(Seen(Building("castle")));
    app.PlayFor(0.2);
    EXPECT_GT(glm::distance(Eye(), overview), 0.1f);
    EXPECT_EQ(Current(), "HomeDefaultLayer");
    app.PlayFor(4);
    EXPECT_TRUE(Popup() || Current() == "GameInventoryLayer");
    ComeBack();
    app.PlayFor(3);
    EXPECT_LT(glm::distance(Eye(), overview), 0.1f);

    // A finger that moves looks around, from one end of the town to the other.
    const Vector2 place = Seen(Building("castle"));
    finger.Press(place);
    finger.MoveBy({-300, 0}, 0.5);
    finger.Release();
    app.PlayFor(3);
    EXPECT_GT(Eye().x, overview.x + 1);
    EXPECT_EQ(Current(), "HomeDefaultLayer");
}

TEST_F(Home, AGroupOfButtonsUnfolds) {
    const auto& panel = *Service<host::Scenes>().FindComponent<HomeSubButtonPanel>();
    const host::Node& bar = *Service<host::Scenes>().FindPath(menu + "BotBg");
    const host::Node& buttons = *panel.GetNode().Find("Locator/Buttons");
    Scene().ActiveTeamPanel(HomeSubButtonPanel::SubBtnType::Castle, true);
    for (int frame = 0; frame < 6; ++frame) {
        app.Frame();
        Scene().ActiveTeamPanel(HomeSubButtonPanel::SubBtnType::Castle, false);
        const float share = buttons.transform.Scale().x / 0.8f;
        EXPECT_NEAR(host::RectTransform::Of(&bar)->Height(), 165.6f + 181.4f * share, 0.01f);
        EXPECT_NEAR(host::RectTransform::Of(&buttons)->AnchoredPosition().x, 100 * share, 0.01f);
    }
    app.PlayFor(0.3);
    EXPECT_TRUE(panel.IsActive()) << "while it moves, nothing else happens";
    finger.Tap(Vector2(300, 700));
    app.PlayFor(0.3);
    EXPECT_FALSE(panel.IsActive());
}

TEST_F(Home, AnInterruptedBattleIsResumedOrGivenUp) {
    std::string sent;
    Service<ServerLink>().deliver = [&](InnerGamePacketType, const MessageBody& body) {
        sent = Hex(body);
    };
    const auto answer = [&](int32_t battle, const char* button) {
        Me().SetResumeDungeonID(battle);
        Me().SetResumeDungeonTeam(2);
        ASSERT_TRUE(AskToResumeBattle([] {}));
        app.PlayFor(0.5);
        finger.Tap("TroviHUD/Bg/Buttons/" + std::string(button));
        EXPECT_EQ(Me().ResumeDungeonID(), 0);
    };
    answer(101, "BtnYes");
    EXPECT_EQ(sent,
              "84a77465616d69647802a964756e67656f6e696465a87573656974656d7390a474797065cd03e9");
    EXPECT_EQ(Me().Teams().LastSelectedTeam(), 2);
    answer(-1, "BtnNo");
    EXPECT_EQ(sent, "83a377696e00a2687093010101a474797065cd02c5");
    // Nobody can go on with what does not exist.
    Me().SetResumeDungeonID(4711);
    EXPECT_FALSE(AskToResumeBattle([] {}));
    EXPECT_EQ(Me().ResumeDungeonID(), 0);
}

}  // namespace
}  // namespace ruvo
