#include "app/GameStartUILayer.h"
#include "tests/screens/Seen.h"
#include "tests/ui/Game.h"
#include "ui/screens/UIButton.h"

namespace ruvo {
namespace {

/// Checks that templates still look right after code has hidden, changed or filled their parts.
struct TemplateLayouts : GameWithData {
    host::Node& Show(std::string_view path) { return host::CreateFromTemplate(path, &canvas); }
    static Vector2 GetCenter(const host::Node& root, std::string_view path) {
        return ScreenBounds(*root.Find(path)).Center();
    }
};

TEST_F(TemplateLayouts, RemainingPartsAreCentred) {
    struct Case {
        const char *templateName, *hidden, *left, *container;
        int axis;
    };
    for (const Case& testCase : {
             Case{"Prefab/HUD/HatchBoostHUD", "Bg/Buttons/Gems/Icon", "Bg/Buttons/Gems/txtCost",
                  "Bg/Buttons/Gems/BtnGem", 0},
             Case{"Prefab/HUD/BattleSettingHUD", "bg/BtnExit", "bg/BtnBack", "bg", 0},
             Case{"Prefab/Cell/MailGridViewItem", "Content/TxtExpire", "Content/RewardClaimAnim",
                  "Content", 1},
             Case{"Pieces/skill", "Special/Power", "Special/Targets", "Special", 1},
         }) {
        host::Node& root = Show(testCase.templateName);
        root.Find(testCase.hidden)->SetActive(false);
        EXPECT_NEAR(GetCenter(root, testCase.left)[testCase.axis],
                    GetCenter(root, testCase.container)[testCase.axis], 4)
            << testCase.templateName;
        // It moves back once the other part is visible again.
        root.Find(testCase.hidden)->SetActive(true);
        EXPECT_GT(std::abs(GetCenter(root, testCase.left)[testCase.axis] -
                           GetCenter(root, testCase.container)[testCase.axis]),
                  8)
            << testCase.templateName;
        root.SetActive(false);
    }
}

TEST_F(TemplateLayouts, PopupHeightFollowsItsContents) {
    for (const auto& [templateName, part, last] :
         {std::tuple("Prefab/HUD/AllianceCommonHUD", "Bg/Content/Image", "Bg/Buttons"),
          std::tuple("Prefab/HUD/AllianceManageHUD", "Bg/Buttons/BtnPass",
                     "Bg/Buttons/BtnCustomExile")}) {
        host::Node& root = Show(templateName);
        const auto card = [&] { return ScreenBounds(*root.Find("Bg")); };
        const auto getBottomMargin = [&] {
            return ScreenBounds(*root.Find(last)).min.y - card().min.y;
        };
        root.Find(part)->SetActive(true);
        const float initialHeight = card().Height(), initialMargin = getBottomMargin();
        root.Find(part)->SetActive(false);
        EXPECT_LT(card().Height(), initialHeight - 80) << templateName;
        EXPECT_NEAR(getBottomMargin(), initialMargin, 1) << templateName;
        root.SetActive(false);
    }
}

TEST_F(TemplateLayouts, CommonTextsFitWithoutOverlap) {
    struct Case {
        const char *templateName, *path, *text, *neighbour;
    };
    for (const Case& testCase : {
             Case{"Pieces/dayGift", "txtCount", "x300", "txtGot"},
             Case{"Prefab/Cell/SpRankRewardGridItem", "Bg/UIText/txtRank", " 11-100",
                  "Bg/btnClaim"},
             Case{"Pieces/attributeGrid", "Attributes/LP/BgR/txtValue", "10/10",
                  "Attributes/LP/BgL/Icon"},
             Case{"Prefab/HUD/RuvoSelectHUD", "Bg/Content/BtnSort/Text", "Attack",
                  "Bg/Content/BtnSort/Image"},
         }) {
        const host::Node& root = Show(testCase.templateName);
        auto& text = *root.Find(testCase.path)->Get<host::Text>();
        text.SetText(testCase.text);
        EXPECT_LE(text.PreferredWidth(), text.GetRectTransform().Width()) << testCase.templateName;
        constexpr float minGap = 3;
        const Rect glyphBounds = ScreenBounds(text.GetRectTransform(), GlyphBounds(text));
        EXPECT_FALSE(Overlaps({glyphBounds.min - minGap, glyphBounds.max + minGap},
                              ScreenBounds(*root.Find(testCase.neighbour))))
            << testCase.templateName;
    }
}

TEST_F(TemplateLayouts, SparksFollowTheProgressBar) {
    const host::Node& title = Show("UILayer/GameStartUILayer");
    auto& layer = *title.Get<GameStartUILayer>();
    layer.ActiveDownloadBar(true);
    for (const float progress : {0.2f, 0.9f}) {
        layer.SetDownloadBarValue(progress);
        const Rect bar = ScreenBounds(*title.Find("LoadingBar/Bar/Mask"));
        EXPECT_NEAR(GetCenter(title, "LoadingBar/ParticleGroup/Sparks").x,
                    bar.min.x + progress * bar.Width(), 2);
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
