#include "alliance/AllianceMainLayer.h"
#include "alliance/joining/AllianceInfoEditHUD.h"
#include "alliance/model/AllianceManager.h"
#include "definitions/Formulas.h"
#include "definitions/def/Screens.h"
#include "host/objects/Scenes.h"
#include "practice-server/Alliances.h"
#include "tests/practice/Peer.h"
#include "tests/screens/AtHome.h"
#include "ui/lists/GridView.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/AllianceRequests.h"

namespace ruvo {
namespace {

using enum AllianceRole;
using enum InnerGamePacketType;

/// A player at home, and an alliance of others.
struct AllianceScreens : AtHome {
    AllianceScreens() {
        club.id = "club";
        club.name = "Sunny Paws";
        club.intro = "Everybody is welcome who likes eggs.";
        club.badge = {1, 2, 7, 4, 0, 0};
    }

    /// Somebody who can log in with the name as device.
    std::string Live(const std::string& name, AllianceRole role = kAUnknown) {
        practice::Accounts accounts(folder / "accounts");
        practice::Account& account = accounts.Create(name, name);
        account.profile.trophies = 400;
        accounts.Save(account);
        if (role != kAUnknown) club.people[account.Id()] = {static_cast<int32_t>(role), 250};
        return account.Id();
    }
    /// The player comes home, in the alliance if there is a role.
    void Arrive(AllianceRole role = kAUnknown) {
        Enter([&](practice::Account& account) {
            account.profile.money = 50'000;
            if (role != kAUnknown) club.people[account.Id()] = {static_cast<int32_t>(role), 900};
            practice::Alliances alliances(folder / "accounts" / "alliances");
            alliances.Save(alliances.Add(club));
        });
    }
    std::unique_ptr<Peer> LogIn(const std::string& name, const std::string& id) const {
        auto peer = std::make_unique<Peer>(game.Port());
        peer->Send(C2SLoginAccount::Build(Def::Platform, name, id, ""));
        peer->Await<MPProfile>(kAccountReceived);
        return peer;
    }

    static AllianceManager& Mine() { return Me().Alliance(); }
    /// The page inside the alliance screen.
    static UIHolder& Pages() { return *SceneManager::Instance().getScene()->GetUIHolder().Child(); }
    static std::string Page() {
        const UIBaseView* const page = Pages().Current();
        return page ? page->GetNode().Name() : "";
    }
    void Tap(std::string_view path) {
        finger.Tap(*Pages().Current()->GetNode().Find(path));
        app.PlayFor(1);
    }
    void CloseAll() {
        while (HUD* const hud = Service<host::Scenes>().FindComponent<HUD>()) {
            hud->Dismiss();
            app.PlayFor(0.3);
        }
    }
    void Answer(std::string_view popup, std::string_view button) {
        finger.Tap(Format("{0}/Bg/Buttons/{1}", popup, button));
        app.PlayFor(0.5);
    }

    practice::Alliance club;
};

TEST_F(AllianceScreens, APlayerAsksToJoinAndIsAccepted) {
    club.mode = AllianceInviteMode::kInviteModeReview;
    const std::string bobId = Live("Bob", kALeader);
    Arrive();
    auto bob = LogIn("Bob", bobId);
    Open<AllianceMainLayer>(Def::AllianceMainLayer);
    CloseAll();
    Shoot("browser");
    ASSERT_EQ(Page(), Def::AllianceBrowserLayer);
    UIHolder& search = *Pages().Child();
    finger.Tap(*search.Current()->GetNode().Find("RepeatSelector/btnR"));
    auto& found = *search.Current()->GetNode().GetBelow<GridView>();
    PlayUntil([&] { return found.GetCell(0) != nullptr; });
    app.PlayFor(0.5);
    Shoot("browser-found");
    finger.Tap(found.GetCell(0)->GetNode());
    app.PlayFor(0.5);
    Shoot("info");
    Answer(Def::AllianceInfoEditHUD, "BtnConfirm");
    PlayUntil([] { return Mine().AllianceRole() == kAInReivew; });
    app.PlayFor(1);
    Shoot("apply");
    EXPECT_EQ(search.Current()->GetNode().Name(), Def::AllianceDetailSubLayer);

    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAMember));
    PlayUntil([] { return Mine().FullInfo() != nullptr; });
    app.PlayFor(2);
    Shoot("joined");
    Answer("TroviHUD", "BtnConfirm");
    EXPECT_EQ(Page(), Def::AllianceHomeLayer);
    Shoot("home");
    // The same alliance told again is no news, and leaves the player where they are.
    Tap("Content/Buttons/BtnMember");
    Mine().RequestAllianceInfo();
    const auto before = Mine().FullInfo();
    PlayUntil([&] { return Mine().FullInfo() != before; });
    app.PlayFor(1);
    Shoot("members");
    EXPECT_EQ(Page(), Def::AllianceMemberLayer);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());

    // One step back at a time, and the last one leads home.
    finger.Tap("UIHolder/AllianceMainLayer/BtnCustomClose");
    app.PlayFor(1);
    EXPECT_EQ(Page(), Def::AllianceHomeLayer);

    bob->Send(C2SAllianceUpdateMemberRoleRequest::Build(Me().UniqueIdentitifer(), kAUnknown));
    PlayUntil([] { return Mine().AllianceRole() == kAUnknown; });
    app.PlayFor(2);
    Shoot("kicked");
    EXPECT_EQ(Page(), "");
}

}  // namespace
}  // namespace ruvo
