#include "app/GameStartUILayer.h"
#include "tests/screens/Seen.h"
#include "tests/ui/Game.h"
#include "ui/screens/UIButton.h"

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

TEST_F(Looks, UsualTextsHaveRoomInFullSizeAndNothingLiesOnThem) {
    struct Case {
        const char *shown, *path, *text, *beside;
    };
    for (const Case& one : {
             Case{"Pieces/dayGift", "txtCount", "x300", "txtGot"},
             Case{"Prefab/Cell/SpRankRewardGridItem", "Bg/UIText/txtRank", " 11-100",
                  "Bg/btnClaim"},
             Case{"Pieces/attributeGrid", "Attributes/LP/BgR/txtValue", "10/10",
                  "Attributes/LP/BgL/Icon"},
             Case{"Prefab/HUD/RuvoSelectHUD", "Bg/Content/BtnSort/Text", "Attack",
                  "Bg/Content/BtnSort/Image"},
         }) {
        const host::Node& top = Show(one.shown);
        auto& text = *top.Find(one.path)->Get<host::Text>();
        text.SetText(one.text);
        EXPECT_LE(text.PreferredWidth(), text.GetRectTransform().Width()) << one.shown;
        constexpr float gap = 3;
        const Rect letters = OnScreen(text.GetRectTransform(), Letters(text));
        EXPECT_FALSE(Meets({letters.min - gap, letters.max + gap}, OnScreen(*top.Find(one.beside))))
            << one.shown;
    }
}

TEST_F(Looks, SparksFlyWhereTheDownloadHasCome) {
    const host::Node& title = Show("UILayer/GameStartUILayer");
    auto& layer = *title.Get<GameStartUILayer>();
    layer.ActiveDownloadBar(true);
    for (const float share : {0.2f, 0.9f}) {
        layer.SetDownloadBarValue(share);
        const Rect bar = OnScreen(*title.Find("LoadingBar/Bar/Mask"));
        EXPECT_NEAR(Middle(title, "LoadingBar/ParticleGroup/Sparks").x,
                    bar.min.x + share * bar.Width(), 2);
    }
}

TEST_F(Looks, AButtonThatIsTappedAsItBecomesUsableIsNotPale) {
    const host::Node& node = Show("Pieces/button");
    auto& button = *node.Get<UIButton>();
    button.SetInteractable(false);
    app.PlayFor(1);
    button.SetInteractable(true);
    host::Finger finger;
    finger.Press(host::Finger::MiddleOf(node));
    app.PlayFor(0.2);
    EXPECT_EQ(AlphaOf(node), 1);
    finger.Release();
    app.PlayFor(1);
    EXPECT_EQ(AlphaOf(node), 1);
}

}  // namespace
}  // namespace ruvo
