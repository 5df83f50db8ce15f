#include "app/GameStartUILayer.h"
#include "tests/screens/Seen.h"
#include "tests/ui/Game.h"
#include "ui/screens/UIButton.h"

namespace ruvo {
namespace {

/// Checks that templates still look right after code has hidden, changed or filled their parts.
struct TemplateLayouts : GameWithData {
    host::Node& Show(std::string_view path) { return host::CreateFromTemplate(path, &canvas); }
    static Vector2 Middle(const host::Node& top, std::string_view path) {
        return ScreenBounds(*top.Find(path)).Center();
    }
};

TEST_F(TemplateLayouts, RemainingPartsAreCentred) {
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
        // It moves back once the other part is visible again.
        top.Find(one.hidden)->SetActive(true);
        EXPECT_GT(std::abs(Middle(top, one.left)[one.axis] - Middle(top, one.ground)[one.axis]), 8)
            << one.shown;
        top.SetActive(false);
    }
}

TEST_F(TemplateLayouts, PopupHeightFollowsItsContents) {
    for (const auto& [shown, part, last] :
         {std::tuple("Prefab/HUD/AllianceCommonHUD", "Bg/Content/Image", "Bg/Buttons"),
          std::tuple("Prefab/HUD/AllianceManageHUD", "Bg/Buttons/BtnPass",
                     "Bg/Buttons/BtnCustomExile")}) {
        host::Node& top = Show(shown);
        const auto card = [&] { return ScreenBounds(*top.Find("Bg")); };
        const auto foot = [&] { return ScreenBounds(*top.Find(last)).min.y - card().min.y; };
        top.Find(part)->SetActive(true);
        const float before = card().Height(), room = foot();
        top.Find(part)->SetActive(false);
        EXPECT_LT(card().Height(), before - 80) << shown;
        EXPECT_NEAR(foot(), room, 1) << shown;
        top.SetActive(false);
    }
}

TEST_F(TemplateLayouts, CommonTextsFitWithoutOverlap) {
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
        const Rect letters = ScreenBounds(text.GetRectTransform(), GlyphBounds(text));
        EXPECT_FALSE(
            Overlaps({letters.min - gap, letters.max + gap}, ScreenBounds(*top.Find(one.beside))))
            << one.shown;
    }
}

TEST_F(TemplateLayouts, SparksFollowTheProgressBar) {
    const host::Node& title = Show("UILayer/GameStartUILayer");
    auto& layer = *title.Get<GameStartUILayer>();
    layer.ActiveDownloadBar(true);
    for (const float share : {0.2f, 0.9f}) {
        layer.SetDownloadBarValue(share);
        const Rect bar = ScreenBounds(*title.Find("LoadingBar/Bar/Mask"));
        EXPECT_NEAR(Middle(title, "LoadingBar/ParticleGroup/Sparks").x,
                    bar.min.x + share * bar.Width(), 2);
    }
}

TEST_F(TemplateLayouts, ReenabledButtonIsOpaqueWhenPressed) {
    const host::Node& node = Show("Pieces/button");
    auto& button = *node.Get<UIButton>();
    button.SetInteractable(false);
    app.RunFor(1);
    button.SetInteractable(true);
    host::Finger finger;
    finger.Press(host::Finger::GetCenter(node));
    app.RunFor(0.2);
    EXPECT_EQ(EffectiveAlpha(node), 1);
    finger.Release();
    app.RunFor(1);
    EXPECT_EQ(EffectiveAlpha(node), 1);
}

}  // namespace
}  // namespace ruvo
