#include "alliance/model/AllianceManager.h"
#include "creatures/GameCharacterSkillCell.h"
#include "creatures/SkillDetailHUD.h"
#include "definitions/Icons.h"
#include "definitions/rows/Skills.h"
#include "tests/ui/Game.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

struct SkillWidgets : GameWithData {
    const RuvoSkillData* Skill(int32_t id) {
        return Service<StaticDataContainer>().SkillData().Find(id);
    }
};

TEST_F(SkillWidgets, EverySkillHasAnIcon) {
    for (const RuvoSkillData& skill : Service<StaticDataContainer>().SkillData()) {
        if (skill.id > 0) EXPECT_TRUE(Def::GetSkillIcon(&skill)) << skill.id;
    }
    EXPECT_TRUE(Def::GetSkillIcon(nullptr));
}

TEST_F(SkillWidgets, SkillListReusesItsCells) {
    host::Node& node = Load(R"({
        "height": 500, "GameCharacterSkillContent": {},
        "/a": { "is": "skill" }, "/b": { "is": "skill" }
    })");
    auto& content = *node.Get<GameCharacterSkillContent>();
    const auto getSkillIcons = [&] {
        std::vector<std::string> names;
        for (const auto* cell : node.GetAllInChildren<GameCharacterSkillCell>()) {
            if (cell->GetNode().IsActive()) {
                names.push_back(
                    cell->GetNode().Find("SkillType")->Get<host::Image>()->GetSprite()->Name());
            }
        }
        return names;
    };
    content.UpdateView(std::array{12, 3, 33, 7});
    EXPECT_EQ(getSkillIcons(),
              (std::vector<std::string>{"skicon_3_0", "skicon_7_0", "skicon_12_0", "skicon_33_0"}));
    content.UpdateView(std::array{3});
    EXPECT_EQ(getSkillIcons(), std::vector<std::string>{"skicon_3_0"});
    const Log::Capture log;
    content.UpdateView(std::array{3, 7000});
    EXPECT_EQ(getSkillIcons(), (std::vector<std::string>{"skicon_3_0", "skicon_unknow"}));
    EXPECT_EQ(node.ChildCount(), 4);
}

TEST_F(SkillWidgets, CellShowsNatureAndCommand) {
    host::Node& node = host::CreateFromTemplate("Prefab/Cell/SkillCell", &canvas);
    auto& cell = *node.Get<GameCharacterSkillCell>();
    const auto balls = [&] {
        std::string ballNames;
        for (const auto* image : node.Find("Command")->GetAllInChildren<host::Image>()) {
            if (image->GetNode().IsActive())
                ballNames += image->GetSprite()->Name().substr(8) + " ";
        }
        return ballNames;
    };
    const host::Node& natures = *node.Find("SkillNature");
    const auto badges = [&] {
        std::vector<bool> activeBadges;
        for (int i = 0; i < natures.ChildCount(); ++i)
            activeBadges.push_back(natures.Child(i).IsActive());
        return activeBadges;
    };
    cell.SetData(Skill(3));
    EXPECT_EQ(balls(), "Wood ad ad ");
    cell.SetData(Skill(1));
    EXPECT_EQ(balls(), "Fire ad ");
    cell.SetData(Skill(3));
    EXPECT_EQ(badges(), (std::vector{true, false}));
    cell.SetData(nullptr);
    EXPECT_EQ(balls(), "");
    EXPECT_FALSE(natures.IsActive() || node.Find("Name")->IsActive());
}

TEST_F(SkillWidgets, IconsShowTargetAndDamageType) {
    const auto& skillIcons =
        *host::CreateFromTemplate("Pieces/skillSigns", &canvas).Get<SkillSigns>();
    const struct {
        int32_t skill;
        std::string iconNames;
    } cases[] = {{1, "SAtk AD "}, {2, "GAtk AP "}, {3, "SAtk AD "}, {11, "SAtk "},
                 {17, "GAtk "},   {25, ""},        {0, ""}};
    for (const auto& [skill, expected] : cases) {
        skillIcons.SetData(skill > 0 ? Skill(skill) : nullptr);
        std::string iconNames;
        for (const auto* image : skillIcons.GetNode().GetAllInChildren<host::Image>()) {
            if (image->GetNode().IsActive())
                iconNames += image->GetSprite()->Name().substr(13) + " ";
        }
        EXPECT_EQ(iconNames, expected) << skill;
    }
}

TEST_F(SkillWidgets, LongTextScrollsInItsCell) {
    host::Node& node = Load(R"({ "is": "skill", "width": 120 })");
    auto& cell = *node.Get<GameCharacterSkillCell>();
    const host::Node &name = *node.Find("Name"), &loop = *node.Find("MoveLoop");
    cell.SetData(Skill(22));
    EXPECT_TRUE(loop.IsActive() && !name.IsActive());
    app.RunFor(0.5);
    const auto& text = *host::RectTransform::Of(loop.Find("0"));
    const float initialX = text.AnchoredPosition().x;
    app.RunFor(0.5);
    EXPECT_LT(text.AnchoredPosition().x, initialX - 20);
    EXPECT_EQ(text.Height(), host::RectTransform::Of(&loop)->Height());
    EXPECT_NEAR(text.LocalToScreen(text.GetRect().Center()).y,
                host::RectTransform::Of(&loop)->LocalToScreen().y, 1);
    // The text fits into a wider cell.
    cell.rectTransform().SetSize({400, 118});
    app.RunFor(0.1);
    EXPECT_TRUE(!loop.IsActive() && name.IsActive());
}

TEST_F(SkillWidgets, EverySkillTextFitsItsCells) {
    host::Node& node = Load(R"({ "is": "skill" })");
    auto& cell = *node.Get<GameCharacterSkillCell>();
    for (const auto language : LanguageMgr::GetAllLanguages()) {
        Service<LanguageMgr>().setLanguage(language);
        for (const Vector2 size : {Vector2(262, 118), Vector2(220, 150)}) {
            cell.rectTransform().SetSize(size);
            for (const RuvoSkillData& skill : Service<StaticDataContainer>().SkillData()) {
                if (skill.id == 0) continue;
                cell.SetData(&skill);
                EXPECT_TRUE(node.Find("Name")->IsActive())
                    << size.x << ": " << skill.GetSkillLang();
            }
        }
    }
}

struct SkillBubble : SkillWidgets {
    /// Opens a bubble, and returns its left and right edges relative to the middle of the screen.
    std::pair<float, float> GetBubbleEdges(float x) {
        if (hud) hud->Dismiss();
        hud = Def::PushSkillDetailHud(nullptr, {x, 600, 0}, "Hello");
        const auto& bubble = *host::RectTransform::Of(hud->GetNode().Find("Bg/Image"));
        const float left = bubble.AnchoredPosition().x - bubble.Pivot().x * bubble.Width();
        return {left, left + bubble.Width()};
    }
    std::string Text(SkillDetailHUD::SkillDetailType type, int32_t id) {
        hud = Def::PushSkillDetailHud(nullptr, {}, type, id);
        return hud->GetNode().Find("Bg/Image/Disc")->Get<UIText>()->GetText();
    }

    SkillDetailHUD* hud = nullptr;
};

TEST_F(SkillBubble, StaysOnScreenUntilTapped) {
    const float halfWidth = 352;
    EXPECT_FLOAT_EQ(GetBubbleEdges(10).first, 5 - halfWidth);
    EXPECT_FLOAT_EQ(GetBubbleEdges(700).second, halfWidth - 5);
    GetBubbleEdges(352);
    const Vector2 bubblePosition =
        host::RectTransform::Of(hud->GetNode().Find("Bg/Image"))->AnchoredPosition();
    EXPECT_FLOAT_EQ(bubblePosition.x, -11);
    EXPECT_FLOAT_EQ(bubblePosition.y, 600 - 627 - 20 - 27);
    app.RunFor(0.3);
    EXPECT_EQ(hud->GetNode().Find("Bg/Image")->transform.Scale(), Vector3(1));
    host::Finger().Tap({20, 20});
    EXPECT_EQ(HUDController::Instance().findHUD<SkillDetailHUD>(), nullptr);

    // For a skill at the lower edge of the screen, the bubble is above it and also shows the
    // skill's icons.
    hud = Def::PushSkillDetailHud(nullptr, {352, 10, 0}, SkillDetailHUD::SkillDetailType::RuvoSkill,
                                  1);
    app.RunFor(0.3);
    const auto& iconsTransform = *host::RectTransform::Of(hud->GetNode().Find("Bg/Image/Signs"));
    EXPECT_FLOAT_EQ(iconsTransform.LocalToScreen(iconsTransform.GetRect().min).y, 5);
}

TEST_F(SkillBubble, ShowsAllianceSkillBonusToMembers) {
    using enum SkillDetailHUD::SkillDetailType;
    EXPECT_EQ(Text(SkillDetailHUD::SkillDetailType::RuvoSkill, 1), Skill(1)->GetSkillLang());
    const Log::Capture log;
    EXPECT_EQ(Text(SkillDetailHUD::SkillDetailType::RuvoSkill, 7000), "?");

    auto& alliance = SignIn().Alliance();
    alliance.SetSelfAllianceRole(AllianceRole::kAInReivew);
    EXPECT_EQ(Text(AllianceSkill, 1), "More experience on adventures");
    alliance.SetSelfAllianceRole(AllianceRole::kAMember);
    EXPECT_EQ(Text(AllianceSkill, 1), "More experience on adventures 0%");
    const auto info = std::make_shared<AllianceInfo>();
    info->skills.Add(1, {1, 8400});
    alliance.SetAlliance(info);
    EXPECT_EQ(Text(AllianceSkill, 1), "More experience on adventures 15%");
}

}  // namespace
}  // namespace ruvo
