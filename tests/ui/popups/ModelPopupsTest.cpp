#include "tests/ui/Game.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

/// A fixture for questions that are asked without access to the UI.
struct ModelPopups : Game {
    void Answer(HUD::HUDButtonType button) {
        HUD* const hud = Service<host::Scenes>().FindComponent<HUD>();
        ASSERT_TRUE(hud);
        EXPECT_EQ(hud->Type(), HUD::HUDType::kTrueFalse);
        hud->OnAlertButtonDidClickEvent(*hud, button);
        app.AdvanceFrame();
    }

    int confirmationCount = 0;
};

TEST_F(ModelPopups, CallbackRunsOnlyIfQuestionIsConfirmed) {
    const PopupRequest question{.kind = PopupRequest::Kind::Question,
                                .title = "Leave?",
                                .onYes = [&] { ++confirmationCount; }};
    Service<PopupPresenter>().show(question);
    Answer(HUD::kBtnFalse);
    EXPECT_EQ(confirmationCount, 0);
    Service<PopupPresenter>().show(question);
    Answer(HUD::kBtnTrue);
    EXPECT_EQ(confirmationCount, 1);
}

TEST_F(ModelPopups, ConfirmingAfterOwnerIsDestroyedDoesNothing) {
    struct DialogOwner : host::Component {};
    auto& owner = host::CreateNode("asker").Add<DialogOwner>();
    const auto ask = [&] {
        ShowConfirmation(owner, "common/warning", "Leave?", [&] { ++confirmationCount; });
    };
    ask();
    Answer(HUD::kBtnTrue);
    EXPECT_EQ(confirmationCount, 1);
    ask();
    owner.DestroyImmediate();
    Answer(HUD::kBtnTrue);
    EXPECT_EQ(confirmationCount, 1);
}

}  // namespace
}  // namespace ruvo
