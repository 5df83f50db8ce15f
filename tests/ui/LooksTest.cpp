#include "tests/screens/Seen.h"
#include "tests/ui/Game.h"

namespace ruvo {
namespace {

/// What the code hides, writes or fills in otherwise than usual leaves a template in order.
struct Looks : GameWithData {
    host::Node& Show(std::string_view path) { return host::CreateFromTemplate(path, &canvas); }
    static Vector2 Middle(const host::Node& top, std::string_view path) {
        return OnScreen(*top.Find(path)).Center();
    }
};

TEST_F(Looks, WhatIsLeftStandsInTheMiddle) {
    struct Case {
        const char *shown, *hidden, *left, *ground;
        int axis;
    };
    for (const Case& one : {
             Case{"Prefab/HUD/HatchBoostHUD", "Bg/Buttons/Gems/Icon", "Bg/Buttons/Gems/txtCost",
                  "Bg/Buttons/Gems/BtnGem", 0},
             Case{"Prefab/HUD/BattleSettingHUD", "bg/BtnExit", "bg/BtnBack", "bg", 0},
             Case{"Prefab/Cell/MailGridViewItem", "Content/TxtExpire", "Content/RewardClaimAnim",
                  "Content", 1},
             Case{"Pieces/skill", "Special/Power", "Special/Targets", "Special", 1},
         }) {
        host::Node& top = Show(one.shown);
        top.Find(one.hidden)->SetActive(false);
        EXPECT_NEAR(Middle(top, one.left)[one.axis], Middle(top, one.ground)[one.axis], 4)
            << one.shown;
        // And makes room again.
        top.Find(one.hidden)->SetActive(true);
        EXPECT_GT(std::abs(Middle(top, one.left)[one.axis] - Middle(top, one.ground)[one.axis]), 8)
            << one.shown;
        top.SetActive(false);
    }
}

TEST_F(Looks, APopupIsAsHighAsItsParts) {
    for (const auto& [shown, part, last] :
         {std::tuple("Prefab/HUD/AllianceCommonHUD", "Bg/Content/Image", "Bg/Buttons"),
          std::tuple("Prefab/HUD/AllianceManageHUD", "Bg/Buttons/BtnPass",
                     "Bg/Buttons/BtnCustomExile")}) {
        host::Node& top = Show(shown);
        const auto card = [&] { return OnScreen(*top.Find("Bg")); };
        const auto foot = [&] { return OnScreen(*top.Find(last)).min.y - card().min.y; };
        top.Find(part)->SetActive(true);
        const float before = card().Height(), room = foot();
        top.Find(part)->SetActive(false);
        EXPECT_LT(card().Height(), before - 80) << shown;
        EXPECT_NEAR(foot(), room, 1) << shown;
        top.SetActive(false);
    }
}

}  // namespace
}  // namespace ruvo
