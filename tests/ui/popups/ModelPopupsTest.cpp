#include "tests/ui/Game.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

TEST_F(Game, CallbackRunsOnlyIfQuestionIsConfirmed) {
    int confirmationCount = 0;
    for (const int32_t button : {HUD::kBtnFalse, HUD::kBtnTrue}) {
        Service<PopupPresenter>().show({.kind = PopupRequest::Kind::Question,
                                        .title = "Leave?",
                                        .onYes = [&] { ++confirmationCount; }});
        HUD* const hud = Service<host::Scenes>().FindComponent<HUD>();
        ASSERT_TRUE(hud);
        EXPECT_EQ(hud->Type(), HUD::HUDType::kTrueFalse);
        hud->OnAlertButtonDidClickEvent(*hud, button);
        app.AdvanceFrame();
    }
    EXPECT_EQ(confirmationCount, 1);
}

TEST_F(Game, ConfirmingAfterOwnerIsDestroyedDoesNothing) {
    struct DialogOwner : host::Component {};
    int confirmationCount = 0;
    for (const bool isGone : {false, true}) {
        auto& owner = host::CreateNode("asker").Add<DialogOwner>();
        ShowConfirmation(owner, "common/warning", "Leave?", [&] { ++confirmationCount; });
        if (isGone) owner.DestroyImmediate();
        HUD* const hud = Service<host::Scenes>().FindComponent<HUD>();
        ASSERT_TRUE(hud);
        hud->OnAlertButtonDidClickEvent(*hud, HUD::kBtnTrue);
        app.AdvanceFrame();
    }
    EXPECT_EQ(confirmationCount, 1);
}

}  // namespace
}  // namespace ruvo
