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
    float GetFill(std::string_view path) const {
        return FindNode(path).Find("Slider/Fill")->Get<host::Image>()->FillAmount();
    }
    /// Returns the sprite name of each ball, or an empty string if the ball is hidden. Appends " x"
    /// if it is crossed out.
    std::vector<std::string> GetBallIcons(std::string_view path, std::string_view icon,
                                          std::string_view cross) const {
        std::vector<std::string> balls;
        const Node& row = FindNode(path);
        for (int i = 0; i < row.ChildCount(); ++i) {
            const Node& ball = icon.empty() ? row.Child(i) : *row.Child(i).Find(icon);
            const auto& sprite = ball.Get<host::Image>()->GetSprite();
            balls.push_back((ball.IsActive() && sprite ? sprite->Name() : "") +
                            (row.Child(i).Find(cross)->IsActive() ? " x" : ""));
        }
        return balls;
    }

    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    HeadlessUI display{ticks};
    HeadlessServices services;
    Arena arena;
    MainGameMgr& game = MainGameMgr::Instance();
    UIBallPool* pool;
};

TEST_F(BallPool, MetersAnimateToTheirValues) {
    pool->ChangeDisplay(UIBallPool::DisplayType::QTE);
    pool->OnQTEUpdate(2, 0);
    app.RunFor(1);
    EXPECT_EQ(GetFill("CommandGroup/FeverGroup/FireQTE"), 0) << "the QTE has no required balls";
    pool->OnQTEUpdate(2, 4);
    app.AdvanceFrame(0.05);
    EXPECT_FLOAT_EQ(GetFill("CommandGroup/FeverGroup/FireQTE"), 0.25f);
    app.RunFor(2);
    EXPECT_EQ(GetFill("CommandGroup/FeverGroup/FireQTE"), 0.5f);
    EXPECT_EQ(GetTextAt("CommandGroup/FeverGroup/FireQTE/txtValue"), "x2");

    pool->OnFeverUpdate(57.6f);
    EXPECT_EQ(GetTextAt("CommandGroup/FeverGroup/FireFever/txtValue"), "58%");

    const auto& clock = *FindNode("TimeLine/Clock").Get<host::Animator>();
    struct {
        float left;
        const char* text;
        float playing, idx;
    } const cases[] = {{10, "10", 0, 0},    {9.6f, "10", 1, 0}, {5.2f, "05", 1, 0},
                       {4.01f, "04", 1, 0}, {4, "04", 1, 1},    {0, "00", 0, 1}};
    for (const auto& testCase : cases) {
        pool->OnTimeUpdate(testCase.left, 10);
        EXPECT_EQ(GetTextAt("TimeLine/txtValue"), testCase.text);
        EXPECT_EQ(clock.GetParameter("playing"), testCase.playing) << testCase.left;
        EXPECT_EQ(clock.GetParameter("idx"), testCase.idx) << testCase.left;
    }
}

TEST_F(BallPool, CommandRecordShowsTappedBalls) {
    const auto getRecordIcons = [&] {
        return GetBallIcons("CommandGroup/Record", "icon", "imgCross");
    };
    UIBattleBallRecord& record = pool->UiRecord();
    pool->OnMaxRecordChange(2);
    record.AddBall(0, 1);
    record.AddBall(1, 4);
    for (const int32_t services : {5, -1}) record.AddBall(services, 1);
    app.RunFor(0.5);
    const Node& fifthSlot = FindNode("CommandGroup/Record/Slot4");
    EXPECT_THAT(getRecordIcons(), ElementsAre("Element_Fire", "Element_Water", " x", " x", " x"));
    EXPECT_FALSE(fifthSlot.IsActive());
    record.ClearCommand();
    EXPECT_THAT(getRecordIcons(), ElementsAre("", "", " x", " x", " x"));
    pool->OnMaxRecordChange(5);
    record.AddBall(4, 1);
    EXPECT_THAT(getRecordIcons(), ElementsAre("", "", "", "", "Element_Fire"));
    EXPECT_TRUE(fifthSlot.IsActive());
    pool->OnMaxRecordChange(4);
    EXPECT_FALSE(fifthSlot.IsActive());
}

TEST_F(BallPool, ComboIncrementsFlyToTheTotal) {
    auto& combos = game.GetBattle().comboCounter;
    const auto addCombo = [&](int32_t skills) {
        combos.AddActionCombo(skills);
        pool->OnComboChange(skills);
    };
    const auto cells = [&] { return pool->GetNode().GetAllInChildren<UIComboGroupCell>().size(); };
    pool->OnComboChange(0);
    EXPECT_EQ(cells(), 1u) << "only the template";
    addCombo(2);
    app.RunFor(0.1);
    addCombo(3);
    EXPECT_EQ(GetTextAt("ComboGroup/txtTotal"), "0");
    app.RunFor(1);
    EXPECT_EQ(GetTextAt("ComboGroup/txtTotal"), "5");
    EXPECT_EQ(cells(), 3u);

    // An increment that is still flying when the panel is hidden is counted, and the next one
    // doesn't reuse its cell.
    addCombo(1);
    app.RunFor(0.1);
    pool->HideUI();
    pool->ShowUI();
    addCombo(1);
    addCombo(1);
    EXPECT_EQ(cells(), 4u);
    app.RunFor(1);
    EXPECT_EQ(GetTextAt("ComboGroup/txtTotal"), "8");
    for (int i = 0; i < 3; ++i) addCombo(1);
    EXPECT_EQ(cells(), 4u);
    EXPECT_EQ(FindNode("ComboGroup/txtTotal").transform.Scale(), Vector3(1));
}

TEST_F(BallPool, FeverEffectsMatchFeverState) {
    BattleFeverMgr& fever = game.GetBattle().feverMgr;
    const std::string meter = "CommandGroup/FeverGroup/FireFever/";
    const auto getActiveEffects = [&] {
        return std::vector{FindNode(meter + "FeverFullGlow").IsActive(),
                           FindNode(meter + "FeverActiveGlow").IsActive(),
                           FindNode("FeverActiveGroup").IsActive(),
                           FindNode("FeverOverlay").IsActive()};
    };
    const auto show = [&](float value) {
        pool->ActiveFever(fever.State() == BattleFeverMgr::FeverState::Active);
        pool->OnFeverUpdate(value);
    };
    show(99);
    EXPECT_THAT(getActiveEffects(), ElementsAre(false, false, false, false));
    fever.ChangeFeverValue(100);
    show(100);
    EXPECT_THAT(getActiveEffects(), ElementsAre(true, false, false, false));
    fever.ActiveFever();
    show(100);
    EXPECT_THAT(getActiveEffects(), ElementsAre(false, true, true, true));

    const auto& overlay = *FindNode("FeverOverlay").Get<host::Image>();
    const auto countFlashes = [&](float value) {
        int count = 0;
        bool wasYellow = true;
        for (int i = 0; i < 48; ++i) {
            show(value);
            app.AdvanceFrame(0.05);
            const bool isYellow = overlay.GetColor().g > 0.6f;
            count += isYellow && !wasYellow;
            wasYellow = isYellow;
        }
        return count;
    };
    EXPECT_EQ(countFlashes(51), 2);
    EXPECT_GE(countFlashes(50), 4);
    pool->ActiveFever(false);
    app.RunFor(0.4);
    EXPECT_THAT(getActiveEffects(), ElementsAre(false, false, false, false));
}

TEST_F(BallPool, FeverAnnouncementOverlapsNothing) {
    game.GetBattle().comboCounter.AddActionCombo(88);
    pool->OnComboChange(88);
    pool->OnBuffAdded(Service<StaticDataContainer>().SkillData()[1].id);
    app.RunFor(1);
    pool->ActiveFever(true);
    const auto getScreenArea = [&](std::string_view path, Vector2 size) {
        const auto& rect = *host::RectTransform::Of(&FindNode(path));
        const Vector2 center = rect.GetRect().Center();
        return Rect{rect.LocalToScreen(center - size / 2.0f),
                    rect.LocalToScreen(center + size / 2.0f)};
    };
    const auto getTextArea = [&](std::string_view path) {
        const auto& text = *FindNode(path).Get<host::Text>();
        constexpr float capitalHeight = 0.75f;
        return getScreenArea(path, {text.PreferredWidth(), capitalHeight * text.FontSize()});
    };
    const Rect combo = getTextArea("ComboGroup/txtTotal");
    const Rect notification =
        getScreenArea("BuffTip/1", host::RectTransform::Of(&FindNode("BuffTip/1"))->Size());
    EXPECT_EQ(GetTextAt("ComboGroup/txtTotal"), "88");
    for (int i = 0; i < 42; ++i) {
        app.AdvanceFrame();
        const Rect announcement = getTextArea("FeverActiveGroup/Word");
        for (const Rect& other : {combo, notification}) {
            const Rect intersection = announcement.Intersect(other);
            EXPECT_TRUE(intersection.Width() <= 0 || intersection.Height() <= 0) << "frame " << i;
        }
    }
    Service<LanguageMgr>().setLanguage(LanguageMgr::LanguageType::LANG_Vietnamese);
    constexpr float outline = 4;
    EXPECT_LT(getTextArea("ComboGroup/Image").max.x + outline, notification.min.x)
        << "the longest translation must fit, too";
}

/// A fixture that shows the progress of a QTE, as calculated by the battle rules.
struct QteTest : BallPool {
    QteTest() { pool->ChangeDisplay(UIBallPool::DisplayType::QTE); }

    template <class Handler>
    void TapBalls(const Handler& start, std::initializer_list<int32_t> balls) {
        Handler handler = start;
        for (const int32_t ball : balls) handler.OnBallClick(ball, 1);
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
    std::vector<std::string> Command() const {
        return GetBallIcons("CommandGroup/QTERequirement/CommandCountGroup/Containner", "",
                            "Cross");
    }
    const BattleQTEData& GetQteData(int32_t id) const {
        return Service<StaticDataContainer>().GetBattleQTEData()[id];
    }
};

TEST_F(QteTest, BallsAreCountedDown) {
    pool->ShowQTECondition(2);
    EXPECT_EQ(GetTextAt("CommandGroup/FeverGroup/LabelGroup/QTE/Label"), "Tap the right orbs!");
    EXPECT_THAT(GetBallCounts(), ElementsAre("Element_Fire x2", "Element_Water x2"));
    TapBalls(BattleQTEBallHandler(GetQteData(2)), {1, 1, 1, 1, 4});
    EXPECT_THAT(GetBallCounts(), ElementsAre("Element_Fire x0", "Element_Water x1"));
    pool->ShowQTECondition(1);
    EXPECT_THAT(GetBallCounts(), ElementsAre("command_bar_f x9"));
    TapBalls(BattleQTETotalHitHandler(GetQteData(1)), {1, 5});
    EXPECT_THAT(GetBallCounts(), ElementsAre("command_bar_f x7"));
    pool->ShowQTECondition(99);
    EXPECT_THAT(GetBallCounts(), ElementsAre()) << "the QTE doesn't exist";
}

TEST_F(QteTest, AnyNumberOfColoursFitsTheFrame) {
    const std::string frame = "CommandGroup/QTERequirement";
    BattleQTEData qteData = GetQteData(2);
    for (const int32_t ball : {2, 3, 5}) {
        qteData.condition.push_back({ball, 4});
        pool->UiQTERequirement().InitQTE(qteData);
        app.AdvanceFrame();
        const Node& row = FindNode(frame + "/BallCountGroup/Containner");
        constexpr float tolerance = 0.01f;
        EXPECT_GE(ScreenBounds(row.Child(0)).min.x,
                  ScreenBounds(FindNode(frame)).min.x - tolerance);
        EXPECT_LE(ScreenBounds(row.Child(row.ChildCount() - 1)).max.x,
                  ScreenBounds(FindNode(frame)).max.x + tolerance);
        EXPECT_EQ(GetBallCounts().size(), qteData.condition.size());
    }
}

TEST_F(QteTest, CommandsMarkCorrectAndWrongBalls) {
    const auto& commands = Service<StaticDataContainer>().GetCommandData();
    const BattleQTECommandHandler handler(GetQteData(4), commands);
    const auto command = ElementsAre("Element_Fire", "Element_ad", "Element_ad", "Element_Fire");
    pool->ShowQTECondition(4);
    EXPECT_THAT(Command(), command);
    TapBalls(handler, {1, 2, 3});
    EXPECT_THAT(Command(),
                ElementsAre("Element_Fire_g", "Element_Wood x", "Element_Soil x", "Element_Fire"));
    TapBalls(handler, {1, 2, 3, 4});
    EXPECT_THAT(Command(), command);

    pool->ShowQTECondition(5);
    const BattleSkillDetectMgr detection(arena.data, arena.setup.playerData);
    TapBalls(BattleQTEComboHandler(GetQteData(5), detection), {6});
    EXPECT_THAT(Command(),
                ElementsAre("Element_ap", "command_bar_f", "command_bar_f", "command_bar_f"));
}

TEST_F(BallPool, TimeGaugeShowsFinalCountdown) {
    Node& node = host::CreateFromTemplate("Prefab/Battle/TimeGauge", &canvas);
    auto& gauge = *node.Get<BattleTimerGUI>();
    const Node& digit = *node.Find("Counter");
    const auto state = [&](float left) {
        gauge.SetValue(left, 10);
        const std::string name = digit.Get<host::Image>()->GetSprite()->Name();
        return digit.IsActive() ? Format("{0} {1:0.0}", name, digit.transform.Scale().x) : "";
    };
    gauge.Reset();
    EXPECT_EQ(state(3.1f), "");
    EXPECT_EQ(state(2.9f), "Count3 0.5");
    EXPECT_EQ(state(2.5f), "Count3 1.0");
    EXPECT_EQ(state(1.9f), "Count2 0.5");
    EXPECT_EQ(state(0.5f), "Count1 1.0");
    EXPECT_EQ(node.Find("Slider")->Get<host::Slider>()->Value(), 0.05f);
    // The gauge never goes back up.
    EXPECT_EQ(state(2.5f).substr(0, 6), "Count1");

    const auto& highlight = *node.Find("HighLight")->Get<host::CanvasGroup>();
    app.RunFor(0.25);
    EXPECT_GT(highlight.Alpha(), 0.8f);
    app.RunFor(0.25);
    EXPECT_LT(highlight.Alpha(), 0.2f);
    gauge.Reset();
    EXPECT_FALSE(highlight.GetNode().IsActive() || digit.IsActive());
}

TEST_F(BallPool, ComboCounterAppearsAtSecondSkill) {
    Node& node = host::CreateFromTemplate("Prefab/Battle/ComboCounter", &canvas);
    auto& counter = *node.Get<BattleComboGUI>();
    const auto& group = *host::RectTransform::Of(node.Find("Bg"));
    counter.SetCombo(1);
    EXPECT_FALSE(node.IsActive());
    counter.SetCombo(2);
    app.RunFor(0.3);
    EXPECT_TRUE(node.IsActive());
    EXPECT_EQ(group.AnchoredPosition().x, -group.Width());
    counter.SetCombo(3);
    counter.SetCombo(1);
    EXPECT_EQ(node.Find("Bg/UIText")->Get<host::Text>()->GetText(), "3");
    counter.SetCombo(0);
    EXPECT_TRUE(node.IsActive());
    app.RunFor(0.2);
    EXPECT_FALSE(node.IsActive());
}

TEST_F(BallPool, BuffIconFlashesInLastRound) {
    Node& node = host::CreateFromTemplate("Prefab/Battle/BuffState", &canvas);
    auto& item = *node.Get<BuffStateItem>();
    const auto& icon = *node.Get<host::Image>();
    const auto levels = [&] {
        std::string levels;
        for (const char* const name : {"txtLvTop", "txtLvBot"}) {
            const Node& text = *node.Find(name);
            levels += text.IsActive() ? text.Get<host::Text>()->GetText() : "-";
        }
        return levels;
    };
    item.Init("UI_Battle_Icon_Buff_Shield", 2, -3);
    EXPECT_EQ(icon.GetSprite()->Name(), "UI_Battle_Icon_Buff_Shield");
    EXPECT_EQ(levels(), "-3");
    app.RunFor(0.5);
    EXPECT_EQ(icon.GetColor().a, 1);
    item.ChangeLv(2);
    EXPECT_EQ(levels(), "2-");
    item.SetRemainingTurns(1);
    app.RunFor(0.7);
    EXPECT_NEAR(icon.GetColor().a, 0.3f, 0.05f);
    app.RunFor(0.7);
    EXPECT_NEAR(icon.GetColor().a, 1, 0.05f);
    item.SetLevelVisible(false);
    item.ChangeLv(2);
    EXPECT_EQ(levels(), "--");
}

}  // namespace
}  // namespace ruvo
