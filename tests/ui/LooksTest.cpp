#include "app/GameStartUILayer.h"
#include "tests/screens/Seen.h"
#include "tests/ui/Game.h"
#include "ui/screens/UIButton.h"

namespace ruvo {
namespace {

/// Checks that templates still look right after code has hidden, changed or filled their parts.
struct TemplateLayouts : GameWithData {
    enum Axis { Horizontal, Vertical };

    host::Node& Show(std::string_view path) { return host::CreateFromTemplate(path, &canvas); }
    static Vector2 GetCenter(const host::Node& root, std::string_view path) {
        return ScreenBounds(*root.Find(path)).Center();
    }
    /// Returns the distance between the centres of two parts along an axis.
    static float GetDistance(const host::Node& root, std::string_view part, std::string_view other,
                             Axis axis) {
        return std::abs(GetCenter(root, part)[axis] - GetCenter(root, other)[axis]);
    }
    static float GetHeight(const host::Node& node) { return ScreenBounds(node).Height(); }
    /// Returns whether a part is less than three units away from a label's text.
    static bool IsCloseToText(const host::Node& part, const host::Text& label) {
        constexpr float minGap = 3;
        const Rect glyphs = ScreenBounds(label.GetRectTransform(), GlyphBounds(label));
        return Overlaps({glyphs.min - minGap, glyphs.max + minGap}, ScreenBounds(part));
    }
    /// Returns the distance between the lower edges of a popup and one of its parts.
    static float GetBottomMargin(const host::Node& root, std::string_view path) {
        return ScreenBounds(*root.Find(path)).min.y - ScreenBounds(*root.Find("Bg")).min.y;
    }
};

TEST_F(TemplateLayouts, PartIsCentredOnlyWhileItsNeighbourIsHidden) {
    const struct {
        const char *templateName, *container, *part, *neighbour;
        Axis axis;
    } cases[] = {
        {.templateName = "Prefab/HUD/HatchBoostHUD",
         .container = "Bg/Buttons/Gems/BtnGem",
         .part = "Bg/Buttons/Gems/txtCost",
         .neighbour = "Bg/Buttons/Gems/Icon",
         .axis = Horizontal},
        {.templateName = "Prefab/HUD/BattleSettingHUD",
         .container = "bg",
         .part = "bg/BtnBack",
         .neighbour = "bg/BtnExit",
         .axis = Horizontal},
        {.templateName = "Prefab/Cell/MailGridViewItem",
         .container = "Content",
         .part = "Content/RewardClaimAnim",
         .neighbour = "Content/TxtExpire",
         .axis = Vertical},
        {.templateName = "Pieces/skill",
         .container = "Special",
         .part = "Special/Targets",
         .neighbour = "Special/Power",
         .axis = Vertical},
    };
    for (const auto& [templateName, container, part, neighbour, axis] : cases) {
        SCOPED_TRACE(templateName);
        const host::Node& root = Show(templateName);
        root.Find(neighbour)->SetActive(false);
        EXPECT_LT(GetDistance(root, part, container, axis), 4)
            << "the part must be centred while it is alone";
        root.Find(neighbour)->SetActive(true);
        EXPECT_GT(GetDistance(root, part, container, axis), 8)
            << "the part must make room for its neighbour";
    }
}

constexpr struct {
    const char *templateName, *optionalPart, *lastPart;
} popupsWithOptionalPart[] = {
    {"Prefab/HUD/AllianceCommonHUD", "Bg/Content/Image", "Bg/Buttons"},
    {"Prefab/HUD/AllianceManageHUD", "Bg/Buttons/BtnPass", "Bg/Buttons/BtnCustomExile"},
};

TEST_F(TemplateLayouts, PopupIsSmallerWithoutItsOptionalPart) {
    for (const auto& [templateName, optionalPart, lastPart] : popupsWithOptionalPart) {
        const host::Node& root = Show(templateName);
        const host::Node& popup = *root.Find("Bg");
        host::Node& part = *root.Find(optionalPart);
        part.SetActive(true);
        const float partHeight = GetHeight(part), fullHeight = GetHeight(popup);
        part.SetActive(false);
        EXPECT_LE(GetHeight(popup), fullHeight - partHeight) << "in " << templateName;
    }
}

TEST_F(TemplateLayouts, PopupKeepsItsBottomMarginWithoutItsOptionalPart) {
    for (const auto& [templateName, optionalPart, lastPart] : popupsWithOptionalPart) {
        const host::Node& root = Show(templateName);
        root.Find(optionalPart)->SetActive(true);
        const float margin = GetBottomMargin(root, lastPart);
        root.Find(optionalPart)->SetActive(false);
        EXPECT_NEAR(GetBottomMargin(root, lastPart), margin, 1) << "in " << templateName;
    }
}

TEST_F(TemplateLayouts, TypicalTextsFitBesideTheirNeighbours) {
    const struct {
        const char *templateName, *label, *text, *neighbour;
    } cases[] = {
        {.templateName = "Pieces/dayGift",
         .label = "txtCount",
         .text = "x300",
         .neighbour = "txtGot"},
        {.templateName = "Prefab/Cell/SpRankRewardGridItem",
         .label = "Bg/UIText/txtRank",
         .text = " 11-100",
         .neighbour = "Bg/btnClaim"},
        {.templateName = "Pieces/attributeGrid",
         .label = "Attributes/LP/BgR/txtValue",
         .text = "10/10",
         .neighbour = "Attributes/LP/BgL/Icon"},
        {.templateName = "Prefab/HUD/RuvoSelectHUD",
         .label = "Bg/Content/BtnSort/Text",
         .text = "Attack",
         .neighbour = "Bg/Content/BtnSort/Image"},
    };
    for (const auto& [templateName, labelPath, text, neighbour] : cases) {
        SCOPED_TRACE(templateName);
        const host::Node& root = Show(templateName);
        auto& label = *root.Find(labelPath)->Get<host::Text>();
        label.SetText(text);
        EXPECT_LE(label.PreferredWidth(), label.GetRectTransform().Width());
        EXPECT_FALSE(IsCloseToText(*root.Find(neighbour), label));
    }
}

/// A fixture with the title screen's progress bar.
struct DownloadBar : TemplateLayouts {
    DownloadBar() { layer.ActiveDownloadBar(true); }
    float GetSparksX() const { return GetCenter(title, "LoadingBar/ParticleGroup/Sparks").x; }
    Rect GetBar() const { return ScreenBounds(*title.Find("LoadingBar/Bar/Mask")); }

    const host::Node& title = Show("UILayer/GameStartUILayer");
    GameStartUILayer& layer = *title.Get<GameStartUILayer>();
};

TEST_F(DownloadBar, SparksFollowProgress) {
    constexpr float tolerance = 2;
    layer.SetDownloadBarValue(0.5f);
    EXPECT_NEAR(GetSparksX(), GetBar().Center().x, tolerance);
    layer.SetDownloadBarValue(1);
    EXPECT_NEAR(GetSparksX(), GetBar().max.x, tolerance);
}

/// A fixture with a button that has just been enabled again, and is still translucent.
struct ReenabledButton : TemplateLayouts {
    ReenabledButton() {
        auto& button = *node.Get<UIButton>();
        button.SetInteractable(false);
        FinishAnimation();
        button.SetInteractable(true);
    }
    void FinishAnimation() { app.RunFor(0.3); }

    const host::Node& node = Show("Pieces/button");
    host::Finger finger;
};

TEST_F(ReenabledButton, BecomesOpaqueEvenIfPressedWhileFadingIn) {
    EXPECT_LT(EffectiveAlpha(node), 1);
    finger.Press(host::Finger::GetCenter(node));
    FinishAnimation();
    EXPECT_EQ(EffectiveAlpha(node), 1);
}

TEST_F(ReenabledButton, BecomesOpaqueEvenIfTappedWhileFadingIn) {
    EXPECT_LT(EffectiveAlpha(node), 1);
    finger.TapImmediately(host::Finger::GetCenter(node));
    FinishAnimation();
    EXPECT_EQ(EffectiveAlpha(node), 1);
}

}  // namespace
}  // namespace ruvo
