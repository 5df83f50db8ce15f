#include <gmock/gmock.h>

#include "creatures/Attributes.h"
#include "creatures/GameCharacterBigIcon.h"
#include "creatures/GameCharacterName.h"
#include "creatures/waiting/RuvoDetails.h"
#include "tests/ui/Game.h"

namespace ruvo {
namespace {

using testing::Each;
using testing::ElementsAre;

/// A fixture with a creature that has a crown of each type. They require a talent (an innate
/// attribute bonus) of 50%, 70% and 90% of the species' maximum.
struct AttributeWidgets : GameWithData {
    static std::shared_ptr<Ruvo> CreateRuvoWithCrowns() {
        constexpr int32_t bronzeMagic = 13, silverDefence = 19, goldHp = 28,
                          attackWithoutCrown = 14;
        const auto ruvo = CreateRuvo("a", 1, RuvoStatus::kLocateUnknown, 2000);
        RuvoValues values = ruvo->Values();
        values.attributeShifts = {.fvHP = goldHp,
                                  .fvAttack = attackWithoutCrown,
                                  .fvDefense = silverDefence,
                                  .fvAbilityAttack = bronzeMagic};
        ruvo->UpdateRuvo(values);
        return ruvo;
    }
    /// Returns the visible text of each cell, and "?" for the question mark that can replace it.
    static std::vector<std::string> GetTexts(const host::Node& cells) {
        std::vector<std::string> texts;
        for (int i = 0; i < cells.ChildCount(); ++i) {
            const host::Node* const questionMark = cells.Child(i).Find("imgQuestion");
            const host::Node& text = *cells.Child(i).Find("BgR/txtValue");
            texts.emplace_back(questionMark && questionMark->IsActive() ? "?" : "");
            if (text.IsActive()) texts.back() += text.Get<UIText>()->GetText();
        }
        return texts;
    }
    /// Returns the icon of each cell's crown, or "" if it is hidden.
    static std::vector<std::string> GetCrowns(const host::Node& cells, const char* crownPath) {
        std::vector<std::string> icons;
        for (int i = 0; i < cells.ChildCount(); ++i) {
            const host::Node& crown = *cells.Child(i).Find(crownPath);
            icons.push_back(crown.IsActive() ? crown.Get<host::Image>()->GetSprite()->Name() : "");
        }
        return icons;
    }

    static constexpr auto hpCrown = "UI_Status_Icon_Gold", attackCrown = "",
                          magicCrown = "UI_Status_Icon_Bronze",
                          defenceCrown = "UI_Status_Icon_Silver", wardCrown = "";
    const std::shared_ptr<Ruvo> ruvo = CreateRuvoWithCrowns();
    const std::string hp = std::to_string(ruvo->HP()), attack = std::to_string(ruvo->Attack()),
                      magic = std::to_string(ruvo->AbilityAttack()),
                      defence = std::to_string(ruvo->Defense()),
                      ward = std::to_string(ruvo->AbilityDefense());
};

/// A fixture with a list of attributes beside a chart. The chart shows the creature's attributes in
/// front of the best ones that its species can have.
struct AttributeLists : AttributeWidgets {
    std::vector<std::string> GetListTexts() const { return GetTexts(cells); }
    std::vector<std::string> GetListCrowns() const { return GetCrowns(cells, "Image"); }
    /// Returns an attribute's text after a level-up.
    static std::string GetTextWithGain(int value, int gain) {
        return Format("{0} <color=#FFFFFFFF>+{1}</color>", value, gain);
    }
    void ShowLevelUp(const std::array<int32_t, 5>& values, const std::array<int32_t, 5>& gains) {
        // The list ignores the other arguments.
        list.SetLevelUpAttributes({}, values, gains, 0, 0);
    }
    /// Raises the creature to the top level, and its talents to the species' maximum.
    void MakeCreaturePerfect() const {
        constexpr int32_t maxLevel = 50;
        const RuvoData& species = ruvo->RuvoData();
        RuvoValues values = ruvo->Values();
        values.exp = species.GetRequiredExp(maxLevel);
        values.attributeShifts = {species.rankHp, species.rankAd, species.rankPr, species.rankAp,
                                  species.rankMr};
        ruvo->UpdateRuvo(values);
    }

    const host::Node& node = host::CreateFromTemplate("Pieces/attributes", &canvas);
    const host::Node& cells = *node.Find("Attribute");
    host::Polygon& bestChart = *node.Find("Value/StandValue")->Get<host::Polygon>();
    host::Polygon& chart = *node.Find("Value/OutStandValue")->Get<host::Polygon>();
    RuvoAttributeBasicUI& list = *node.Get<RuvoAttributeBasicUI>();
};

TEST_F(AttributeLists, ShowEachAttributeWithItsCrown) {
    list.setAttribute(*ruvo);
    EXPECT_THAT(GetListTexts(), ElementsAre(attack, hp, magic, defence, ward));
    EXPECT_THAT(GetListCrowns(),
                ElementsAre(attackCrown, hpCrown, magicCrown, defenceCrown, wardCrown));
}

TEST_F(AttributeLists, ShowCrownsOfEggsButNotTheirAttributes) {
    ruvo->SetStatus(RuvoStatus::kLocateEgg);
    list.setAttribute(*ruvo);
    EXPECT_THAT(GetListTexts(), ElementsAre("?", "?", "?", "?", "?"));
    EXPECT_THAT(GetListCrowns(),
                ElementsAre(attackCrown, hpCrown, magicCrown, defenceCrown, wardCrown));
}

TEST_F(AttributeLists, ShowNoChartForEggs) {
    list.setAttribute(*ruvo);
    EXPECT_TRUE(chart.GetNode().IsActive());
    ruvo->SetStatus(RuvoStatus::kLocateEgg);
    list.setAttribute(*ruvo);
    EXPECT_FALSE(chart.GetNode().IsActive());
}

TEST_F(AttributeLists, ShowDashesWithoutCreature) {
    // The dashes replace the question marks and crowns of an egg.
    ruvo->SetStatus(RuvoStatus::kLocateEgg);
    list.setAttribute(*ruvo);
    list.ShowEmpty();
    EXPECT_THAT(GetListTexts(), ElementsAre("---", "---", "---", "---", "---"));
    EXPECT_THAT(GetListCrowns(), Each(""));
}

TEST_F(AttributeLists, ShowGainsAfterLevelUp) {
    // In the order HP, attack, magic, defence, ward. The list shows the attack first.
    ShowLevelUp({100, 20, 30, 40, 50}, {1, 2, 3, 4, 5});
    EXPECT_THAT(GetListTexts(),
                ElementsAre(GetTextWithGain(20, 2), GetTextWithGain(100, 1), GetTextWithGain(30, 3),
                            GetTextWithGain(40, 4), GetTextWithGain(50, 5)));
}

TEST_F(AttributeLists, ChartShowsFractionsOfMaximum) {
    using enum Def::RuvoAttributeType;
    // The chart's maxima are 100 defence, 90 ward, 105 magic, 600 HP and 105 attack.
    const std::map<Def::RuvoAttributeType, int32_t> values = {
        {PR, 100 / 4}, {MR, 90 / 5}, {AP, 0}, {HP, 600 / 2}, {AD, 105}};
    ShowAttributeChart(bestChart, chart, ruvo->RuvoData(),
                       [&](Def::RuvoAttributeType type) { return values.at(type); });
    EXPECT_THAT(chart.CornerDistances(), ElementsAre(1.0f / 4, 1.0f / 5, 0, 1.0f / 2, 1));
}

TEST_F(AttributeLists, ChartEndsAtItsEdge) {
    constexpr int32_t aboveMaximum = 1000;
    ShowAttributeChart(bestChart, chart, ruvo->RuvoData(),
                       [](Def::RuvoAttributeType) { return aboveMaximum; });
    EXPECT_THAT(chart.CornerDistances(), ElementsAre(1, 1, 1, 1, 1));
}

TEST_F(AttributeLists, OnlyPerfectCreatureReachesBestChart) {
    list.setAttribute(*ruvo);
    EXPECT_THAT(chart.CornerDistances(),
                testing::Pointwise(testing::Lt(), bestChart.CornerDistances()));

    MakeCreaturePerfect();
    list.setAttribute(*ruvo);
    EXPECT_EQ(chart.CornerDistances(), bestChart.CornerDistances());
}

TEST_F(AttributeLists, ChartIsEmptyWithoutStaticData) {
    const Log::Capture log;
    Service<StaticDataContainer>().Replace(ParseJson("{}", "nothing"));
    list.setAttribute(*ruvo);
    EXPECT_THAT(chart.CornerDistances(), ElementsAre(0, 0, 0, 0, 0));
}

struct AttributeGrids : AttributeWidgets {
    const host::Node& node = host::CreateFromTemplate("Pieces/attributeGrid", &canvas);
    const host::Node& cells = *node.Find("Attributes");
    RuvoAttributeCommonUI& grid = *node.Get<RuvoAttributeCommonUI>();
};

TEST_F(AttributeGrids, ShowEachAttributeWithItsCrown) {
    grid.setAttribute(ruvo.get());
    constexpr auto lifePoints = "5/5", noCrown = "";
    EXPECT_THAT(GetTexts(cells), ElementsAre(hp, lifePoints, attack, defence, magic, ward));
    EXPECT_THAT(GetCrowns(cells, "BgL/Crown"),
                ElementsAre(hpCrown, noCrown, attackCrown, defenceCrown, magicCrown, wardCrown));
}

TEST_F(AttributeGrids, ShowQuestionMarksWithoutCreature) {
    grid.setAttribute(ruvo.get());
    grid.setAttribute(nullptr);
    EXPECT_THAT(GetTexts(cells), ElementsAre("?", "?", "?", "?", "?", "?"));
    EXPECT_THAT(GetCrowns(cells, "BgL/Crown"), Each(""));
}

struct CreatureNames : AttributeWidgets {
    std::string GetNameOf(const Ruvo& creature) const {
        name.setRuvo(creature, true);
        return name.GetNode().Find("txtName")->Get<UIText>()->GetText();
    }

    GameCharacterName& name =
        *host::CreateFromTemplate("Pieces/creatureName", &canvas).Get<GameCharacterName>();
};

TEST_F(CreatureNames, HatchedCreatureIsNamedAfterItsSpecies) {
    constexpr int32_t cindle = 1, toastoise = 2;
    EXPECT_EQ(GetNameOf(*CreateRuvo("a", cindle)), "Cindle");
    EXPECT_EQ(GetNameOf(*CreateRuvo("b", toastoise)), "Toastoise");
}

TEST_F(CreatureNames, EggIsNamedAfterItsCrowns) {
    const auto eggWithoutCrown = CreateRuvo("a", 1, RuvoStatus::kLocateEgg);
    EXPECT_EQ(GetNameOf(*eggWithoutCrown), "Plain egg");

    const auto eggWithGoldCrown = CreateRuvoWithCrowns();
    eggWithGoldCrown->SetStatus(RuvoStatus::kLocateEgg);
    EXPECT_EQ(GetNameOf(*eggWithGoldCrown), "Blue egg");
}

struct AttributeRanks : GameWithData {
    static std::string GetIcon(int32_t rank) {
        return HandBookAttrGroup::GetAttrRankIcon(rank)->Name();
    }
};

TEST_F(AttributeRanks, AreShownAsLetters) {
    EXPECT_EQ(GetIcon(1), "UI_Info_Icon_Rank_D");
    EXPECT_EQ(GetIcon(2), "UI_Info_Icon_Rank_C");
    EXPECT_EQ(GetIcon(3), "UI_Info_Icon_Rank_B");
    EXPECT_EQ(GetIcon(4), "UI_Info_Icon_Rank_A");
    EXPECT_EQ(GetIcon(5), "UI_Info_Icon_Rank_S");
}

TEST_F(AttributeRanks, InvalidRankIsShownAsD) {
    EXPECT_EQ(GetIcon(-1), "UI_Info_Icon_Rank_D");
    EXPECT_EQ(GetIcon(0), "UI_Info_Icon_Rank_D");
    EXPECT_EQ(GetIcon(6), "UI_Info_Icon_Rank_D");
}

struct Portraits : GameWithData {
    /// Returns the name of the image, or "" if it is hidden.
    std::string GetImage() const {
        const auto& image = *node.Get<host::Image>();
        return image.IsEnabled() ? image.GetSprite()->Name() : "";
    }

    static constexpr int32_t toastoise = 2;
    host::Node& node = MakeNode<GameCharacterBigIcon>("Icon", &canvas, {100, 100});
    GameCharacterBigIcon& portrait = *node.Get<GameCharacterBigIcon>();
};

TEST_F(Portraits, AreClearedWhenDisabled) {
    portrait.SetRuvo(toastoise);
    EXPECT_EQ(GetImage(), "toastoise_big_icon");
    node.SetActive(false);
    node.SetActive(true);
    EXPECT_EQ(GetImage(), "");
}

TEST_F(Portraits, CanBeKeptWhenDisabled) {
    portrait.SetClearOnDisable(false);
    portrait.SetRuvo(toastoise);
    node.SetActive(false);
    EXPECT_EQ(GetImage(), "toastoise_big_icon");
}

TEST_F(Portraits, UnknownCreatureHasPlaceholder) {
    portrait.SetRuvo(GameCharacterBigIcon::unknownSpeciesId);
    EXPECT_EQ(GetImage(), "charicon_000");
}

TEST_F(Portraits, SpeciesWithoutDataHasPlaceholder) {
    const Log::Capture log;
    constexpr int32_t speciesWithoutData = 777;
    portrait.SetRuvo(speciesWithoutData);
    EXPECT_EQ(GetImage(), "charicon_000");
}

TEST_F(Portraits, SpeciesZeroIsShownAsTheFirstOne) {
    portrait.SetRuvo(0);
    EXPECT_EQ(GetImage(), "cindle_big_icon");
}

}  // namespace
}  // namespace ruvo
