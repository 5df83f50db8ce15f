#include "tests/ui/Game.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

TEST_F(Game, QuestionsReportOnlyConfirmation) {
    int answers = 0;
    for (const int32_t button : {HUD::kBtnFalse, HUD::kBtnTrue}) {
        Service<PopupPresenter>().show(
            {.kind = PopupRequest::Kind::Question, .title = "Leave?", .onYes = [&] { ++answers; }});
        HUD* const hud = Service<host::Scenes>().FindComponent<HUD>();
        ASSERT_TRUE(hud);
        EXPECT_EQ(hud->Type(), HUD::HUDType::kTrueFalse);
        hud->OnAlertButtonDidClickEvent(*hud, button);
        app.AdvanceFrame();
    }
    EXPECT_EQ(answers, 1);
}

TEST_F(Game, QuestionOfDestroyedScreenDoesNothing) {
    struct Asker : host::Component {};
    int answers = 0;
    for (const bool isGone : {false, true}) {
        auto& asker = host::CreateNode("asker").Add<Asker>();
        ShowConfirmation(asker, "common/warning", "Leave?", [&] { ++answers; });
        if (isGone) asker.DestroyImmediate();
        HUD* const hud = Service<host::Scenes>().FindComponent<HUD>();
        ASSERT_TRUE(hud);
        hud->OnAlertButtonDidClickEvent(*hud, HUD::kBtnTrue);
        app.AdvanceFrame();
    }
    EXPECT_EQ(answers, 1);
}

}  // namespace
}  // namespace ruvo
