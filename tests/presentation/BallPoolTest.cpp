#include <gmock/gmock.h>

#include "app/Components.h"
#include "app/waiting/Components.h"
#include "battle/hud/UIBallPool.h"
#include "battle/hud/waiting/BattleCounters.h"
#include "battle/hud/waiting/BuffStateItem.h"
#include "definitions/LanguageMgr.h"
#include "definitions/rows/Battles.h"
#include "definitions/rows/Skills.h"
#include "host/ui/Selectable.h"
#include "tests/battle/Arena.h"
#include "tests/host_ui/Fixture.h"
#include "tests/screens/Seen.h"
#include "tests/ui/GameData.h"
#include "tools/play/battle/HeadlessPartners.h"

namespace ruvo {
namespace {

using host::Node;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

/// A fixture with the panels around the ball board, in a duel.
struct BallPool : host::UiTest {
    BallPool() {
        RegisterComponents();
        LoadGameData();
        arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
        arena.FillEmptyTeams();
        game.Init(arena.setup, {stage, display, services});
        pool = host::CreateFromTemplate("Prefab/Battle/BallPoolUI", &canvas).Get<UIBallPool>();
        pool->ShowUI();
    }
    Node& FindNode(std::string_view path) const { return *pool->GetNode().Find(path); }
    std::string GetTextAt(std::string_view path) const {
        return FindNode(path).Get<host::Text>()->GetText();
    }
    /// Returns the name of the image's sprite, or "empty" if none is visible.
    static std::string GetIcon(const Node& image) {
        const auto& sprite = image.Get<host::Image>()->GetSprite();
        return image.IsActive() && sprite ? sprite->Name() : "empty";
    }
    /// Returns the indices of the balls in the row that are crossed out.
    std::vector<int> GetCrossedOutBalls(std::string_view rowPath,
                                        std::string_view crossPath) const {
        std::vector<int> indices;
        const Node& row = FindNode(rowPath);
        for (int i = 0; i < row.ChildCount(); ++i) {
            if (row.Child(i).Find(crossPath)->IsActive()) indices.push_back(i);
        }
        return indices;
    }

    /// Types of balls. See `Def::Command`.
    static constexpr int32_t fire = 1, wood = 2, ground = 3, water = 4, ad = 5, ap = 6;

    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    HeadlessUI display{ticks};
    HeadlessServices services;
    Arena arena;
    MainGameMgr& game = MainGameMgr::Instance();
    UIBallPool* pool;
};

/// A fixture for the meter that fills during a QTE.
struct QteMeter : BallPool {
    QteMeter() { pool->ChangeDisplay(UIBallPool::DisplayType::QTE); }
    float GetProgress() const {
        const Node& meter = FindNode("CommandGroup/FeverGroup/FireQTE/Slider/Fill");
        return meter.Get<host::Image>()->FillAmount();
    }
};

TEST_F(QteMeter, ShowsNumberOfTappedBalls) {
    constexpr float tapped = 2, required = 4;
    pool->OnQTEUpdate(tapped, required);
    EXPECT_EQ(GetTextAt("CommandGroup/FeverGroup/FireQTE/txtValue"), "x2");
}

TEST_F(QteMeter, FillsGradually) {
    constexpr float tapped = 2, required = 4;
    pool->OnQTEUpdate(tapped, required);
    constexpr double untilHalfway = 0.05;
    app.AdvanceFrame(untilHalfway);
    EXPECT_FLOAT_EQ(GetProgress(), 0.25f);
    app.RunFor(2);
    EXPECT_EQ(GetProgress(), 0.5f);
}

TEST_F(QteMeter, StaysEmptyIfNoBallsAreRequired) {
    constexpr float tapped = 2, required = 0;
    pool->OnQTEUpdate(tapped, required);
    app.RunFor(1);
    EXPECT_EQ(GetProgress(), 0);
}

/// A fixture for the clock that shows the remaining time of an input phase.
struct InputClock : BallPool {
    void ShowTime(float secondsLeft) const { pool->OnTimeUpdate(secondsLeft, totalSeconds); }
    bool IsTicking() const { return animator.GetParameter("playing") == 1; }
    bool IsHurrying() const { return animator.GetParameter("idx") == 1; }

    static constexpr float totalSeconds = 10;
    const host::Animator& animator = *FindNode("TimeLine/Clock").Get<host::Animator>();
};

TEST_F(InputClock, ShowsRoundedSeconds) {
    for (const auto& [secondsLeft, text] :
         {std::pair(9.6f, "10"), std::pair(5.2f, "05"), std::pair(0.0f, "00")}) {
        ShowTime(secondsLeft);
        EXPECT_EQ(GetTextAt("TimeLine/txtValue"), text);
    }
}

TEST_F(InputClock, TicksOnlyDuringCountdown) {
    ShowTime(totalSeconds);
    EXPECT_FALSE(IsTicking());
    ShowTime(totalSeconds - 0.4f);
    EXPECT_TRUE(IsTicking());
    ShowTime(0);
    EXPECT_FALSE(IsTicking());
}

TEST_F(InputClock, HurriesInLastFourSeconds) {
    ShowTime(4.01f);
    EXPECT_FALSE(IsHurrying());
    ShowTime(4);
    EXPECT_TRUE(IsHurrying());
}

/// A fixture for the slots that show the command that the player is entering.
struct CommandSlots : BallPool {
    std::vector<std::string> GetBalls() const {
        std::vector<std::string> balls;
        const Node& row = slots.GetNode();
        for (int i = 0; i < row.ChildCount(); ++i)
            balls.push_back(GetIcon(*row.Child(i).Find("icon")));
        return balls;
    }

    UIBattleBallRecord& slots = pool->UiRecord();
};

TEST_F(CommandSlots, ShowTappedBallsUntilCommandIsCleared) {
    slots.AddBall(0, fire);
    slots.AddBall(4, water);
    EXPECT_THAT(GetBalls(),
                ElementsAre("Element_Fire", "empty", "empty", "empty", "Element_Water"));

    slots.ClearCommand();
    EXPECT_THAT(GetBalls(), Each("empty"));
}

TEST_F(CommandSlots, IgnoreBallsWithInvalidIndex) {
    slots.AddBall(5, fire);
    slots.AddBall(-1, fire);
    EXPECT_THAT(GetBalls(), Each("empty"));
}

TEST_F(CommandSlots, AreCrossedOutBeyondMaximumLength) {
    pool->OnMaxRecordChange(2);
    EXPECT_THAT(GetCrossedOutBalls("CommandGroup/Record", "imgCross"), ElementsAre(2, 3, 4));
}

TEST_F(CommandSlots, IncludeFifthSlotOnlyForLongCommands) {
    const Node& fifthSlot = FindNode("CommandGroup/Record/Slot4");
    pool->OnMaxRecordChange(4);
    EXPECT_FALSE(fifthSlot.IsActive());
    pool->OnMaxRecordChange(5);
    EXPECT_TRUE(fifthSlot.IsActive());
    pool->OnMaxRecordChange(4);
    EXPECT_FALSE(fifthSlot.IsActive());
}

/// A fixture for the combo counter. When a command triggers skills, their number appears in a cell
/// that flies to the total.
struct ComboCounter : BallPool {
    void TriggerSkills(int32_t count) {
        game.GetBattle().comboCounter.AddActionCombo(count);
        pool->OnComboChange(count);
    }
    std::string GetTotal() const { return GetTextAt("ComboGroup/txtTotal"); }
    std::size_t CountCells() const {
        constexpr std::size_t templateCount = 1;
        return pool->GetNode().GetAllInChildren<UIComboGroupCell>().size() - templateCount;
    }

    /// The duration of a cell's flight, in seconds.
    static constexpr double flight = 0.2;
};

TEST_F(ComboCounter, TotalGrowsWhenCellsArrive) {
    TriggerSkills(2);
    TriggerSkills(3);
    app.RunFor(flight / 2);
    EXPECT_EQ(GetTotal(), "0");
    app.RunFor(1);
    EXPECT_EQ(GetTotal(), "5");
}

TEST_F(ComboCounter, TotalIncludesCellsHiddenInFlight) {
    TriggerSkills(2);
    app.RunFor(flight / 2);
    pool->HideUI();
    pool->ShowUI();
    app.RunFor(1);
    EXPECT_EQ(GetTotal(), "2");
}

TEST_F(ComboCounter, CommandWithoutSkillsHasNoCell) {
    TriggerSkills(0);
    EXPECT_EQ(CountCells(), 0u);
}

TEST_F(ComboCounter, CellsAreReusedAfterTheirFlight) {
    TriggerSkills(1);
    TriggerSkills(1);
    EXPECT_EQ(CountCells(), 2u);

    app.RunFor(flight + 0.1);
    TriggerSkills(1);
    TriggerSkills(1);
    EXPECT_EQ(CountCells(), 2u);
}

TEST_F(ComboCounter, HiddenCellIsNotReusedDuringItsFlight) {
    TriggerSkills(1);
    app.RunFor(flight / 2);
    pool->HideUI();
    pool->ShowUI();
    TriggerSkills(1);
    EXPECT_EQ(CountCells(), 2u);
}

TEST_F(ComboCounter, TotalReturnsToNormalSizeAfterInterruptedShake) {
    // The total starts to shake when a cell arrives. The second cell arrives before it has stopped.
    TriggerSkills(1);
    app.RunFor(flight / 2);
    TriggerSkills(1);
    app.RunFor(1);
    EXPECT_EQ(FindNode("ComboGroup/txtTotal").transform.Scale().x, 1);
}

/// A fixture for the effects around the ball board that belong to the fever.
struct FeverEffects : BallPool {
    void SetFever(float value) {
        fever.ChangeFeverValue(value);
        pool->OnFeverUpdate(value);
    }
    void StartFever() {
        SetFever(BattleFeverMgr::MaxFeverValue);
        fever.ActiveFever();
        pool->ActiveFever(true);
        pool->OnFeverUpdate(BattleFeverMgr::MaxFeverValue);
    }
    std::vector<std::string> GetActiveEffects() const {
        std::vector<std::string> names;
        for (const char* const path : {"CommandGroup/FeverGroup/FireFever/FeverFullGlow",
                                       "CommandGroup/FeverGroup/FireFever/FeverActiveGlow",
                                       "FeverActiveGroup", "FeverOverlay"}) {
            if (FindNode(path).IsActive()) names.push_back(FindNode(path).Name());
        }
        return names;
    }
    /// Counts how often the overlay turns yellow within 2.4 seconds of a fever.
    int CountFlashes(float feverValue) {
        const auto& overlay = *FindNode("FeverOverlay").Get<host::Image>();
        int count = 0;
        bool wasYellow = true;
        for (int frame = 0; frame < 48; ++frame) {
            // During a fever, the battle calls both functions in each frame.
            pool->ActiveFever(true);
            pool->OnFeverUpdate(feverValue);
            app.AdvanceFrame(0.05);
            const bool isYellow = overlay.GetColor().g > 0.6f;
            if (isYellow && !wasYellow) ++count;
            wasYellow = isYellow;
        }
        return count;
    }

    BattleFeverMgr& fever = game.GetBattle().feverMgr;
};

TEST_F(FeverEffects, MeterShowsRoundedPercentage) {
    SetFever(57.6f);
    EXPECT_EQ(GetTextAt("CommandGroup/FeverGroup/FireFever/txtValue"), "58%");
}

TEST_F(FeverEffects, FullMeterGlows) {
    SetFever(99);
    EXPECT_THAT(GetActiveEffects(), IsEmpty());
    SetFever(100);
    EXPECT_THAT(GetActiveEffects(), ElementsAre("FeverFullGlow"));
}

TEST_F(FeverEffects, LastAsLongAsFever) {
    StartFever();
    EXPECT_THAT(GetActiveEffects(),
                ElementsAre("FeverActiveGlow", "FeverActiveGroup", "FeverOverlay"));

    pool->ActiveFever(false);
    constexpr double fadeOut = 0.3;
    app.RunFor(fadeOut + 0.1);
    EXPECT_THAT(GetActiveEffects(), IsEmpty());
}

TEST_F(FeverEffects, FlashFasterInSecondHalf) {
    // The fever's value falls from 100 to 0.
    EXPECT_EQ(CountFlashes(51), 2);
    EXPECT_EQ(CountFlashes(50), 6);
}

/// A fixture that shows the notification of a skill and a combo of two digits, which are as wide as
/// possible.
struct BallPoolTexts : BallPool {
    static constexpr int32_t combo = 88;

    BallPoolTexts() {
        game.GetBattle().comboCounter.AddActionCombo(combo);
        pool->OnComboChange(combo);
        pool->OnBuffAdded(Service<StaticDataContainer>().SkillData()[1].id);
        app.RunFor(1);
    }
    /// Returns the part of the screen that the text's capital letters cover.
    Rect GetTextArea(std::string_view path) const {
        const auto& text = *FindNode(path).Get<host::Text>();
        constexpr float capitalHeight = 0.75f;
        const Vector2 size(text.PreferredWidth(), capitalHeight * text.FontSize());
        const host::RectTransform& rect = text.GetRectTransform();
        const Vector2 center = rect.GetRect().Center();
        return {rect.LocalToScreen(center - size / 2.0f), rect.LocalToScreen(center + size / 2.0f)};
    }
    Rect GetNotificationArea() const { return ScreenBounds(FindNode("BuffTip/1")); }
};

TEST_F(BallPoolTexts, FeverAnnouncementCoversNoOtherText) {
    ASSERT_EQ(GetTextAt("ComboGroup/txtTotal"), std::to_string(combo));
    const Rect comboTotal = GetTextArea("ComboGroup/txtTotal");
    const Rect notification = GetNotificationArea();
    pool->ActiveFever(true);
    constexpr int announcementFrames = 42;
    for (int frame = 0; frame < announcementFrames; ++frame) {
        app.AdvanceFrame();
        const Rect word = GetTextArea("FeverActiveGroup/Word");
        ASSERT_GT(word.Width(), 0) << "in frame " << frame;
        ASSERT_FALSE(Overlaps(word, comboTotal)) << "in frame " << frame;
        ASSERT_FALSE(Overlaps(word, notification)) << "in frame " << frame;
    }
}

TEST_F(BallPoolTexts, LongestComboLabelFitsBesideNotification) {
    Service<LanguageMgr>().setLanguage(LanguageMgr::LanguageType::LANG_Vietnamese);
    constexpr float outline = 4;
    EXPECT_LT(GetTextArea("ComboGroup/Image").max.x + outline, GetNotificationArea().min.x);
}

/// A fixture for the panel that shows what the player has to tap in a QTE.
struct QteRequirement : BallPool {
    QteRequirement() { pool->ChangeDisplay(UIBallPool::DisplayType::QTE); }

    void StartQte(int32_t id) {
        constexpr int32_t anyResult = 1;
        game.BattleQTEManager().SetPvpQTE(id, anyResult);
        ASSERT_TRUE(game.BattleQTEManager().ActiveQTE());
        pool->ShowQTECondition(id);
    }
    /// Shows a QTE in which the player must tap several balls of each colour.
    void RequireBalls(const std::vector<int32_t>& colours) {
        BattleQTEData qte = Service<StaticDataContainer>().GetBattleQTEData()[twoFireTwoWater];
        qte.condition.clear();
        for (const int32_t colour : colours) qte.condition.push_back({colour, 4});
        pool->UiQTERequirement().InitQTE(qte);
        app.AdvanceFrame();
    }
    void TapBalls(std::initializer_list<int32_t> balls) {
        constexpr float timeLeft = 1;
        BattleQTEMgr& qte = game.BattleQTEManager();
        for (const int32_t ball : balls) qte.OnBallClick({.ballId = ball}, timeLeft);
        pool->UiQTERequirement().RefreshProgress(*qte.GetCurrentHandler());
    }
    /// Returns the number of missing balls of each colour.
    std::vector<std::string> GetBallCounts() const {
        std::vector<std::string> counts;
        const Node& row = FindNode(ballCountsPath);
        for (int i = 0; i < row.ChildCount(); ++i) {
            const Node& cell = row.Child(i);
            if (!cell.IsActive()) continue;
            counts.push_back(GetIcon(*cell.Find("icon")) + " " +
                             cell.Find("Count/UIText")->Get<host::Text>()->GetText());
        }
        return counts;
    }
    std::vector<std::string> GetCommand() const {
        std::vector<std::string> balls;
        const Node& row = FindNode(commandPath);
        for (int i = 0; i < row.ChildCount(); ++i) balls.push_back(GetIcon(row.Child(i)));
        return balls;
    }
    std::vector<int> GetWrongBalls() const { return GetCrossedOutBalls(commandPath, "Cross"); }

    static constexpr std::string_view ballCountsPath =
        "CommandGroup/QTERequirement/BallCountGroup/Containner";
    static constexpr std::string_view commandPath =
        "CommandGroup/QTERequirement/CommandCountGroup/Containner";
    /// The icon of a ball of any colour.
    static constexpr const char* anyBall = "command_bar_f";
    /// IDs of QTEs, named after what the player must tap.
    static constexpr int32_t anyNineBalls = 1, twoFireTwoWater = 2, fireAdAdFire = 4,
                             anyCommand = 5;
};

TEST_F(QteRequirement, DescribesTask) {
    StartQte(twoFireTwoWater);
    EXPECT_EQ(GetTextAt("CommandGroup/FeverGroup/LabelGroup/QTE/Label"), "Tap the right orbs!");
}

TEST_F(QteRequirement, CountsDownBallsOfEachColour) {
    StartQte(twoFireTwoWater);
    EXPECT_THAT(GetBallCounts(), ElementsAre("Element_Fire x2", "Element_Water x2"));
    TapBalls({water});
    EXPECT_THAT(GetBallCounts(), ElementsAre("Element_Fire x2", "Element_Water x1"));
    // The third ball of this colour isn't needed.
    TapBalls({fire, fire, fire});
    EXPECT_THAT(GetBallCounts(), ElementsAre("Element_Fire x0", "Element_Water x1"));
}

TEST_F(QteRequirement, CountsDownBallsOfAnyColour) {
    StartQte(anyNineBalls);
    EXPECT_THAT(GetBallCounts(), ElementsAre("command_bar_f x9"));
    TapBalls({fire, ad});
    EXPECT_THAT(GetBallCounts(), ElementsAre("command_bar_f x7"));
}

TEST_F(QteRequirement, IsEmptyForUnknownQte) {
    StartQte(anyNineBalls);
    constexpr int32_t unknownQte = 99;
    pool->ShowQTECondition(unknownQte);
    EXPECT_THAT(GetBallCounts(), IsEmpty());
}

TEST_F(QteRequirement, ThreeToFiveColoursFitIntoFrame) {
    const Rect frame = ScreenBounds(FindNode("CommandGroup/QTERequirement"));
    for (const auto& colours :
         {std::vector{fire, wood, ground}, std::vector{fire, wood, ground, water},
          std::vector{fire, wood, ground, water, ad}}) {
        RequireBalls(colours);
        ASSERT_EQ(GetBallCounts().size(), colours.size());
        constexpr float tolerance = 0.01f;
        const Node& row = FindNode(ballCountsPath);
        EXPECT_GE(ScreenBounds(row.Child(0)).min.x, frame.min.x - tolerance) << colours.size();
        EXPECT_LE(ScreenBounds(row.Child(row.ChildCount() - 1)).max.x, frame.max.x + tolerance)
            << colours.size();
    }
}

TEST_F(QteRequirement, MarksCorrectBallsGrey) {
    StartQte(fireAdAdFire);
    EXPECT_THAT(GetCommand(),
                ElementsAre("Element_Fire", "Element_ad", "Element_ad", "Element_Fire"));
    TapBalls({fire, ad});
    EXPECT_THAT(GetCommand(),
                ElementsAre("Element_Fire_g", "Element_ad_g", "Element_ad", "Element_Fire"));
    EXPECT_THAT(GetWrongBalls(), IsEmpty());
}

TEST_F(QteRequirement, CrossesOutWrongBalls) {
    StartQte(fireAdAdFire);
    TapBalls({fire, wood, ground});
    EXPECT_THAT(GetCommand(),
                ElementsAre("Element_Fire_g", "Element_Wood", "Element_Soil", "Element_Fire"));
    EXPECT_THAT(GetWrongBalls(), ElementsAre(1, 2));
}

TEST_F(QteRequirement, ShowsWholeCommandAgainAfterFourBalls) {
    StartQte(fireAdAdFire);
    TapBalls({fire, wood, ground, water});
    EXPECT_THAT(GetCommand(),
                ElementsAre("Element_Fire", "Element_ad", "Element_ad", "Element_Fire"));
    EXPECT_THAT(GetWrongBalls(), IsEmpty());
}

TEST_F(QteRequirement, AcceptsAnyBallIfAnyCommandCounts) {
    // The requirement replaces that of an earlier QTE.
    StartQte(fireAdAdFire);
    StartQte(anyCommand);
    EXPECT_THAT(GetCommand(), ElementsAre(anyBall, anyBall, anyBall, anyBall));
    TapBalls({ap});
    EXPECT_THAT(GetCommand(), ElementsAre("Element_ap", anyBall, anyBall, anyBall));
    EXPECT_THAT(GetWrongBalls(), IsEmpty());
}

/// A fixture for panels that don't need a running battle.
struct StandalonePanels : host::UiTest {
    StandalonePanels() {
        RegisterComponents();
        RegisterWaitingComponents();
    }
};

/// A fixture for the bar that shows the remaining time of an input phase.
struct TimeGauge : StandalonePanels {
    TimeGauge() { gauge.Reset(); }
    void ShowTime(float secondsLeft) {
        constexpr float totalSeconds = 10;
        gauge.SetValue(secondsLeft, totalSeconds);
    }
    std::string GetDigit() const { return digit.Get<host::Image>()->GetSprite()->Name(); }

    const Node& node = host::CreateFromTemplate("Prefab/Battle/TimeGauge", &canvas);
    const Node& digit = *node.Find("Counter");
    BattleTimerGUI& gauge = *node.Get<BattleTimerGUI>();
};

TEST_F(TimeGauge, ShowsFractionOfTime) {
    ShowTime(2.5f);
    EXPECT_EQ(node.Find("Slider")->Get<host::Slider>()->Value(), 0.25f);
}

TEST_F(TimeGauge, CountsDownLastThreeSeconds) {
    ShowTime(3.1f);
    EXPECT_FALSE(digit.IsActive());
    ShowTime(2.9f);
    EXPECT_TRUE(digit.IsActive());
    EXPECT_EQ(GetDigit(), "Count3");
    ShowTime(1.9f);
    EXPECT_EQ(GetDigit(), "Count2");
    ShowTime(0.5f);
    EXPECT_EQ(GetDigit(), "Count1");
}

TEST_F(TimeGauge, NeverCountsUp) {
    ShowTime(0.5f);
    ShowTime(2.5f);
    EXPECT_EQ(GetDigit(), "Count1");
}

TEST_F(TimeGauge, DigitsGrowAtStartOfTheirSecond) {
    constexpr double growth = 0.2;
    ShowTime(2 - growth / 2);
    EXPECT_FLOAT_EQ(digit.transform.Scale().x, 0.5f);
    ShowTime(2 - growth);
    EXPECT_FLOAT_EQ(digit.transform.Scale().x, 1);
    ShowTime(1.5f);
    EXPECT_EQ(digit.transform.Scale().x, 1);
}

TEST_F(TimeGauge, FlashesInLastThreeSeconds) {
    const auto& highlight = *node.Find("HighLight")->Get<host::CanvasGroup>();
    ShowTime(3.1f);
    EXPECT_FALSE(highlight.GetNode().IsActive());

    ShowTime(2.5f);
    constexpr double halfOfFlash = 0.25;
    app.RunFor(halfOfFlash);
    EXPECT_GT(highlight.Alpha(), 0.8f);
    app.RunFor(halfOfFlash);
    EXPECT_LT(highlight.Alpha(), 0.2f);
}

TEST_F(TimeGauge, ResetEndsCountdown) {
    ShowTime(2.5f);
    gauge.Reset();
    EXPECT_FALSE(digit.IsActive());
    EXPECT_FALSE(node.Find("HighLight")->IsActive());
}

/// A fixture for the panel that shows the current combo.
struct ComboPanel : StandalonePanels {
    std::string GetText() const { return node.Find("Bg/UIText")->Get<host::Text>()->GetText(); }

    const Node& node = host::CreateFromTemplate("Prefab/Battle/ComboCounter", &canvas);
    BattleComboGUI& panel = *node.Get<BattleComboGUI>();
};

TEST_F(ComboPanel, AppearsAtSecondSkill) {
    panel.SetCombo(1);
    EXPECT_FALSE(node.IsActive());
    panel.SetCombo(2);
    EXPECT_TRUE(node.IsActive());
}

TEST_F(ComboPanel, SlidesInFromRight) {
    const auto& background = *host::RectTransform::Of(node.Find("Bg"));
    panel.SetCombo(2);
    // The position is relative to the right edge of the screen.
    const float outside = 0, inside = -background.Width();
    EXPECT_EQ(background.AnchoredPosition().x, outside);
    app.RunFor(0.3);
    EXPECT_EQ(background.AnchoredPosition().x, inside);
}

TEST_F(ComboPanel, KeepsLastComboWhenNextOneStarts) {
    panel.SetCombo(2);
    panel.SetCombo(3);
    panel.SetCombo(1);
    EXPECT_EQ(GetText(), "3");
}

TEST_F(ComboPanel, SlidesOutAfterCombo) {
    panel.SetCombo(2);
    panel.SetCombo(0);
    EXPECT_TRUE(node.IsActive()) << "it should stay visible while it slides out";
    app.RunFor(0.2);
    EXPECT_FALSE(node.IsActive());
}

/// A fixture with the icon of a buff that lasts two more turns.
struct BuffIcon : StandalonePanels {
    BuffIcon() { LoadGameData(); }
    void Show(int32_t level) {
        constexpr int32_t turns = 2;
        item.Init("UI_Battle_Icon_Buff_Shield", turns, level);
    }
    /// Returns the text at the top or the bottom of the icon, or "none" if it is hidden.
    std::string GetLevel(std::string_view position) const {
        const Node& text = *node.Find(position);
        return text.IsActive() ? text.Get<host::Text>()->GetText() : "none";
    }

    static constexpr std::string_view top = "txtLvTop", bottom = "txtLvBot";
    const Node& node = host::CreateFromTemplate("Prefab/Battle/BuffState", &canvas);
    const host::Image& icon = *node.Get<host::Image>();
    BuffStateItem& item = *node.Get<BuffStateItem>();
};

TEST_F(BuffIcon, ShowsSpriteOfBuff) {
    Show(1);
    EXPECT_EQ(icon.GetSprite()->Name(), "UI_Battle_Icon_Buff_Shield");
}

TEST_F(BuffIcon, ShowsNegativeLevelAtBottom) {
    Show(-3);
    EXPECT_EQ(GetLevel(top), "none");
    EXPECT_EQ(GetLevel(bottom), "3");
}

TEST_F(BuffIcon, LevelMovesToTopWhenItBecomesPositive) {
    Show(-3);
    item.ChangeLv(2);
    EXPECT_EQ(GetLevel(top), "2");
    EXPECT_EQ(GetLevel(bottom), "none");
}

TEST_F(BuffIcon, LevelCanBeHidden) {
    Show(1);
    EXPECT_EQ(GetLevel(top), "1");
    item.SetLevelVisible(false);
    EXPECT_EQ(GetLevel(top), "none");
}

TEST_F(BuffIcon, HiddenLevelStaysHiddenWhenItChanges) {
    Show(1);
    item.SetLevelVisible(false);
    item.ChangeLv(2);
    EXPECT_EQ(GetLevel(top), "none");
    EXPECT_EQ(GetLevel(bottom), "none");
}

TEST_F(BuffIcon, FlashesInLastTurn) {
    Show(1);
    app.RunFor(0.5);
    EXPECT_EQ(icon.GetColor().a, 1);

    constexpr double halfOfFlash = 0.7;
    item.SetRemainingTurns(1);
    app.RunFor(halfOfFlash);
    EXPECT_NEAR(icon.GetColor().a, 0.3f, 0.05f);
    app.RunFor(halfOfFlash);
    EXPECT_NEAR(icon.GetColor().a, 1, 0.05f);
}

}  // namespace
}  // namespace ruvo
