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
    const RuvoSkillData* Skill(int32_t id) {
        return Service<StaticDataContainer>().SkillData().Find(id);
    }
    static std::vector<std::string> GetVisibleSpriteNames(const host::Node& parent) {
        std::vector<std::string> names;
        for (const auto* image : parent.GetAllInChildren<host::Image>()) {
            if (image->GetNode().IsActive()) names.push_back(image->GetSprite()->Name());
        }
        return names;
    }
};

TEST_F(SkillWidgets, EverySkillHasAnIcon) {
    for (const RuvoSkillData& skill : Service<StaticDataContainer>().SkillData()) {
        if (skill.id > 0) EXPECT_TRUE(Def::GetSkillIcon(&skill)) << skill.id;
    }
    EXPECT_TRUE(Def::GetSkillIcon(nullptr));
}

/// A fixture with a list that initially has two cells.
struct SkillLists : SkillWidgets {
    /// Shows the given skills, and returns the icons of the visible cells.
    std::vector<std::string> Show(const std::vector<int32_t>& skills) {
        node.Get<GameCharacterSkillContent>()->UpdateView(skills);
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

TEST_F(SkillLists, AreSorted) {
    EXPECT_THAT(Show({12, 3, 33, 7}),
                ElementsAre("skicon_3_0", "skicon_7_0", "skicon_12_0", "skicon_33_0"));
}

TEST_F(SkillLists, ReuseTheirCells) {
    Show({3, 7, 12, 33});
    EXPECT_THAT(Show({3}), ElementsAre("skicon_3_0"));
    EXPECT_THAT(Show({3, 7}), ElementsAre("skicon_3_0", "skicon_7_0"));
    EXPECT_EQ(node.ChildCount(), 4);
}

TEST_F(SkillLists, ShowPlaceholderForUnknownSkill) {
    const Log::Capture log;
    constexpr int32_t unknownSkill = 7000;
    EXPECT_THAT(Show({3, unknownSkill}), ElementsAre("skicon_3_0", "skicon_unknow"));
}

struct SkillCells : SkillWidgets {
    static constexpr int32_t fireSkill = 1, woodSkill = 3;
    host::Node& node = host::CreateFromTemplate("Prefab/Cell/SkillCell", &canvas);
    GameCharacterSkillCell& cell = *node.Get<GameCharacterSkillCell>();
    const host::Node& command = *node.Find("Command");
    const host::Node& nature = *node.Find("SkillNature");
};

TEST_F(SkillCells, ShowTheSkillsCommand) {
    cell.SetData(Skill(woodSkill));
    EXPECT_THAT(GetVisibleSpriteNames(command),
                ElementsAre("Element_Wood", "Element_ad", "Element_ad"));
    cell.SetData(Skill(fireSkill));
    EXPECT_THAT(GetVisibleSpriteNames(command), ElementsAre("Element_Fire", "Element_ad"));
}

TEST_F(SkillCells, KeepNatureBadgesForReuse) {
    for (const int32_t skill : {woodSkill, fireSkill, woodSkill}) cell.SetData(Skill(skill));
    ASSERT_EQ(nature.ChildCount(), 2);
    EXPECT_TRUE(nature.Child(0).IsActive());
    EXPECT_FALSE(nature.Child(1).IsActive()) << "only the badge of the current skill is visible";
}

TEST_F(SkillCells, AreEmptyWithoutSkill) {
    cell.SetData(Skill(woodSkill));
    cell.SetData(nullptr);
    EXPECT_THAT(GetVisibleSpriteNames(command), IsEmpty());
    EXPECT_FALSE(nature.IsActive());
    EXPECT_FALSE(node.Find("Name")->IsActive());
}

TEST_F(SkillWidgets, IconsShowTargetAndDamageType) {
    const auto& signs = *host::CreateFromTemplate("Pieces/skillSigns", &canvas).Get<SkillSigns>();
    const auto getIcons = [&](const RuvoSkillData* skill) {
        signs.SetData(skill);
        return GetVisibleSpriteNames(signs.GetNode());
    };
    constexpr auto rival = "UI_Info_Icon_SAtk", team = "UI_Info_Icon_GAtk",
                   attack = "UI_Info_Icon_AD", magic = "UI_Info_Icon_AP";
    EXPECT_THAT(getIcons(Skill(1)), ElementsAre(rival, attack));
    EXPECT_THAT(getIcons(Skill(2)), ElementsAre(team, magic));
    EXPECT_THAT(getIcons(Skill(3)), ElementsAre(rival, attack));
    // The damage of these skills depends on neither attack nor magic.
    EXPECT_THAT(getIcons(Skill(11)), ElementsAre(rival));
    EXPECT_THAT(getIcons(Skill(17)), ElementsAre(team));
    EXPECT_THAT(getIcons(Skill(25)), IsEmpty()) << "it has no target, either";
    EXPECT_THAT(getIcons(nullptr), IsEmpty());
}

TEST_F(SkillWidgets, TextScrollsOnlyIfItIsTooLong) {
    host::Node& node = Load(R"({ "is": "skill", "width": 120 })");
    auto& cell = *node.Get<GameCharacterSkillCell>();
    const host::Node& name = *node.Find("Name");
    const host::Node& loop = *node.Find("MoveLoop");
    constexpr int32_t skillWithLongText = 22;
    cell.SetData(Skill(skillWithLongText));
    EXPECT_TRUE(loop.IsActive());
    EXPECT_FALSE(name.IsActive());

    app.RunFor(0.5);
    const auto& text = *host::RectTransform::Of(loop.Find("0"));
    const float initialX = text.AnchoredPosition().x;
    app.RunFor(0.5);
    EXPECT_LT(text.AnchoredPosition().x, initialX - 20);

    // The moving text is as high as its area, and centred in it.
    EXPECT_EQ(text.Height(), host::RectTransform::Of(&loop)->Height());
    EXPECT_NEAR(text.LocalToScreen(text.GetRect().Center()).y,
                host::RectTransform::Of(&loop)->LocalToScreen().y, 1);

    constexpr Vector2 wideCell{400, 118};
    cell.rectTransform().SetSize(wideCell);
    app.RunFor(0.1);
    EXPECT_FALSE(loop.IsActive());
    EXPECT_TRUE(name.IsActive());
}

TEST_F(SkillWidgets, EverySkillTextFitsItsCells) {
    host::Node& node = Load(R"({ "is": "skill" })");
    auto& cell = *node.Get<GameCharacterSkillCell>();
    constexpr Vector2 wideCell{262, 118};
    constexpr Vector2 highCell{220, 150};
    for (const auto language : LanguageMgr::GetAllLanguages()) {
        Service<LanguageMgr>().setLanguage(language);
        for (const Vector2 size : {wideCell, highCell}) {
            cell.rectTransform().SetSize(size);
            for (const RuvoSkillData& skill : Service<StaticDataContainer>().SkillData()) {
                if (skill.id == 0) continue;
                cell.SetData(&skill);
                EXPECT_TRUE(node.Find("Name")->IsActive())
                    << "in a width of " << size.x << ": " << skill.GetSkillLang();
            }
        }
    }
}

/// A fixture for the bubble that explains a skill.
struct SkillBubble : SkillWidgets {
    using enum SkillDetailHUD::SkillDetailType;

    /// Opens a bubble that points at the given position on the screen.
    template <class... Content>
    const host::Node& Open(Vector2 position, const Content&... content) {
        if (hud) hud->Dismiss();
        hud = Def::PushSkillDetailHud(nullptr, Vector3(position, 0), content...);
        return *hud->GetNode().Find("Bg/Image");
    }
    std::string GetText(SkillDetailHUD::SkillDetailType type, int32_t id) {
        return Open({}, type, id).Find("Disc")->Get<UIText>()->GetText();
    }
    /// Returns the object's area on the screen once the bubble has grown to its full size.
    Rect GetFinalArea(const host::Node& node) {
        app.RunFor(0.3);
        return ScreenBounds(node);
    }

    SkillDetailHUD* hud = nullptr;
};

TEST_F(SkillBubble, StaysOnScreen) {
    constexpr float margin = 5, screenWidth = 704;
    EXPECT_NEAR(GetFinalArea(Open({10, 600}, "Hello")).min.x, margin, 0.01);
    EXPECT_NEAR(GetFinalArea(Open({700, 600}, "Hello")).max.x, screenWidth - margin, 0.01);

    // The skill's icons are the lowest part of the bubble.
    const host::Node& icons = *Open({352, 10}, RuvoSkill, 1).Find("Signs");
    EXPECT_NEAR(GetFinalArea(icons).min.y, margin, 0.01);
}

TEST_F(SkillBubble, PointsAtItsSkill) {
    constexpr Vector2 skillPosition{352, 600};
    constexpr Vector2 distance{-11, -47};
    const host::Node& bubble = Open(skillPosition, "Hello");
    host::ExpectNear(host::RectTransform::Of(&bubble)->LocalToScreen(), skillPosition + distance);
}

TEST_F(SkillBubble, ClosesWhenPlayerTapsBesideIt) {
    Open({352, 600}, "Hello");
    host::Finger().Tap({20, 20});
    EXPECT_EQ(HUDController::Instance().findHUD<SkillDetailHUD>(), nullptr);
}

TEST_F(SkillBubble, ExplainsCreatureSkill) {
    EXPECT_EQ(GetText(RuvoSkill, 1), Skill(1)->GetSkillLang());
    const Log::Capture log;
    constexpr int32_t unknownSkill = 7000;
    EXPECT_EQ(GetText(RuvoSkill, unknownSkill), "?");
}

TEST_F(SkillBubble, ShowsAllianceSkillBonusToMembers) {
    auto& alliance = SignIn().Alliance();
    alliance.SetSelfAllianceRole(AllianceRole::kAInReivew);
    EXPECT_EQ(GetText(AllianceSkill, 1), "More experience on adventures");
    alliance.SetSelfAllianceRole(AllianceRole::kAMember);
    EXPECT_EQ(GetText(AllianceSkill, 1), "More experience on adventures 0%");

    const auto info = std::make_shared<AllianceInfo>();
    constexpr int32_t expForThirdLevel = 8400;
    info->skills.Add(1, {1, expForThirdLevel});
    alliance.SetAlliance(info);
    EXPECT_EQ(GetText(AllianceSkill, 1), "More experience on adventures 15%");
}

}  // namespace
}  // namespace ruvo
