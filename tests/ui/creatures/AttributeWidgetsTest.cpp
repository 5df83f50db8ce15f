#include "creatures/Attributes.h"
#include "creatures/GameCharacterBigIcon.h"
#include "creatures/GameCharacterName.h"
#include "creatures/waiting/RuvoDetails.h"
#include "tests/ui/Game.h"

namespace ruvo {
namespace {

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
    /// Returns the text and the crown of a cell, such as "35 Gold".
    std::string Cell(const host::Node& cell, const char* text, const char* crown) {
        const host::Node& textNode = *cell.Find(text);
        std::string description =
            textNode.IsActive() ? textNode.Get<UIText>()->GetText() : "hidden";
        const host::Node& image = *cell.Find(crown);
        if (image.IsActive())
            description += " " + image.Get<host::Image>()->GetSprite()->Name().substr(15);
        return description;
    }
    std::vector<std::string> DescribeCells(const host::Node& list, const char* text,
                                           const char* crown) {
        std::vector<std::string> descriptions;
        for (int i = 0; i < list.ChildCount(); ++i)
            descriptions.push_back(Cell(list.Child(i), text, crown));
        return descriptions;
    }
    std::vector<std::string> DescribeBasicCells() {
        return DescribeCells(*basicNode.Find("Attribute"), "BgR/txtValue", "Image");
    }

    host::Node& basicNode = host::CreateFromTemplate("Pieces/attributes", &canvas);
    RuvoAttributeBasicUI& basicUi = *basicNode.Get<RuvoAttributeBasicUI>();
};

TEST_F(AttributeWidgets, HighAttributeShiftsEarnCrowns) {
    // A shift of 50%, 70% or 90% of the maximum earns a crown.
    const auto ruvo =
        CreateRuvoWithShifts({.fvHP = 28, .fvAttack = 14, .fvDefense = 19, .fvAbilityAttack = 13});
    const auto text = [](int32_t value) { return std::to_string(value); };
    basicUi.setAttribute(*ruvo);
    EXPECT_EQ(DescribeBasicCells(),
              (std::vector{text(ruvo->Attack()), text(ruvo->HP()) + " Gold",
                           text(ruvo->AbilityAttack()) + " Bronze",
                           text(ruvo->Defense()) + " Silver", text(ruvo->AbilityDefense())}));

    const host::Node& grid = host::CreateFromTemplate("Pieces/attributeGrid", &canvas);
    const auto values = [&] {
        return DescribeCells(*grid.Find("Attributes"), "BgR/txtValue", "BgL/Crown");
    };
    grid.Get<RuvoAttributeCommonUI>()->setAttribute(ruvo.get());
    EXPECT_EQ(values(),
              (std::vector<std::string>{text(ruvo->HP()) + " Gold", "5/5", text(ruvo->Attack()),
                                        text(ruvo->Defense()) + " Silver",
                                        text(ruvo->AbilityAttack()) + " Bronze",
                                        text(ruvo->AbilityDefense())}));
    grid.Get<RuvoAttributeCommonUI>()->setAttribute(nullptr);
    EXPECT_EQ(values(), std::vector<std::string>(6, "?"));
}

TEST_F(AttributeWidgets, EggHidesValuesButShowsCrowns) {
    const auto egg = CreateRuvoWithShifts({.fvHP = 28}, RuvoStatus::kLocateEgg);
    basicUi.setAttribute(*egg);
    EXPECT_EQ(DescribeBasicCells()[1], "hidden Gold");
    EXPECT_TRUE(basicNode.Find("Attribute")->Child(1).Find("imgQuestion")->IsActive());
    EXPECT_FALSE(basicNode.Find("Value/OutStandValue")->IsActive());
    basicUi.ShowEmpty();
    EXPECT_EQ(DescribeBasicCells(), std::vector<std::string>(5, "---"));

    auto& name = *host::CreateFromTemplate("Pieces/creatureName", &canvas).Get<GameCharacterName>();
    const auto getDisplayedName = [&] {
        return name.GetNode().Find("txtName")->Get<UIText>()->GetText();
    };
    name.setRuvo(*egg, false);
    EXPECT_EQ(getDisplayedName(), "Blue egg");
    name.setRuvo(*CreateRuvoWithShifts({}), true);
    EXPECT_EQ(getDisplayedName(), "Cindle");
}

TEST_F(AttributeWidgets, LevelUpShowsAttributeGains) {
    basicUi.SetLevelUpAttributes({}, std::array{100, 20, 30, 40, 50}, std::array{1, 2, 3, 4, 5}, 0,
                                 0);
    const auto formatGain = [](int value, int delta) {
        return Format("{0} <color=#FFFFFFFF>+{1}</color>", value, delta);
    };
    EXPECT_EQ(DescribeBasicCells(),
              (std::vector{formatGain(20, 2), formatGain(100, 1), formatGain(30, 3),
                           formatGain(40, 4), formatGain(50, 5)}));
}

TEST_F(AttributeWidgets, ChartIsRelativeToMaximum) {
    const auto corners = [&](const char* path) {
        return basicNode.Find(path)->Get<host::Polygon>()->CornerDistances();
    };
    const auto ruvo = CreateRuvoWithShifts({});
    basicUi.setAttribute(*ruvo);
    const auto currentValues = corners("Value/OutStandValue"),
               maxValues = corners("Value/StandValue");
    ASSERT_EQ(currentValues.size(), 5u);
    // Clockwise from the top: defence, ward, magic, HP, attack.
    const RuvoData& species = ruvo->RuvoData();
    const auto toFloat = [](int32_t attribute) { return static_cast<float>(attribute); };
    EXPECT_FLOAT_EQ(maxValues[0], toFloat(species.GetPR(species.GetRequiredExp(50), 27)) / 100);
    EXPECT_FLOAT_EQ(maxValues[3], toFloat(species.GetHP(species.GetRequiredExp(50), 28)) / 600);
    EXPECT_FLOAT_EQ(currentValues[0], toFloat(ruvo->Defense()) / 100);
    EXPECT_FLOAT_EQ(currentValues[3], toFloat(ruvo->HP()) / 600);
    EXPECT_FLOAT_EQ(currentValues[4], toFloat(ruvo->Attack()) / 105);
    for (std::size_t i = 0; i < 5; ++i) EXPECT_GT(maxValues[i], currentValues[i]);
    // Attributes may be higher than the maximum in the settings.
    ShowAttributeChart(*basicNode.Find("Value/StandValue")->Get<host::Polygon>(),
                       *basicNode.Find("Value/OutStandValue")->Get<host::Polygon>(), species,
                       [](Def::RuvoAttributeType) { return 1000; });
    EXPECT_EQ(corners("Value/OutStandValue"), std::vector<float>(5, 1));
    // Without the settings, there is no maximum to compare with.
    const Log::Capture log;
    Service<StaticDataContainer>().Replace(ParseJson("{}", "nothing"));
    basicUi.setAttribute(*ruvo);
    EXPECT_EQ(corners("Value/OutStandValue"), std::vector<float>(5, 0));
}

TEST_F(AttributeWidgets, PortraitIsClearedWhenDisabled) {
    host::Node& node = MakeNode<GameCharacterBigIcon>("Icon", &canvas, {100, 100});
    auto& icon = *node.Get<GameCharacterBigIcon>();
    const auto getSpriteName = [&] {
        const auto* image = node.Get<host::Image>();
        return image->IsEnabled() ? image->GetSprite()->Name() : "";
    };
    icon.SetRuvo(0);
    EXPECT_EQ(getSpriteName(), "cindle_big_icon");
    node.SetActive(false);
    node.SetActive(true);
    EXPECT_EQ(getSpriteName(), "");
    icon.SetClearOnDisable(false);
    icon.SetRuvo(2);
    node.SetActive(false);
    EXPECT_EQ(getSpriteName(), "toastoise_big_icon");
    icon.SetRuvo(GameCharacterBigIcon::unknownSpeciesId);
    EXPECT_EQ(getSpriteName(), "charicon_000");
    const Log::Capture log;
    icon.SetRuvo(777);
    EXPECT_EQ(getSpriteName(), "charicon_000");
}

TEST_F(AttributeWidgets, AttributeRanksAreShownAsLetters) {
    for (const auto& [rank, letter] :
         {std::pair(0, 'D'), {1, 'D'}, {3, 'B'}, {5, 'S'}, {6, 'D'}, {-1, 'D'}}) {
        EXPECT_EQ(HandBookAttrGroup::GetAttrRankIcon(rank)->Name().back(), letter) << rank;
    }
}

}  // namespace
}  // namespace ruvo
