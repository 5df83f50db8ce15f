#include <gmock/gmock.h>

#include "creatures/Attributes.h"
#include "creatures/GameCharacterBigIcon.h"
#include "creatures/GameCharacterName.h"
#include "creatures/waiting/RuvoDetails.h"
#include "tests/ui/Game.h"

namespace ruvo {
namespace {

using testing::ElementsAre;

struct AttributeWidgets : GameWithData {
    /// Creates a creature of species 1 with the given attribute shifts. The species' maximum shifts
    /// are 28 (HP), 30 (attack), 26 (magic), 27 (defence) and 26 (ward).
    std::shared_ptr<Ruvo> CreateRuvoWithShifts(RuvoShiftValue shift, RuvoStatus status = {}) {
        const auto ruvo = CreateRuvo("a", 1, status, 2000);
        RuvoValues values = ruvo->Values();
        values.attributeShifts = shift;
        ruvo->UpdateRuvo(values);
        return ruvo;
    }
    /// Returns the texts and crowns of all cells, such as "35 Gold".
    std::vector<std::string> DescribeCells(const host::Node& list, const char* textPath,
                                           const char* crownPath) {
        constexpr std::string_view crownPrefix = "UI_Status_Icon_";
        std::vector<std::string> descriptions;
        for (int i = 0; i < list.ChildCount(); ++i) {
            const host::Node& text = *list.Child(i).Find(textPath);
            const host::Node& crown = *list.Child(i).Find(crownPath);
            std::string& description = descriptions.emplace_back(
                text.IsActive() ? text.Get<UIText>()->GetText() : "hidden");
            if (!crown.IsActive()) continue;
            description +=
                " " + crown.Get<host::Image>()->GetSprite()->Name().substr(crownPrefix.size());
        }
        return descriptions;
    }
    /// Describes the attack, the HP, the magic, the defence and the ward.
    std::vector<std::string> DescribeBasicCells() {
        return DescribeCells(*basicNode.Find("Attribute"), "BgR/txtValue", "Image");
    }
    /// Returns the chart's corners, clockwise from the top. They are between 0 and 1.
    std::vector<float> GetCorners(const char* path) {
        return basicNode.Find(path)->Get<host::Polygon>()->CornerDistances();
    }

    static constexpr auto currentChart = "Value/OutStandValue", bestChart = "Value/StandValue";
    host::Node& basicNode = host::CreateFromTemplate("Pieces/attributes", &canvas);
    RuvoAttributeBasicUI& basicUi = *basicNode.Get<RuvoAttributeBasicUI>();
};

/// A fixture with a creature that has earned three crowns. They require a shift of 50%, 70% and 90%
/// of the maximum.
struct AttributeCrowns : AttributeWidgets {
    const std::shared_ptr<Ruvo> ruvo =
        CreateRuvoWithShifts({.fvHP = 28, .fvAttack = 14, .fvDefense = 19, .fvAbilityAttack = 13});
    const std::string attack = std::to_string(ruvo->Attack());
    const std::string hp = std::to_string(ruvo->HP()) + " Gold";
    const std::string magic = std::to_string(ruvo->AbilityAttack()) + " Bronze";
    const std::string defence = std::to_string(ruvo->Defense()) + " Silver";
    const std::string ward = std::to_string(ruvo->AbilityDefense());
};

TEST_F(AttributeCrowns, AreShownBesideHighAttributes) {
    basicUi.setAttribute(*ruvo);
    EXPECT_THAT(DescribeBasicCells(), ElementsAre(attack, hp, magic, defence, ward));
}

TEST_F(AttributeCrowns, AreShownInSmallGrid) {
    const host::Node& grid = host::CreateFromTemplate("Pieces/attributeGrid", &canvas);
    const auto describeGrid = [&] {
        return DescribeCells(*grid.Find("Attributes"), "BgR/txtValue", "BgL/Crown");
    };
    constexpr auto lifePoints = "5/5";
    grid.Get<RuvoAttributeCommonUI>()->setAttribute(ruvo.get());
    EXPECT_THAT(describeGrid(), ElementsAre(hp, lifePoints, attack, defence, magic, ward));
    grid.Get<RuvoAttributeCommonUI>()->setAttribute(nullptr);
    EXPECT_THAT(describeGrid(), ElementsAre("?", "?", "?", "?", "?", "?")) << "without a creature";
}

TEST_F(AttributeWidgets, EggHidesValuesButShowsCrowns) {
    const auto egg = CreateRuvoWithShifts({.fvHP = 28}, RuvoStatus::kLocateEgg);
    basicUi.setAttribute(*egg);
    EXPECT_THAT(DescribeBasicCells(),
                ElementsAre("hidden", "hidden Gold", "hidden", "hidden", "hidden"));
    EXPECT_TRUE(basicNode.Find("Attribute")->Child(1).Find("imgQuestion")->IsActive());
    EXPECT_FALSE(basicNode.Find(currentChart)->IsActive());

    basicUi.ShowEmpty();
    EXPECT_THAT(DescribeBasicCells(), ElementsAre("---", "---", "---", "---", "---"))
        << "without a creature, there is nothing to hide";
}

TEST_F(AttributeWidgets, EggIsNamedAfterItsColour) {
    auto& name = *host::CreateFromTemplate("Pieces/creatureName", &canvas).Get<GameCharacterName>();
    const auto getDisplayedName = [&] {
        return name.GetNode().Find("txtName")->Get<UIText>()->GetText();
    };
    constexpr bool showNumber = true;
    name.setRuvo(*CreateRuvoWithShifts({.fvHP = 28}, RuvoStatus::kLocateEgg), showNumber);
    EXPECT_EQ(getDisplayedName(), "Blue egg");
    name.setRuvo(*CreateRuvoWithShifts({}), showNumber);
    EXPECT_EQ(getDisplayedName(), "Cindle");
}

TEST_F(AttributeWidgets, LevelUpShowsAttributeGains) {
    // In the order HP, attack, magic, defence, ward.
    constexpr std::array values{100, 20, 30, 40, 50}, gains{1, 2, 3, 4, 5};
    basicUi.SetLevelUpAttributes({}, values, gains, 0, 0);
    EXPECT_THAT(DescribeBasicCells(),
                ElementsAre("20 <color=#FFFFFFFF>+2</color>", "100 <color=#FFFFFFFF>+1</color>",
                            "30 <color=#FFFFFFFF>+3</color>", "40 <color=#FFFFFFFF>+4</color>",
                            "50 <color=#FFFFFFFF>+5</color>"));
}

TEST_F(AttributeWidgets, ChartIsRelativeToMaximum) {
    const auto ruvo = CreateRuvoWithShifts({});
    basicUi.setAttribute(*ruvo);
    constexpr std::size_t defence = 0, hp = 3, attack = 4;
    constexpr double maxDefence = 100, maxHp = 600, maxAttack = 105;
    constexpr double tolerance = 1e-6;

    const std::vector<float> current = GetCorners(currentChart);
    ASSERT_EQ(current.size(), 5u);
    EXPECT_NEAR(current[defence], ruvo->Defense() / maxDefence, tolerance);
    EXPECT_NEAR(current[hp], ruvo->HP() / maxHp, tolerance);
    EXPECT_NEAR(current[attack], ruvo->Attack() / maxAttack, tolerance);

    // The best creature of this species has the maximum level and shifts.
    const std::vector<float> best = GetCorners(bestChart);
    const RuvoData& species = ruvo->RuvoData();
    constexpr int32_t maxLevel = 50, maxDefenceShift = 27, maxHpShift = 28;
    const int32_t maxExp = species.GetRequiredExp(maxLevel);
    EXPECT_NEAR(best[defence], species.GetPR(maxExp, maxDefenceShift) / maxDefence, tolerance);
    EXPECT_NEAR(best[hp], species.GetHP(maxExp, maxHpShift) / maxHp, tolerance);
    for (std::size_t i = 0; i < best.size(); ++i) EXPECT_GT(best[i], current[i]) << "corner " << i;
}

TEST_F(AttributeWidgets, ChartEndsAtItsEdge) {
    constexpr int32_t aboveMaximum = 1000;
    ShowAttributeChart(*basicNode.Find(bestChart)->Get<host::Polygon>(),
                       *basicNode.Find(currentChart)->Get<host::Polygon>(),
                       CreateRuvoWithShifts({})->RuvoData(),
                       [](Def::RuvoAttributeType) { return aboveMaximum; });
    EXPECT_THAT(GetCorners(currentChart), ElementsAre(1, 1, 1, 1, 1));
}

TEST_F(AttributeWidgets, ChartIsEmptyWithoutStaticData) {
    const auto ruvo = CreateRuvoWithShifts({});
    const Log::Capture log;
    Service<StaticDataContainer>().Replace(ParseJson("{}", "nothing"));
    basicUi.setAttribute(*ruvo);
    EXPECT_THAT(GetCorners(currentChart), ElementsAre(0, 0, 0, 0, 0));
}

struct Portraits : GameWithData {
    std::string GetSpriteName() const {
        const auto* image = node.Get<host::Image>();
        return image->IsEnabled() ? image->GetSprite()->Name() : "";
    }
    host::Node& node = MakeNode<GameCharacterBigIcon>("Icon", &canvas, {100, 100});
    GameCharacterBigIcon& icon = *node.Get<GameCharacterBigIcon>();
};

TEST_F(Portraits, AreClearedWhenDisabled) {
    icon.SetRuvo(2);
    EXPECT_EQ(GetSpriteName(), "toastoise_big_icon");
    node.SetActive(false);
    node.SetActive(true);
    EXPECT_EQ(GetSpriteName(), "");

    icon.SetClearOnDisable(false);
    icon.SetRuvo(2);
    node.SetActive(false);
    EXPECT_EQ(GetSpriteName(), "toastoise_big_icon");
}

TEST_F(Portraits, UnknownCreatureHasPlaceholder) {
    icon.SetRuvo(GameCharacterBigIcon::unknownSpeciesId);
    EXPECT_EQ(GetSpriteName(), "charicon_000");
    const Log::Capture log;
    icon.SetRuvo(777);
    EXPECT_EQ(GetSpriteName(), "charicon_000");
}

TEST_F(Portraits, MissingSpeciesIsShownAsTheFirstOne) {
    icon.SetRuvo(0);
    EXPECT_EQ(GetSpriteName(), "cindle_big_icon");
}

TEST_F(AttributeWidgets, AttributeRanksAreShownAsLetters) {
    for (const auto& [rank, letter] :
         {std::pair(0, 'D'), {1, 'D'}, {3, 'B'}, {5, 'S'}, {6, 'D'}, {-1, 'D'}}) {
        EXPECT_EQ(HandBookAttrGroup::GetAttrRankIcon(rank)->Name().back(), letter) << rank;
    }
}

}  // namespace
}  // namespace ruvo
