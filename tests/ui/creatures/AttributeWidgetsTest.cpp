#include "creatures/Attributes.h"
#include "creatures/GameCharacterBigIcon.h"
#include "creatures/GameCharacterName.h"
#include "creatures/waiting/RuvoDetails.h"
#include "tests/ui/Game.h"

namespace ruvo {
namespace {

struct AttributeWidgets : GameWithData {
    /// Returns a creature of species 1, whose maximum shifts are 28 (HP), 30, 26 (magic), 27
    /// (defence) and 26.
    std::shared_ptr<Ruvo> Shifted(RuvoShiftValue shift, RuvoStatus status = {}) {
        const auto ruvo = NewRuvo("a", 1, status, 2000);
        RuvoValues values = ruvo->Values();
        values.attrShift = shift;
        ruvo->UpdateRuvo(values);
        return ruvo;
    }
    /// Returns the text and the crown of a cell, such as "35 Gold".
    std::string Cell(const host::Node& cell, const char* text, const char* crown) {
        const host::Node& shown = *cell.Find(text);
        std::string all = shown.IsActive() ? shown.Get<UIText>()->GetText() : "hidden";
        const host::Node& image = *cell.Find(crown);
        if (image.IsActive()) all += " " + image.Get<host::Image>()->GetSprite()->Name().substr(15);
        return all;
    }
    std::vector<std::string> Cells(const host::Node& list, const char* text, const char* crown) {
        std::vector<std::string> all;
        for (int i = 0; i < list.ChildCount(); ++i) all.push_back(Cell(list.Child(i), text, crown));
        return all;
    }
    std::vector<std::string> BasicCells() {
        return Cells(*basicNode.Find("Attribute"), "BgR/txtValue", "Image");
    }

    host::Node& basicNode = host::CreateFromTemplate("Pieces/attributes", &canvas);
    RuvoAttributeBasicUI& basic = *basicNode.Get<RuvoAttributeBasicUI>();
};

TEST_F(AttributeWidgets, GoodShiftsHaveCrowns) {
    // A shift of 50%, 70% or 90% of the maximum earns a crown.
    const auto ruvo = Shifted({.fvHP = 28, .fvAttack = 14, .fvDefense = 19, .fvAbilityAttack = 13});
    const auto text = [](int32_t value) { return std::to_string(value); };
    basic.setAttribute(*ruvo);
    EXPECT_EQ(BasicCells(),
              (std::vector{text(ruvo->Attack()), text(ruvo->HP()) + " Gold",
                           text(ruvo->AbilityAttack()) + " Bronze",
                           text(ruvo->Defense()) + " Silver", text(ruvo->AbilityDefense())}));

    const host::Node& grid = host::CreateFromTemplate("Pieces/attributeGrid", &canvas);
    const auto values = [&] {
        return Cells(*grid.Find("Attributes"), "BgR/txtValue", "BgL/Crown");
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
    const auto egg = Shifted({.fvHP = 28}, RuvoStatus::kLocateEgg);
    basic.setAttribute(*egg);
    EXPECT_EQ(BasicCells()[1], "hidden Gold");
    EXPECT_TRUE(basicNode.Find("Attribute")->Child(1).Find("imgQuestion")->IsActive());
    EXPECT_FALSE(basicNode.Find("Value/OutStandValue")->IsActive());
    basic.ShowEmpty();
    EXPECT_EQ(BasicCells(), std::vector<std::string>(5, "---"));

    auto& name = *host::CreateFromTemplate("Pieces/creatureName", &canvas).Get<GameCharacterName>();
    const auto shown = [&] { return name.GetNode().Find("txtName")->Get<UIText>()->GetText(); };
    name.setRuvo(*egg, false);
    EXPECT_EQ(shown(), "Blue egg");
    name.setRuvo(*Shifted({}), true);
    EXPECT_EQ(shown(), "Cindle");
}

TEST_F(AttributeWidgets, LevelUpShowsAttributeGains) {
    basic.SetLevelUpAttribute({}, std::array{100, 20, 30, 40, 50}, std::array{1, 2, 3, 4, 5}, 0, 0);
    const auto growth = [](int value, int delta) {
        return Format("{0} <color=#FFFFFFFF>+{1}</color>", value, delta);
    };
    EXPECT_EQ(BasicCells(), (std::vector{growth(20, 2), growth(100, 1), growth(30, 3),
                                         growth(40, 4), growth(50, 5)}));
}

TEST_F(AttributeWidgets, ChartIsRelativeToMaximum) {
    const auto corners = [&](const char* path) {
        return basicNode.Find(path)->Get<host::Polygon>()->Corners();
    };
    const auto ruvo = Shifted({});
    basic.setAttribute(*ruvo);
    const auto present = corners("Value/OutStandValue"), reachable = corners("Value/StandValue");
    ASSERT_EQ(present.size(), 5u);
    // Clockwise from the top: defence, ward, magic, HP, attack.
    const RuvoData& species = ruvo->RuvoData();
    const auto real = [](int32_t attribute) { return static_cast<float>(attribute); };
    EXPECT_FLOAT_EQ(reachable[0], real(species.GetPR(species.GetRequiredExp(50), 27)) / 100);
    EXPECT_FLOAT_EQ(reachable[3], real(species.GetHP(species.GetRequiredExp(50), 28)) / 600);
    EXPECT_FLOAT_EQ(present[0], real(ruvo->Defense()) / 100);
    EXPECT_FLOAT_EQ(present[3], real(ruvo->HP()) / 600);
    EXPECT_FLOAT_EQ(present[4], real(ruvo->Attack()) / 105);
    for (std::size_t i = 0; i < 5; ++i) EXPECT_GT(reachable[i], present[i]);
    // Attributes may be higher than the maximum in the settings.
    ShowAttributeChart(*basicNode.Find("Value/StandValue")->Get<host::Polygon>(),
                       *basicNode.Find("Value/OutStandValue")->Get<host::Polygon>(), species,
                       [](Def::RuvoAttributeType) { return 1000; });
    EXPECT_EQ(corners("Value/OutStandValue"), std::vector<float>(5, 1));
    // Without the settings, there is no maximum to compare with.
    const Log::Capture log;
    Service<StaticDataContainer>().Replace(ParseJson("{}", "nothing"));
    basic.setAttribute(*ruvo);
    EXPECT_EQ(corners("Value/OutStandValue"), std::vector<float>(5, 0));
}

TEST_F(AttributeWidgets, PortraitIsClearedWhenDisabled) {
    host::Node& node = Make<GameCharacterBigIcon>("Icon", &canvas, {100, 100});
    auto& icon = *node.Get<GameCharacterBigIcon>();
    const auto shown = [&] {
        const auto* image = node.Get<host::Image>();
        return image->IsEnabled() ? image->GetSprite()->Name() : "";
    };
    icon.SetRuvo(0);
    EXPECT_EQ(shown(), "cindle_big_icon");
    node.SetActive(false);
    node.SetActive(true);
    EXPECT_EQ(shown(), "");
    icon.SetClearOnDisable(false);
    icon.SetRuvo(2);
    node.SetActive(false);
    EXPECT_EQ(shown(), "toastoise_big_icon");
    icon.SetRuvo(GameCharacterBigIcon::unknownSpecies);
    EXPECT_EQ(shown(), "charicon_000");
    const Log::Capture log;
    icon.SetRuvo(777);
    EXPECT_EQ(shown(), "charicon_000");
}

TEST_F(AttributeWidgets, RanksHaveLetters) {
    for (const auto& [rank, letter] :
         {std::pair(0, 'D'), {1, 'D'}, {3, 'B'}, {5, 'S'}, {6, 'D'}, {-1, 'D'}}) {
        EXPECT_EQ(HandBookAttrGroup::GetAttrRankIcon(rank)->Name().back(), letter) << rank;
    }
}

}  // namespace
}  // namespace ruvo
