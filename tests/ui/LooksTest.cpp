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

TEST_F(TemplateLayouts, PartIsCentredWhileItsNeighbourIsHidden) {
    constexpr int horizontally = 0;
    constexpr int vertically = 1;
    struct Case {
        const char *templateName, *neighbour, *part, *container;
        int axis;
    };
    for (const auto& [templateName, neighbour, part, container, axis] : {
             Case{"Prefab/HUD/HatchBoostHUD", "Bg/Buttons/Gems/Icon", "Bg/Buttons/Gems/txtCost",
                  "Bg/Buttons/Gems/BtnGem", horizontally},
             Case{"Prefab/HUD/BattleSettingHUD", "bg/BtnExit", "bg/BtnBack", "bg", horizontally},
             Case{"Prefab/Cell/MailGridViewItem", "Content/TxtExpire", "Content/RewardClaimAnim",
                  "Content", vertically},
             Case{"Pieces/skill", "Special/Power", "Special/Targets", "Special", vertically},
         }) {
        host::Node& root = Show(templateName);
        const auto getDistanceFromCenter = [&] {
            return std::abs(GetCenter(root, part)[axis] - GetCenter(root, container)[axis]);
        };
        root.Find(neighbour)->SetActive(false);
        EXPECT_LE(getDistanceFromCenter(), 4) << templateName;

        root.Find(neighbour)->SetActive(true);
        EXPECT_GT(getDistanceFromCenter(), 8)
            << templateName << ": the part must make room for its neighbour again";
    }
}

TEST_F(TemplateLayouts, PopupIsSmallerWithoutItsOptionalPart) {
    struct Case {
        const char *templateName, *optionalPart, *lastPart;
    };
    for (const auto& [templateName, optionalPart, lastPart] : {
             Case{"Prefab/HUD/AllianceCommonHUD", "Bg/Content/Image", "Bg/Buttons"},
             Case{"Prefab/HUD/AllianceManageHUD", "Bg/Buttons/BtnPass",
                  "Bg/Buttons/BtnCustomExile"},
         }) {
        host::Node& root = Show(templateName);
        const auto getCard = [&] { return ScreenBounds(*root.Find("Bg")); };
        const auto getBottomMargin = [&] {
            return ScreenBounds(*root.Find(lastPart)).min.y - getCard().min.y;
        };
        root.Find(optionalPart)->SetActive(true);
        const float initialHeight = getCard().Height();
        const float initialMargin = getBottomMargin();

        root.Find(optionalPart)->SetActive(false);

        constexpr float minPartHeight = 80;
        EXPECT_LT(getCard().Height(), initialHeight - minPartHeight) << templateName;
        EXPECT_NEAR(getBottomMargin(), initialMargin, 1) << templateName;
    }
}

TEST_F(TemplateLayouts, CommonTextsFitWithoutOverlap) {
    struct Case {
        const char *templateName, *path, *content, *neighbour;
    };
    for (const auto& [templateName, path, content, neighbour] : {
             Case{"Pieces/dayGift", "txtCount", "x300", "txtGot"},
             Case{"Prefab/Cell/SpRankRewardGridItem", "Bg/UIText/txtRank", " 11-100",
                  "Bg/btnClaim"},
             Case{"Pieces/attributeGrid", "Attributes/LP/BgR/txtValue", "10/10",
                  "Attributes/LP/BgL/Icon"},
             Case{"Prefab/HUD/RuvoSelectHUD", "Bg/Content/BtnSort/Text", "Attack",
                  "Bg/Content/BtnSort/Image"},
         }) {
        const host::Node& root = Show(templateName);
        auto& text = *root.Find(path)->Get<host::Text>();
        text.SetText(content);
        EXPECT_LE(text.PreferredWidth(), text.GetRectTransform().Width()) << templateName;

        constexpr float minGap = 3;
        const Rect glyphBounds = ScreenBounds(text.GetRectTransform(), GlyphBounds(text));
        EXPECT_FALSE(Overlaps({glyphBounds.min - minGap, glyphBounds.max + minGap},
                              ScreenBounds(*root.Find(neighbour))))
            << templateName;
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
                    bar.min.x + progress * bar.Width(), 2)
            << "at a progress of " << progress;
    }
}

TEST_F(TemplateLayouts, ReenabledButtonIsOpaqueWhenPressed) {
    const host::Node& node = Show("Pieces/button");
    auto& button = *node.Get<UIButton>();
    const auto finishAnimation = [&] { app.RunFor(0.3); };
    button.SetInteractable(false);
    finishAnimation();
    button.SetInteractable(true);

    host::Finger finger;
    finger.Press(host::Finger::GetCenter(node));
    finishAnimation();
    EXPECT_EQ(EffectiveAlpha(node), 1);

    finger.Release();
    finishAnimation();
    EXPECT_EQ(EffectiveAlpha(node), 1);
}

}  // namespace
}  // namespace ruvo
