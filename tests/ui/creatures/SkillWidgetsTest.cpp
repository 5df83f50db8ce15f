#include <gmock/gmock.h>

#include "alliance/model/AllianceManager.h"
#include "creatures/GameCharacterSkillCell.h"
#include "creatures/SkillDetailHUD.h"
#include "definitions/Icons.h"
#include "definitions/rows/Skills.h"
#include "tests/screens/Seen.h"
#include "tests/ui/Game.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct SkillWidgets : GameWithData {
    static const RuvoSkillData* FindSkill(int32_t id) {
        return Service<StaticDataContainer>().SkillData().Find(id);
    }
    static std::vector<std::string> GetVisibleIcons(const host::Node& parent) {
        std::vector<std::string> names;
        for (const auto* image : parent.GetAllInChildren<host::Image>()) {
            if (image->GetNode().IsActive()) names.push_back(image->GetSprite()->Name());
        }
        return names;
    }

    static constexpr int32_t unknownSkill = 7000;
};

TEST_F(SkillWidgets, EverySkillHasAnIcon) {
    for (const RuvoSkillData& skill : Service<StaticDataContainer>().SkillData()) {
        if (skill.id > 0) EXPECT_TRUE(Def::GetSkillIcon(&skill)) << "for skill " << skill.id;
    }
}

/// A fixture with a list that initially has two cells.
struct SkillLists : SkillWidgets {
    void Show(const std::vector<int32_t>& skills) {
        node.Get<GameCharacterSkillContent>()->UpdateView(skills);
    }
    std::vector<std::string> GetSkillIcons() const {
        std::vector<std::string> icons;
        for (const auto* cell : node.GetAllInChildren<GameCharacterSkillCell>()) {
            if (!cell->GetNode().IsActive()) continue;
            icons.push_back(
                cell->GetNode().Find("SkillType")->Get<host::Image>()->GetSprite()->Name());
        }
        return icons;
    }

    host::Node& node = Load(R"({
        "height": 500, "GameCharacterSkillContent": {},
        "/a": { "is": "skill" }, "/b": { "is": "skill" }
    })");
};

TEST_F(SkillLists, AreSortedById) {
    Show({12, 3, 33, 7});
    EXPECT_THAT(GetSkillIcons(),
                ElementsAre("skicon_3_0", "skicon_7_0", "skicon_12_0", "skicon_33_0"));
}

TEST_F(SkillLists, ReuseTheirCells) {
    Show({3, 7, 12, 33});
    Show({3});
    EXPECT_THAT(GetSkillIcons(), ElementsAre("skicon_3_0"));
    Show({3, 7});
    EXPECT_THAT(GetSkillIcons(), ElementsAre("skicon_3_0", "skicon_7_0"));
    EXPECT_EQ(node.ChildCount(), 4);
}

TEST_F(SkillLists, ShowPlaceholderForUnknownSkill) {
    const Log::Capture log;
    Show({3, unknownSkill});
    EXPECT_THAT(GetSkillIcons(), ElementsAre("skicon_3_0", "skicon_unknow"));
}

struct SkillCells : SkillWidgets {
    /// Returns which details of the skill have a visible text or image.
    std::vector<std::string> GetVisibleDetails() const {
        std::vector<std::string> details;
        for (const char* const detail : {"Name", "SkillNature", "Command", "Special"}) {
            const bool isVisible = std::ranges::any_of(
                node.Find(detail)->GetAllInChildren<host::Graphic>(), &host::Graphic::IsRunning);
            if (isVisible) details.emplace_back(detail);
        }
        return details;
    }

    static constexpr int32_t fireSkill = 1, woodSkill = 3;
    host::Node& node = host::CreateFromTemplate("Prefab/Cell/SkillCell", &canvas);
    GameCharacterSkillCell& cell = *node.Get<GameCharacterSkillCell>();
    const host::Node& command = *node.Find("Command");
    const host::Node& natureBadges = *node.Find("SkillNature");
};

TEST_F(SkillCells, ShowTheSkillsCommand) {
    constexpr auto woodOrb = "Element_Wood", fireOrb = "Element_Fire", attackOrb = "Element_ad";
    cell.SetData(FindSkill(woodSkill));
    EXPECT_THAT(GetVisibleIcons(command), ElementsAre(woodOrb, attackOrb, attackOrb));
    cell.SetData(FindSkill(fireSkill));
    EXPECT_THAT(GetVisibleIcons(command), ElementsAre(fireOrb, attackOrb));
}

TEST_F(SkillCells, KeepNatureBadgesForReuse) {
    cell.SetData(FindSkill(woodSkill));
    cell.SetData(FindSkill(fireSkill));
    cell.SetData(FindSkill(woodSkill));
    ASSERT_EQ(natureBadges.ChildCount(), 2);
    EXPECT_TRUE(natureBadges.Child(0).IsActive()) << "the wood badge must be visible";
    EXPECT_FALSE(natureBadges.Child(1).IsActive()) << "the fire badge must be hidden";
}

TEST_F(SkillCells, ShowNoDetailsWithoutSkill) {
    cell.SetData(FindSkill(woodSkill));
    EXPECT_THAT(GetVisibleDetails(), ElementsAre("Name", "SkillNature", "Command", "Special"));
    cell.SetData(nullptr);
    EXPECT_THAT(GetVisibleDetails(), IsEmpty());
}

TEST_F(SkillWidgets, IconsShowTargetAndDamageType) {
    constexpr auto single = "UI_Info_Icon_SAtk", team = "UI_Info_Icon_GAtk",
                   attack = "UI_Info_Icon_AD", magic = "UI_Info_Icon_AP";
    const struct {
        const char* description;
        int32_t skill;
        std::vector<std::string> icons;
    } cases[] = {
        {"attacks a rival", 1, {single, attack}},
        {"attacks all rivals with magic", 2, {team, magic}},
        {"attacks a rival, ignoring defence", 3, {single, attack}},
        {"deals damage that depends neither on attack nor on magic", 11, {single}},
        {"protects its team", 17, {team}},
        {"changes orbs", 25, {}},
    };
    const auto& signs = *host::CreateFromTemplate("Pieces/skillSigns", &canvas).Get<SkillSigns>();
    for (const auto& [description, skill, icons] : cases) {
        signs.SetData(FindSkill(skill));
        EXPECT_EQ(GetVisibleIcons(signs.GetNode()), icons) << "for a skill that " << description;
    }
}

/// A fixture with a narrow cell whose text is too long.
struct LongSkillTexts : SkillWidgets {
    LongSkillTexts() {
        constexpr int32_t skillWithLongText = 22;
        cell.SetData(FindSkill(skillWithLongText));
    }
    host::Node& node = Load(R"({ "is": "skill", "width": 120 })");
    GameCharacterSkillCell& cell = *node.Get<GameCharacterSkillCell>();
    const host::Node& staticText = *node.Find("Name");
    const host::RectTransform& ticker = *host::RectTransform::Of(node.Find("MoveLoop"));
    const host::RectTransform& movingText = *host::RectTransform::Of(node.Find("MoveLoop/0"));
};

TEST_F(LongSkillTexts, MoveOnlyInNarrowCells) {
    EXPECT_TRUE(ticker.GetNode().IsActive());
    EXPECT_FALSE(staticText.IsActive());

    constexpr Vector2 wideCell{400, 118};
    cell.rectTransform().SetSize(wideCell);
    app.AdvanceFrame();
    EXPECT_FALSE(ticker.GetNode().IsActive());
    EXPECT_TRUE(staticText.IsActive());
}

TEST_F(LongSkillTexts, MoveToTheLeft) {
    app.AdvanceFrame();
    const float initialX = movingText.AnchoredPosition().x;
    app.RunFor(0.5);
    constexpr float minDistance = 20;
    EXPECT_LT(movingText.AnchoredPosition().x, initialX - minDistance);
}

TEST_F(LongSkillTexts, AreCentredVertically) {
    app.AdvanceFrame();
    EXPECT_EQ(movingText.Height(), ticker.Height());
    EXPECT_NEAR(movingText.LocalToScreen(movingText.GetRect().Center()).y, ticker.LocalToScreen().y,
                1);
}

/// A fixture with a cell whose size tests can change.
struct SkillTexts : SkillWidgets {
    /// Returns the texts of all skills that don't fit in a cell of this size.
    std::vector<std::string> FindLongTexts(Vector2 cellSize) const {
        cell.rectTransform().SetSize(cellSize);
        std::vector<std::string> texts;
        for (const RuvoSkillData& skill : Service<StaticDataContainer>().SkillData()) {
            if (skill.id == 0) continue;
            cell.SetData(&skill);
            // Cells replace long texts with moving ones.
            if (!cell.GetNode().Find("Name")->IsActive()) texts.push_back(skill.GetSkillLang());
        }
        return texts;
    }

    GameCharacterSkillCell& cell = *Load(R"({ "is": "skill" })").Get<GameCharacterSkillCell>();
};

TEST_F(SkillTexts, FitInAllLanguages) {
    constexpr Vector2 wideCell{262, 118}, highCell{220, 150}, tinyCell{50, 50};
    EXPECT_THAT(FindLongTexts(tinyCell), Not(IsEmpty())) << "the search must find long texts";
    for (const auto language : LanguageMgr::GetAllLanguages()) {
        SCOPED_TRACE(LanguageMgr::getSuffixByLang(language));
        Service<LanguageMgr>().setLanguage(language);
        EXPECT_THAT(FindLongTexts(wideCell), IsEmpty());
        EXPECT_THAT(FindLongTexts(highCell), IsEmpty());
    }
}

/// A fixture for the bubble that explains a skill.
struct SkillBubble : SkillWidgets {
    using enum SkillDetailHUD::SkillDetailType;

    /// Opens a bubble that points at the given position on the screen. Its content is a text, or
    /// the type and ID of a skill.
    template <class... Content>
    void Open(Vector2 position, const Content&... content) {
        if (hud) hud->Dismiss();
        hud = Def::PushSkillDetailHud(nullptr, Vector3(position, 0), content...);
        ASSERT_TRUE(hud);
    }
    const host::Node& GetBubble() const { return *hud->GetNode().Find("Bg/Image"); }
    std::string GetText() const { return GetBubble().Find("Disc")->Get<UIText>()->GetText(); }
    void FinishAnimation() { app.RunFor(0.3); }
    void JoinAllianceWithSkill(int32_t skill, int32_t exp) {
        const auto info = std::make_shared<AllianceInfo>();
        info->skills.Add(skill, {skill, exp});
        auto& alliance = SignIn().Alliance();
        alliance.SetSelfAllianceRole(AllianceRole::kAMember);
        alliance.SetAlliance(info);
    }

    static constexpr float minMargin = 5;
    SkillDetailHUD* hud = nullptr;
};

TEST_F(SkillBubble, StaysBetweenSidesOfScreen) {
    constexpr float screenWidth = 704;
    Open({10, 600}, "Hello");
    FinishAnimation();
    EXPECT_NEAR(ScreenBounds(GetBubble()).min.x, minMargin, 0.01);

    Open({screenWidth - 10, 600}, "Hello");
    FinishAnimation();
    EXPECT_NEAR(ScreenBounds(GetBubble()).max.x, screenWidth - minMargin, 0.01);
}

TEST_F(SkillBubble, KeepsItsIconsAboveBottomOfScreen) {
    Open({screenCenter.x, 10}, RuvoSkill, 1);
    FinishAnimation();
    EXPECT_NEAR(ScreenBounds(*GetBubble().Find("Signs")).min.y, minMargin, 0.01);
}

TEST_F(SkillBubble, AppearsBelowItsSkill) {
    constexpr Vector2 skillPosition{screenCenter.x, 600}, offset{-11, -47};
    Open(skillPosition, "Hello");
    host::ExpectNear(host::RectTransform::Of(&GetBubble())->LocalToScreen(),
                     skillPosition + offset);
}

TEST_F(SkillBubble, ClosesWhenPlayerTapsBesideIt) {
    Open(screenCenter, "Hello");
    const auto& popups = HUDController::Instance();
    EXPECT_EQ(popups.findHUD<SkillDetailHUD>(), hud);
    constexpr Vector2 besideBubble{20, 20};
    host::Finger().Tap(besideBubble);
    EXPECT_EQ(popups.findHUD<SkillDetailHUD>(), nullptr);
}

TEST_F(SkillBubble, ExplainsCreatureSkill) {
    constexpr int32_t skill = 1;
    Open(screenCenter, RuvoSkill, skill);
    EXPECT_EQ(GetText(), FindSkill(skill)->GetSkillLang());
}

TEST_F(SkillBubble, ShowsQuestionMarkForUnknownSkill) {
    const Log::Capture log;
    Open(screenCenter, RuvoSkill, unknownSkill);
    EXPECT_EQ(GetText(), "?");
}

TEST_F(SkillBubble, ShowsAllianceSkillBonusToMembers) {
    auto& alliance = SignIn().Alliance();
    alliance.SetSelfAllianceRole(AllianceRole::kAInReivew);
    Open(screenCenter, AllianceSkill, 1);
    EXPECT_EQ(GetText(), "More experience on adventures");

    alliance.SetSelfAllianceRole(AllianceRole::kAMember);
    Open(screenCenter, AllianceSkill, 1);
    EXPECT_EQ(GetText(), "More experience on adventures 0%");
}

TEST_F(SkillBubble, AllianceSkillBonusGrowsWithExperience) {
    constexpr int32_t skill = 1, expFor15Percent = 8400;
    JoinAllianceWithSkill(skill, 0);
    Open(screenCenter, AllianceSkill, skill);
    EXPECT_EQ(GetText(), "More experience on adventures 0%");

    JoinAllianceWithSkill(skill, expFor15Percent);
    Open(screenCenter, AllianceSkill, skill);
    EXPECT_EQ(GetText(), "More experience on adventures 15%");
}

}  // namespace
}  // namespace ruvo
