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
using testing::ElementsAre;

/// A fixture with the panels around the ball board, in a running battle.
struct BallPool : host::UiTest {
    BallPool() {
        RegisterComponents();
        RegisterWaitingComponents();
        LoadGameData();
        arena.FillEmptyTeams();
        game.Init(arena.setup, {stage, display, services});
        pool = host::CreateFromTemplate("Prefab/Battle/BallPoolUI", &canvas).Get<UIBallPool>();
        pool->ShowUI();
    }
    Node& FindNode(std::string_view path) const { return *pool->GetNode().Find(path); }
    std::string GetTextAt(std::string_view path) const {
        return FindNode(path).Get<host::Text>()->GetText();
    }
    float GetQteProgress() const {
        const Node& meter = FindNode("CommandGroup/FeverGroup/FireQTE/Slider/Fill");
        return meter.Get<host::Image>()->FillAmount();
    }
    /// Returns what each place in a row shows: the ball's sprite or "empty", followed by " x" if
    /// the place is crossed out.
    std::vector<std::string> GetBallIcons(std::string_view path, std::string_view icon,
                                          std::string_view cross) const {
        std::vector<std::string> balls;
        const Node& row = FindNode(path);
        for (int i = 0; i < row.ChildCount(); ++i) {
            const Node& ball = icon.empty() ? row.Child(i) : *row.Child(i).Find(icon);
            const auto& sprite = ball.Get<host::Image>()->GetSprite();
            balls.push_back((ball.IsActive() && sprite ? sprite->Name() : "empty") +
                            (row.Child(i).Find(cross)->IsActive() ? " x" : ""));
        }
        return balls;
    }
    std::vector<std::string> GetCommand() const {
        return GetBallIcons("CommandGroup/Record", "icon", "imgCross");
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

TEST_F(BallPool, QteMeterFillsGradually) {
    pool->ChangeDisplay(UIBallPool::DisplayType::QTE);
    pool->OnQTEUpdate(2, 4);
    app.AdvanceFrame(0.05);
    EXPECT_FLOAT_EQ(GetQteProgress(), 0.25f);
    app.RunFor(2);
    EXPECT_EQ(GetQteProgress(), 0.5f);
    EXPECT_EQ(GetTextAt("CommandGroup/FeverGroup/FireQTE/txtValue"), "x2");
}

TEST_F(BallPool, QteMeterStaysEmptyWithoutRequiredBalls) {
    pool->ChangeDisplay(UIBallPool::DisplayType::QTE);
    pool->OnQTEUpdate(2, 0);
    app.RunFor(1);
    EXPECT_EQ(GetQteProgress(), 0);
}

TEST_F(BallPool, FeverMeterShowsRoundedPercentage) {
    pool->OnFeverUpdate(57.6f);
    EXPECT_EQ(GetTextAt("CommandGroup/FeverGroup/FireFever/txtValue"), "58%");
}

TEST_F(BallPool, ClockHurriesInLastFourSeconds) {
    const auto& clock = *FindNode("TimeLine/Clock").Get<host::Animator>();
    const auto getClockState = [&]() -> std::string {
        if (clock.GetParameter("playing") == 0) return "still";
        return clock.GetParameter("idx") == 0 ? "ticking" : "hurrying";
    };
    struct Case {
        float secondsLeft;
        std::string text, clockState;
    };
    for (const auto& [secondsLeft, text, clockState] :
         {Case{10, "10", "still"}, Case{9.6f, "10", "ticking"}, Case{5.2f, "05", "ticking"},
          Case{4.01f, "04", "ticking"}, Case{4, "04", "hurrying"}, Case{0, "00", "still"}}) {
        constexpr float totalSeconds = 10;
        pool->OnTimeUpdate(secondsLeft, totalSeconds);
        EXPECT_EQ(GetTextAt("TimeLine/txtValue"), text);
        EXPECT_EQ(getClockState(), clockState) << secondsLeft << " seconds left";
    }
}

TEST_F(BallPool, CommandShowsTappedBalls) {
    UIBattleBallRecord& command = pool->UiRecord();
    pool->OnMaxRecordChange(2);
    command.AddBall(0, fire);
    command.AddBall(1, water);
    for (const int32_t missingSlot : {5, -1}) command.AddBall(missingSlot, fire);
    app.RunFor(0.5);
    EXPECT_THAT(GetCommand(),
                ElementsAre("Element_Fire", "Element_Water", "empty x", "empty x", "empty x"));

    command.ClearCommand();
    EXPECT_THAT(GetCommand(), ElementsAre("empty", "empty", "empty x", "empty x", "empty x"));
}

TEST_F(BallPool, FifthSlotAppearsForLongCommands) {
    const Node& fifthSlot = FindNode("CommandGroup/Record/Slot4");
    pool->OnMaxRecordChange(2);
    EXPECT_FALSE(fifthSlot.IsActive());

    pool->OnMaxRecordChange(5);
    pool->UiRecord().AddBall(4, fire);
    EXPECT_TRUE(fifthSlot.IsActive());
    EXPECT_THAT(GetCommand(), ElementsAre("empty", "empty", "empty", "empty", "Element_Fire"));

    pool->OnMaxRecordChange(4);
    EXPECT_FALSE(fifthSlot.IsActive());
}

/// A fixture for the combo counter. The number of skills in each command flies to the total, in a
/// cell of its own.
struct ComboTotal : BallPool {
    void AddCombo(int32_t skillCount) {
        game.GetBattle().comboCounter.AddActionCombo(skillCount);
        pool->OnComboChange(skillCount);
    }
    std::string GetTotal() const { return GetTextAt("ComboGroup/txtTotal"); }
    std::size_t CountCells() const {
        constexpr std::size_t templateCount = 1;
        return pool->GetNode().GetAllInChildren<UIComboGroupCell>().size() - templateCount;
    }

    static constexpr double halfOfFlight = 0.1;
};

TEST_F(ComboTotal, GrowsWhenCellsArrive) {
    pool->OnComboChange(0);
    EXPECT_EQ(CountCells(), 0u);

    AddCombo(2);
    app.RunFor(halfOfFlight);
    AddCombo(3);
    EXPECT_EQ(CountCells(), 2u);
    EXPECT_EQ(GetTotal(), "0");

    app.RunFor(1);
    EXPECT_EQ(GetTotal(), "5");
}

TEST_F(ComboTotal, IncludesCellsHiddenInFlight) {
    AddCombo(1);
    app.RunFor(halfOfFlight);
    pool->HideUI();
    pool->ShowUI();
    AddCombo(1);
    EXPECT_EQ(CountCells(), 2u) << "the first cell is still in use";

    app.RunFor(1);
    EXPECT_EQ(GetTotal(), "2");
    EXPECT_EQ(FindNode("ComboGroup/txtTotal").transform.Scale(), Vector3(1))
        << "the total has stopped shaking";

    for (int i = 0; i < 2; ++i) AddCombo(1);
    EXPECT_EQ(CountCells(), 2u) << "both cells can be reused";
}

TEST_F(BallPool, FeverEffectsMatchFeverState) {
    BattleFeverMgr& fever = game.GetBattle().feverMgr;
    const auto getActiveEffects = [&] {
        std::vector<std::string> names;
        for (const char* const path : {"CommandGroup/FeverGroup/FireFever/FeverFullGlow",
                                       "CommandGroup/FeverGroup/FireFever/FeverActiveGlow",
                                       "FeverActiveGroup", "FeverOverlay"}) {
            if (FindNode(path).IsActive()) names.push_back(FindNode(path).Name());
        }
        return names;
    };
    pool->OnFeverUpdate(99);
    EXPECT_THAT(getActiveEffects(), ElementsAre());

    fever.ChangeFeverValue(100);
    pool->OnFeverUpdate(100);
    EXPECT_THAT(getActiveEffects(), ElementsAre("FeverFullGlow"));

    fever.ActiveFever();
    pool->ActiveFever(true);
    pool->OnFeverUpdate(100);
    EXPECT_THAT(getActiveEffects(),
                ElementsAre("FeverActiveGlow", "FeverActiveGroup", "FeverOverlay"));

    pool->ActiveFever(false);
    app.RunFor(0.4);
    EXPECT_THAT(getActiveEffects(), ElementsAre());
}

TEST_F(BallPool, FeverFlashesFasterInItsSecondHalf) {
    const auto& overlay = *FindNode("FeverOverlay").Get<host::Image>();
    const auto countFlashes = [&](float feverValue) {
        int count = 0;
        bool wasYellow = true;
        for (int frame = 0; frame < 48; ++frame) {
            // During a fever, both are called in each frame.
            pool->ActiveFever(true);
            pool->OnFeverUpdate(feverValue);
            app.AdvanceFrame(0.05);
            const bool isYellow = overlay.GetColor().g > 0.6f;
            count += isYellow && !wasYellow;
            wasYellow = isYellow;
        }
        return count;
    };
    EXPECT_EQ(countFlashes(51), 2);
    EXPECT_GE(countFlashes(50), 4);
}

/// A fixture that shows the combo counter and the notification of a skill.
struct BallPoolTexts : BallPool {
    BallPoolTexts() {
        game.GetBattle().comboCounter.AddActionCombo(88);
        pool->OnComboChange(88);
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

TEST_F(BallPoolTexts, FeverAnnouncementOverlapsNothing) {
    ASSERT_EQ(GetTextAt("ComboGroup/txtTotal"), "88");
    const Rect otherAreas[] = {GetTextArea("ComboGroup/txtTotal"), GetNotificationArea()};
    pool->ActiveFever(true);
    for (int frame = 1; frame <= 42; ++frame) {
        app.AdvanceFrame();
        for (const Rect& other : otherAreas) {
            const Vector2 overlap = GetTextArea("FeverActiveGroup/Word").Intersect(other).Size();
            EXPECT_EQ(overlap.x * overlap.y, 0) << "frame " << frame;
        }
    }
}

TEST_F(BallPoolTexts, LongestComboLabelFitsBesideNotification) {
    Service<LanguageMgr>().setLanguage(LanguageMgr::LanguageType::LANG_Vietnamese);
    constexpr float outline = 4;
    EXPECT_LT(GetTextArea("ComboGroup/Image").max.x + outline, GetNotificationArea().min.x);
}

/// A fixture that shows the progress of a QTE, as calculated by the battle rules.
struct QteRequirement : BallPool {
    QteRequirement() { pool->ChangeDisplay(UIBallPool::DisplayType::QTE); }

    /// Shows the progress after the given balls have been tapped. `start` is the state of the QTE
    /// at its start.
    template <class Handler>
    void TapBalls(const Handler& start, std::initializer_list<int32_t> balls) {
        Handler handler = start;
        constexpr float timeLeft = 1;
        for (const int32_t ball : balls) handler.OnBallClick(ball, timeLeft);
        pool->UiQTERequirement().RefreshProgress(handler);
    }
    std::vector<std::string> GetBallCounts() const {
        std::vector<std::string> counts;
        const Node& row = FindNode("CommandGroup/QTERequirement/BallCountGroup/Containner");
        for (int i = 0; i < row.ChildCount(); ++i) {
            const Node& cell = row.Child(i);
            if (!cell.IsActive()) continue;
            counts.push_back(cell.Find("icon")->Get<host::Image>()->GetSprite()->Name() + " " +
                             cell.Find("Count/UIText")->Get<host::Text>()->GetText());
        }
        return counts;
    }
    std::vector<std::string> GetRequiredCommand() const {
        return GetBallIcons("CommandGroup/QTERequirement/CommandCountGroup/Containner", "",
                            "Cross");
    }
    const BattleQTEData& GetQteData(int32_t id) const {
        return Service<StaticDataContainer>().GetBattleQTEData()[id];
    }

    /// IDs of QTEs, named after what the player must tap.
    static constexpr int32_t anyNineBalls = 1, fireAndWaterBalls = 2, fixedCommand = 4,
                             anyCommand = 5;
};

TEST_F(QteRequirement, CountsDownBallsOfEachColour) {
    pool->ShowQTECondition(fireAndWaterBalls);
    EXPECT_EQ(GetTextAt("CommandGroup/FeverGroup/LabelGroup/QTE/Label"), "Tap the right orbs!");
    EXPECT_THAT(GetBallCounts(), ElementsAre("Element_Fire x2", "Element_Water x2"));

    TapBalls(BattleQTEBallHandler(GetQteData(fireAndWaterBalls)), {fire, fire, fire, fire, water});
    EXPECT_THAT(GetBallCounts(), ElementsAre("Element_Fire x0", "Element_Water x1"));
}

TEST_F(QteRequirement, CountsDownBallsOfAnyColour) {
    pool->ShowQTECondition(anyNineBalls);
    EXPECT_THAT(GetBallCounts(), ElementsAre("command_bar_f x9"));

    TapBalls(BattleQTETotalHitHandler(GetQteData(anyNineBalls)), {fire, ad});
    EXPECT_THAT(GetBallCounts(), ElementsAre("command_bar_f x7"));
}

TEST_F(QteRequirement, UnknownQteRequiresNothing) {
    pool->ShowQTECondition(anyNineBalls);
    constexpr int32_t unknownQte = 99;
    pool->ShowQTECondition(unknownQte);
    EXPECT_THAT(GetBallCounts(), ElementsAre());
}

TEST_F(QteRequirement, AnyNumberOfColoursFitsTheFrame) {
    const Node& frame = FindNode("CommandGroup/QTERequirement");
    const Node& row = *frame.Find("BallCountGroup/Containner");
    BattleQTEData qteData = GetQteData(fireAndWaterBalls);
    for (const int32_t ball : {wood, ground, ad}) {
        qteData.condition.push_back({ball, 4});
        pool->UiQTERequirement().InitQTE(qteData);
        app.AdvanceFrame();
        constexpr float tolerance = 0.01f;
        EXPECT_GE(ScreenBounds(row.Child(0)).min.x, ScreenBounds(frame).min.x - tolerance);
        EXPECT_LE(ScreenBounds(row.Child(row.ChildCount() - 1)).max.x,
                  ScreenBounds(frame).max.x + tolerance);
        EXPECT_EQ(GetBallCounts().size(), qteData.condition.size());
    }
}

TEST_F(QteRequirement, FixedCommandMarksCorrectAndWrongBalls) {
    const auto& commands = Service<StaticDataContainer>().GetCommandData();
    const BattleQTECommandHandler qte(GetQteData(fixedCommand), commands);
    const auto command = ElementsAre("Element_Fire", "Element_ad", "Element_ad", "Element_Fire");
    pool->ShowQTECondition(fixedCommand);
    EXPECT_THAT(GetRequiredCommand(), command);

    // Correct balls turn grey, and wrong ones are crossed out.
    TapBalls(qte, {fire, wood, ground});
    EXPECT_THAT(GetRequiredCommand(),
                ElementsAre("Element_Fire_g", "Element_Wood x", "Element_Soil x", "Element_Fire"));

    TapBalls(qte, {fire, wood, ground, water});
    EXPECT_THAT(GetRequiredCommand(), command) << "the next attempt begins";
}

TEST_F(QteRequirement, AnyCommandShowsTappedBalls) {
    // The requirement replaces that of an earlier QTE.
    pool->ShowQTECondition(fixedCommand);
    pool->ShowQTECondition(anyCommand);
    const BattleSkillDetectMgr detection(arena.data, arena.setup.playerData);
    TapBalls(BattleQTEComboHandler(GetQteData(anyCommand), detection), {ap});
    EXPECT_THAT(GetRequiredCommand(),
                ElementsAre("Element_ap", "command_bar_f", "command_bar_f", "command_bar_f"));
}

/// A fixture for the bar that shows the remaining time of an input phase.
struct TimeGauge : BallPool {
    TimeGauge() { gauge.Reset(); }
    void ShowTime(float secondsLeft) {
        constexpr float totalSeconds = 10;
        gauge.SetValue(secondsLeft, totalSeconds);
    }

    const Node& node = host::CreateFromTemplate("Prefab/Battle/TimeGauge", &canvas);
    BattleTimerGUI& gauge = *node.Get<BattleTimerGUI>();
};

TEST_F(TimeGauge, CountsDownLastThreeSeconds) {
    // Returns the visible digit and its size.
    const auto getDigitAt = [&](float secondsLeft) {
        ShowTime(secondsLeft);
        const Node& digit = *node.Find("Counter");
        const std::string name = digit.Get<host::Image>()->GetSprite()->Name();
        const float percent = 100 * digit.transform.Scale().x;
        return digit.IsActive() ? Format("{0} at {1:0}%", name, percent) : "none";
    };
    EXPECT_EQ(getDigitAt(3.1f), "none");
    EXPECT_EQ(getDigitAt(2.9f), "Count3 at 50%");
    EXPECT_EQ(getDigitAt(2.5f), "Count3 at 100%");
    EXPECT_EQ(getDigitAt(1.9f), "Count2 at 50%");
    EXPECT_EQ(getDigitAt(0.5f), "Count1 at 100%");
    EXPECT_EQ(node.Find("Slider")->Get<host::Slider>()->Value(), 0.05f);
    EXPECT_THAT(getDigitAt(2.5f), testing::StartsWith("Count1")) << "it never counts up";

    gauge.Reset();
    EXPECT_FALSE(node.Find("Counter")->IsActive());
}

TEST_F(TimeGauge, FlashesInLastThreeSeconds) {
    const auto& highlight = *node.Find("HighLight")->Get<host::CanvasGroup>();
    ShowTime(2.5f);
    constexpr double halfOfFlash = 0.25;
    app.RunFor(halfOfFlash);
    EXPECT_GT(highlight.Alpha(), 0.8f);
    app.RunFor(halfOfFlash);
    EXPECT_LT(highlight.Alpha(), 0.2f);

    gauge.Reset();
    EXPECT_FALSE(highlight.GetNode().IsActive());
}

struct ComboPanel : BallPool {
    const Node& node = host::CreateFromTemplate("Prefab/Battle/ComboCounter", &canvas);
    BattleComboGUI& panel = *node.Get<BattleComboGUI>();
};

TEST_F(ComboPanel, SlidesInAtSecondSkill) {
    const auto& group = *host::RectTransform::Of(node.Find("Bg"));
    panel.SetCombo(1);
    EXPECT_FALSE(node.IsActive());

    panel.SetCombo(2);
    app.RunFor(0.3);
    EXPECT_TRUE(node.IsActive());
    EXPECT_EQ(group.AnchoredPosition().x, -group.Width());
}

TEST_F(ComboPanel, KeepsLastComboUntilItSlidesOut) {
    panel.SetCombo(2);
    panel.SetCombo(3);
    panel.SetCombo(1);
    EXPECT_EQ(node.Find("Bg/UIText")->Get<host::Text>()->GetText(), "3");

    panel.SetCombo(0);
    EXPECT_TRUE(node.IsActive()) << "it is still sliding out";
    app.RunFor(0.2);
    EXPECT_FALSE(node.IsActive());
}

/// A fixture with the icon of a buff that lasts two more turns and has the level -3.
struct BuffIcon : BallPool {
    BuffIcon() {
        constexpr int32_t turns = 2, level = -3;
        item.Init("UI_Battle_Icon_Buff_Shield", turns, level);
    }

    const Node& node = host::CreateFromTemplate("Prefab/Battle/BuffState", &canvas);
    BuffStateItem& item = *node.Get<BuffStateItem>();
};

TEST_F(BuffIcon, ShowsPositiveLevelAtTopAndNegativeAtBottom) {
    const auto getLevel = [&](std::string_view name) {
        const Node& text = *node.Find(name);
        return text.IsActive() ? text.Get<host::Text>()->GetText() : "none";
    };
    EXPECT_EQ(getLevel("txtLvTop"), "none");
    EXPECT_EQ(getLevel("txtLvBot"), "3");

    item.ChangeLv(2);
    EXPECT_EQ(getLevel("txtLvTop"), "2");
    EXPECT_EQ(getLevel("txtLvBot"), "none");

    item.SetLevelVisible(false);
    item.ChangeLv(2);
    EXPECT_EQ(getLevel("txtLvTop"), "none");
    EXPECT_EQ(getLevel("txtLvBot"), "none");
}

TEST_F(BuffIcon, FlashesInLastTurn) {
    const auto& icon = *node.Get<host::Image>();
    EXPECT_EQ(icon.GetSprite()->Name(), "UI_Battle_Icon_Buff_Shield");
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
