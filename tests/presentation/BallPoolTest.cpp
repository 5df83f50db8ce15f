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
struct BallPool : host::Interface {
    BallPool() {
        RegisterComponents();
        RegisterWaitingComponents();
        LoadGameData();
        arena.Fill();
        game.Init(arena.setup, {stage, display, outside});
        pool = host::CreateFromTemplate("Prefab/Battle/BallPoolUI", &canvas).Get<UIBallPool>();
        pool->ShowUI();
    }
    Node& At(std::string_view path) const { return *pool->GetNode().Find(path); }
    std::string TextAt(std::string_view path) const {
        return At(path).Get<host::Text>()->GetText();
    }
    float BarAt(std::string_view path) const {
        return At(path).Find("Slider/Fill")->Get<host::Image>()->FillAmount();
    }
    /// Returns the sprite name of each ball, or an empty string if the ball is hidden. Appends " x"
    /// if it is crossed out.
    std::vector<std::string> Balls(std::string_view path, std::string_view icon,
                                   std::string_view cross) const {
        std::vector<std::string> balls;
        const Node& row = At(path);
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
    HeadlessServices outside;
    Arena arena;
    MainGameMgr& game = MainGameMgr::Instance();
    UIBallPool* pool;
};

TEST_F(BallPool, MetersAnimateToTheirValues) {
    pool->ChangeDisplay(UIBallPool::DisplayType::QTE);
    pool->OnQTEUpdate(2, 0);
    app.RunFor(1);
    EXPECT_EQ(BarAt("CommandGroup/FeverGroup/FireQTE"), 0) << "the QTE has no required balls";
    pool->OnQTEUpdate(2, 4);
    app.AdvanceFrame(0.05);
    EXPECT_FLOAT_EQ(BarAt("CommandGroup/FeverGroup/FireQTE"), 0.25f);
    app.RunFor(2);
    EXPECT_EQ(BarAt("CommandGroup/FeverGroup/FireQTE"), 0.5f);
    EXPECT_EQ(TextAt("CommandGroup/FeverGroup/FireQTE/txtValue"), "x2");

    pool->OnFeverUpdate(57.6f);
    EXPECT_EQ(TextAt("CommandGroup/FeverGroup/FireFever/txtValue"), "58%");

    const auto& clock = *At("TimeLine/Clock").Get<host::Animator>();
    struct {
        float left;
        const char* text;
        float playing, idx;
    } const moments[] = {{10, "10", 0, 0},    {9.6f, "10", 1, 0}, {5.2f, "05", 1, 0},
                         {4.01f, "04", 1, 0}, {4, "04", 1, 1},    {0, "00", 0, 1}};
    for (const auto& moment : moments) {
        pool->OnTimeUpdate(moment.left, 10);
        EXPECT_EQ(TextAt("TimeLine/txtValue"), moment.text);
        EXPECT_EQ(clock.GetParameter("playing"), moment.playing) << moment.left;
        EXPECT_EQ(clock.GetParameter("idx"), moment.idx) << moment.left;
    }
}

TEST_F(BallPool, TheRecordShowsTheCommand) {
    const auto shown = [&] { return Balls("CommandGroup/Record", "icon", "imgCross"); };
    UIBattleBallRecord& record = pool->UiRecord();
    pool->OnMaxRecordChange(2);
    record.Add(0, 1);
    record.Add(1, 4);
    for (const int32_t outside : {5, -1}) record.Add(outside, 1);
    app.RunFor(0.5);
    const Node& fifth = At("CommandGroup/Record/Slot4");
    EXPECT_THAT(shown(), ElementsAre("Element_Fire", "Element_Water", " x", " x", " x"));
    EXPECT_FALSE(fifth.IsActive());
    record.ClearCommand();
    EXPECT_THAT(shown(), ElementsAre("", "", " x", " x", " x"));
    pool->OnMaxRecordChange(5);
    record.Add(4, 1);
    EXPECT_THAT(shown(), ElementsAre("", "", "", "", "Element_Fire"));
    EXPECT_TRUE(fifth.IsActive());
    pool->OnMaxRecordChange(4);
    EXPECT_FALSE(fifth.IsActive());
}

TEST_F(BallPool, ComboIncrementsFlyToTheTotal) {
    auto& combos = game.GetBattle().combos;
    const auto fire = [&](int32_t skills) {
        combos.AddActionCombo(skills);
        pool->OnComboChange(skills);
    };
    const auto cells = [&] { return pool->GetNode().GetAllInChildren<UIComboGroupCell>().size(); };
    pool->OnComboChange(0);
    EXPECT_EQ(cells(), 1u) << "only the template";
    fire(2);
    app.RunFor(0.1);
    fire(3);
    EXPECT_EQ(TextAt("ComboGroup/txtTotal"), "0");
    app.RunFor(1);
    EXPECT_EQ(TextAt("ComboGroup/txtTotal"), "5");
    EXPECT_EQ(cells(), 3u);

    // An increment that is still flying when the panel is hidden is counted, and the next one
    // doesn't reuse its cell.
    fire(1);
    app.RunFor(0.1);
    pool->HideUI();
    pool->ShowUI();
    fire(1);
    fire(1);
    EXPECT_EQ(cells(), 4u);
    app.RunFor(1);
    EXPECT_EQ(TextAt("ComboGroup/txtTotal"), "8");
    for (int i = 0; i < 3; ++i) fire(1);
    EXPECT_EQ(cells(), 4u);
    EXPECT_EQ(At("ComboGroup/txtTotal").transform.Scale(), Vector3(1));
}

TEST_F(BallPool, FeverEffectsFollowItsState) {
    BattleFeverMgr& fever = game.GetBattle().feverMgr;
    const std::string meter = "CommandGroup/FeverGroup/FireFever/";
    const auto lights = [&] {
        return std::vector{At(meter + "FeverFullGlow").IsActive(),
                           At(meter + "FeverActiveGlow").IsActive(),
                           At("FeverActiveGroup").IsActive(), At("FeverOverlay").IsActive()};
    };
    const auto show = [&](float value) {
        pool->ActiveFever(fever.State() == BattleFeverMgr::FeverState::Active);
        pool->OnFeverUpdate(value);
    };
    show(99);
    EXPECT_THAT(lights(), ElementsAre(false, false, false, false));
    fever.ChangeFeverValue(100);
    show(100);
    EXPECT_THAT(lights(), ElementsAre(true, false, false, false));
    fever.ActiveFever();
    show(100);
    EXPECT_THAT(lights(), ElementsAre(false, true, true, true));

    const auto& overlay = *At("FeverOverlay").Get<host::Image>();
    const auto flashes = [&](float value) {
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
    EXPECT_EQ(flashes(51), 2);
    EXPECT_GE(flashes(50), 4);
    pool->ActiveFever(false);
    app.RunFor(0.4);
    EXPECT_THAT(lights(), ElementsAre(false, false, false, false));
}

TEST_F(BallPool, FeverAnnouncementOverlapsNothing) {
    game.GetBattle().combos.AddActionCombo(88);
    pool->OnComboChange(88);
    pool->OnBuffAdded(Service<StaticDataContainer>().SkillData()[1].id);
    app.RunFor(1);
    pool->ActiveFever(true);
    const auto roomOf = [&](std::string_view path, Vector2 size) {
        const auto& rect = *host::RectTransform::Of(&At(path));
        const Vector2 middle = rect.GetRect().Center();
        return Rect{rect.ToScreen(middle - size / 2.0f), rect.ToScreen(middle + size / 2.0f)};
    };
    const auto textAt = [&](std::string_view path) {
        const auto& text = *At(path).Get<host::Text>();
        constexpr float capital = 0.75f;
        return roomOf(path, {text.PreferredWidth(), capital * text.FontSize()});
    };
    const Rect combo = textAt("ComboGroup/txtTotal");
    const Rect tip = roomOf("BuffTip/1", host::RectTransform::Of(&At("BuffTip/1"))->Size());
    EXPECT_EQ(TextAt("ComboGroup/txtTotal"), "88");
    for (int i = 0; i < 42; ++i) {
        app.AdvanceFrame();
        const Rect word = textAt("FeverActiveGroup/Word");
        for (const Rect& other : {combo, tip}) {
            const Rect both = word.Intersect(other);
            EXPECT_TRUE(both.Width() <= 0 || both.Height() <= 0) << "frame " << i;
        }
    }
    Service<LanguageMgr>().setLanguage(LanguageMgr::LanguageType::LANG_Vietnamese);
    constexpr float outline = 4;
    EXPECT_LT(textAt("ComboGroup/Image").max.x + outline, tip.min.x)
        << "the longest translation must fit, too";
}

/// A fixture that shows the progress of a QTE, as calculated by the battle rules.
struct QteTest : BallPool {
    QteTest() { pool->ChangeDisplay(UIBallPool::DisplayType::QTE); }

    template <class Handler>
    void Tap(const Handler& start, std::initializer_list<int32_t> balls) {
        Handler handler = start;
        for (const int32_t ball : balls) handler.OnBallClick(ball, 1);
        pool->UiQTERequirement().RefreshProgress(handler);
    }
    std::vector<std::string> Counts() const {
        std::vector<std::string> counts;
        const Node& row = At("CommandGroup/QTERequirement/BallCountGroup/Containner");
        for (int i = 0; i < row.ChildCount(); ++i) {
            const Node& cell = row.Child(i);
            if (!cell.IsActive()) continue;
            counts.push_back(cell.Find("icon")->Get<host::Image>()->GetSprite()->Name() + " " +
                             cell.Find("Count/UIText")->Get<host::Text>()->GetText());
        }
        return counts;
    }
    std::vector<std::string> Command() const {
        return Balls("CommandGroup/QTERequirement/CommandCountGroup/Containner", "", "Cross");
    }
    const BattleQTEData& Row(int32_t id) const {
        return Service<StaticDataContainer>().GetBattleQTEData()[id];
    }
};

TEST_F(QteTest, BallsAreCountedDown) {
    pool->ShowQTECondition(2);
    EXPECT_EQ(TextAt("CommandGroup/FeverGroup/LabelGroup/QTE/Label"), "Tap the right orbs!");
    EXPECT_THAT(Counts(), ElementsAre("Element_Fire x2", "Element_Water x2"));
    Tap(BattleQTEBallHandler(Row(2)), {1, 1, 1, 1, 4});
    EXPECT_THAT(Counts(), ElementsAre("Element_Fire x0", "Element_Water x1"));
    pool->ShowQTECondition(1);
    EXPECT_THAT(Counts(), ElementsAre("command_bar_f x9"));
    Tap(BattleQTETotalHitHandler(Row(1)), {1, 5});
    EXPECT_THAT(Counts(), ElementsAre("command_bar_f x7"));
    pool->ShowQTECondition(99);
    EXPECT_THAT(Counts(), ElementsAre()) << "the QTE doesn't exist";
}

TEST_F(QteTest, AnyNumberOfColoursFitsTheFrame) {
    const std::string frame = "CommandGroup/QTERequirement";
    BattleQTEData race = Row(2);
    for (const int32_t ball : {2, 3, 5}) {
        race.condition.push_back({ball, 4});
        pool->UiQTERequirement().InitQTE(race);
        app.AdvanceFrame();
        const Node& row = At(frame + "/BallCountGroup/Containner");
        constexpr float hair = 0.01f;
        EXPECT_GE(ScreenBounds(row.Child(0)).min.x, ScreenBounds(At(frame)).min.x - hair);
        EXPECT_LE(ScreenBounds(row.Child(row.ChildCount() - 1)).max.x,
                  ScreenBounds(At(frame)).max.x + hair);
        EXPECT_EQ(Counts().size(), race.condition.size());
    }
}

TEST_F(QteTest, CommandsMarkCorrectAndWrongBalls) {
    const auto& commands = Service<StaticDataContainer>().GetCommandData();
    const BattleQTECommandHandler handler(Row(4), commands);
    const auto command = ElementsAre("Element_Fire", "Element_ad", "Element_ad", "Element_Fire");
    pool->ShowQTECondition(4);
    EXPECT_THAT(Command(), command);
    Tap(handler, {1, 2, 3});
    EXPECT_THAT(Command(),
                ElementsAre("Element_Fire_g", "Element_Wood x", "Element_Soil x", "Element_Fire"));
    Tap(handler, {1, 2, 3, 4});
    EXPECT_THAT(Command(), command);

    pool->ShowQTECondition(5);
    const BattleSkillDetectMgr detection(arena.data, arena.setup.playerData);
    Tap(BattleQTEComboHandler(Row(5), detection), {6});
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

    const auto& light = *node.Find("HighLight")->Get<host::CanvasGroup>();
    app.RunFor(0.25);
    EXPECT_GT(light.Alpha(), 0.8f);
    app.RunFor(0.25);
    EXPECT_LT(light.Alpha(), 0.2f);
    gauge.Reset();
    EXPECT_FALSE(light.GetNode().IsActive() || digit.IsActive());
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

TEST_F(BallPool, ABuffFlashesInItsLastRound) {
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
    item.SetTurnCount(1);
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
