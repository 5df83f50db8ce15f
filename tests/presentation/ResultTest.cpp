#include <gmock/gmock.h>

#include "app/waiting/Components.h"
#include "battle/hud/BattleResultPopup.h"
#include "battle/hud/waiting/BattleResultLayer.h"
#include "battle/hud/waiting/RuvoDetailBattleResult.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/rows/Creatures.h"
#include "host/device/Sounds.h"
#include "host/objects/ComponentTypes.h"
#include "host/time/Clock.h"
#include "player/model/ProfileManager.h"
#include "tests/ui/Game.h"
#include "tools/gallery/BattleShow.h"
#include "tools/play/battle/HeadlessPartners.h"
#include "ui/env/EnvReplaceMgr.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {
namespace {

using enum Def::GameBattleMode;
using testing::ElementsAre;
using testing::StartsWith;

/// A scene that records which screen it is asked to open.
class PushedScene : public WufScene {
public:
    void onSceneLoaded(const Dictionary& data) override { push = data.Get(kPushUI).value_or(""); }
    std::string push;
};

/// Counts the level-up sounds and the trophy fanfares.
struct Sounds : host::AudioOutput {
    void Play(const std::filesystem::path& file) override {
        levels += file.stem() == "Title_loop";
        fanfares += file.stem() == "PVP_Trophy";
    }
    void PlayMusic(const std::filesystem::path&) override {}
    void StopMusic() override {}
    void SetVolumes(float, float) override {}
    int levels = 0, fanfares = 0;
};

struct Result : Game {
    Result() {
        Json tables =
            ParseJson(host::ReadFile("assets/bundles/staticdata/data.json~").value(), "data.json~");
        tables["exp1"] = {0, 100, 300, 600};
        tables["soundData"][5]["fileName"] = "Title_loop";
        Service<StaticDataContainer>().Load(tables);
        LoadGameData();
        SignIn();
        Service<host::Sounds>().SetOutput(&sounds);
        Service<host::ComponentTypes>().Register<PushedScene>();
        for (const char* name : {"Hall", "Fight"}) {
            Write("Scenes/" + std::string(name) + ".json", R"({"PushedScene": {}})");
            SceneManager::Instance().replaceScene(name);
            app.RunFor(1.2);
        }
        page = &host::CreateNode<host::Canvas>("Page");
    }

    /// Ends a battle in which creatures gain experience, and opens the result popup.
    void End(Def::GameBattleMode mode, BattleResultData result,
             const std::function<void(Battle&)>& change = {}) {
        BattleSetup setup = RandomBattle(1);
        setup.gameMode = mode;
        auto& battle = host::CreateNode("Battle").Add<MainGameMgr>();
        battle.Init(setup, {stage, display, outside});
        if (change) change(battle.GetBattle());
        const auto& owned = Me().Ruvos();
        RuvoList team;
        for (const RuvoExp& gain : result.ruvoExp) {
            if (auto ruvo = owned.getRuvo(gain.ruvoid)) team.push_back(std::move(ruvo));
        }
        popup = host::CreateFromTemplate("Prefab/HUD/BattleResultPopup").Get<BattleResultPopup>();
        popup->PreloadAssets(team);
        popup->GetNode().SetActive(false);
        popup->setData({{BattleResultPopup::kResultData, std::move(result)}});
        popup->Show();
        popup->Init();
    }
    void End(Def::GameBattleMode mode, bool isWin, std::vector<RuvoExp> gains) {
        BattleResultData result;
        result.isWin = isWin;
        result.ruvoExp = std::move(gains);
        End(mode, std::move(result));
    }
    static void SetExp(const char* uid, int32_t exp) {
        const auto ruvo = Me().Ruvos().getRuvo(uid);
        RuvoValues values = ruvo->Values();
        values.exp = exp;
        ruvo->UpdateRuvo(values);
    }

    host::Node& At(const std::string& path) { return *popup->GetNode().Find("Content/" + path); }
    std::string Text(const std::string& path) { return At(path).Get<host::Text>()->GetText(); }
    bool CanGoOn() { return At("Next").IsActive(); }
    /// Waits until the player can continue, and returns how many seconds that took.
    double WaitToGoOn() {
        const double start = Service<host::Clock>().Time();
        while (!CanGoOn() && Service<host::Clock>().Time() < start + 20) app.AdvanceFrame();
        return Service<host::Clock>().Time() - start;
    }
    void Tap() {
        host::Finger().TapImmediately(host::Finger::GetCenter(At("btnConfirm")));
        app.AdvanceFrame();
    }
    static std::string Pushed() {
        return dynamic_cast<PushedScene&>(*SceneManager::Instance().getScene()).push;
    }

    Sounds sounds;
    /// An object in the battle scene.
    host::Ref<host::Node> page;
    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    HeadlessUI display{ticks};
    HeadlessServices outside;
    host::Ref<BattleResultPopup> popup;
};

TEST_F(Result, FitsAnyNumberOfRewards) {
    BattleResultData result;
    result.isWin = true;
    for (int i = 0; i < 12; ++i) result.items.push_back({.id = Def::LpPotion, .quantity = 1});
    End(PVE, std::move(result));
    WaitToGoOn();
    const auto& rewards = *host::RectTransform::Of(&At("PageHandle/ItemGroup/ItemLayout"));
    const auto& next = *host::RectTransform::Of(&At("Next"));
    EXPECT_EQ(rewards.GetNode().ChildCount(), 12);
    EXPECT_GT(rewards.ToScreen(rewards.GetRect().min).y, next.ToScreen(next.GetRect().max).y);
}

TEST_F(Result, ExperienceFillsLevelByLevel) {
    SetExp("r1", 350);
    End(PVPAggression, true, {{"nobody's", 9}, {"r1", 300}});
    const std::string row = "PageHandle/RuvoGroup/Ruvo (0)/";
    const std::string exp = row + "ExpGroup/EXP/ExpPercent";
    const std::string level = row + "CharPreviewLocator/CharPreview/LvBg/TxtLv";
    const auto& bar = *At(row + "ExpGroup/bar/Image").Get<host::Image>();
    EXPECT_EQ(Text(exp), "Exp 50/100");
    EXPECT_EQ(Text(level), "Lv 1");
    EXPECT_EQ(bar.FillAmount(), 0.5f);
    EXPECT_FALSE(At("PageHandle/RuvoGroup/Ruvo (1)").IsActive());

    Tap();
    EXPECT_NEAR(WaitToGoOn(), 0.5, 0.05);
    Tap();
    // The page slides in and waits a moment; the bar takes 11/6 seconds.
    EXPECT_NEAR(WaitToGoOn(), 0.3 + 0.3 + 1.83333 + 0.5, 0.1);
    EXPECT_EQ(sounds.levels, 2);
    EXPECT_NEAR(bar.FillAmount(), 1 / 6.0, 0.001);
    EXPECT_EQ(Text(exp), "Exp 50/300");
    EXPECT_EQ(Text(level), "Lv 3");
}

TEST_F(Result, EachSpeciesGrowsAtItsOwnPace) {
    // Experience 110 is the start of a level for this species, but not for others.
    SetExp("r2", 120);
    End(PVPAggression, true, {{"r2", 10}});
    const std::string row = "PageHandle/RuvoGroup/Ruvo (0)/";
    EXPECT_EQ(Text(row + "CharPreviewLocator/CharPreview/LvBg/TxtLv"), "Lv 4");
    EXPECT_EQ(Text(row + "ExpGroup/EXP/ExpPercent"), "Exp 0/65");
}

TEST_F(Result, LevelledUpCreaturesAreShownBeforeLeaving) {
    SetExp("r1", 350);
    SetExp("r3", 350);
    SetExp("r5", 350);
    End(PVE, true, {{"r1", 300}, {"r3", 10}, {"r5", 300}});
    WaitToGoOn();
    Tap();
    WaitToGoOn();
    const auto& stage =
        dynamic_cast<CharStutasReplaceEnv&>(*EnvReplaceMgr::Instance().GetCurrent());
    EXPECT_FALSE(stage.GetNode().IsActive());
    for (const char* model : {"r1", "r5"}) {
        Tap();
        EXPECT_NEAR(WaitToGoOn(), 2, 0.1);
        EXPECT_EQ(stage.CurrentRuvo()->PlayingAnimation(), Def::AnimatType::Win);
        const auto shown = Me().Ruvos().getRuvo(model);
        EXPECT_EQ(stage.CurrentRuvo()->GetNode().Name(), shown->RuvoData().src);
    }
    Tap();
    app.RunFor(1.2);
    EXPECT_EQ(Pushed(), "DungeonSelectLayer");
}

TEST_F(Result, TeamOfAnySizeIsCentred) {
    const auto place = [&](const char* hero) {
        return host::Finger::GetCenter(*At("Title/Team/" + std::string(hero)).Find("Icon")).x;
    };
    const auto middle = [&] { return host::Finger::GetCenter(At("btnConfirm")).x; };
    End(PVE, true, {{"r1", 10}, {"r2", 10}});
    EXPECT_NEAR(place("Left") + place("Middle"), 2 * middle(), 1);
    End(PVE, true, {{"r1", 10}, {"r2", 10}, {"r3", 10}});
    EXPECT_NEAR(place("Middle"), middle(), 1);
}

TEST_F(Result, ExperienceStaysCentredAfterResizing) {
    End(PVE, true, {{"r1", 10}});
    WaitToGoOn();
    Service<host::Screen>().Resize({1366, 700});
    app.AdvanceFrame();
    Tap();
    WaitToGoOn();
    EXPECT_NEAR(host::Finger::GetCenter(At("PageHandle/RuvoGroup")).x, 683, 1);
}

TEST_F(Result, OnlyWonTrophiesHaveAFanfare) {
    for (const int32_t trophies : {7, 0, -2}) {
        BattleResultData result;
        result.isWin = trophies >= 0;
        result.deltaTrophies = trophies;
        result.items = {{1, Def::ItemCategory::Coins, 340}};
        End(PVPAggression, std::move(result));
        EXPECT_EQ(std::exchange(sounds.fanfares, 0), trophies > 0) << trophies;
    }
}

TEST_F(Result, RewardsShowCountsAndHideEggContents) {
    const auto egg = NewRuvo("egg", 4, RuvoStatus::kLocateEgg);
    BattleResultData result;
    result.items = {{11, Def::ItemCategory::Ruvo, 1, NewRuvo("new", 1)},
                    {14, Def::ItemCategory::Ruvo, 1, egg},
                    {1, Def::ItemCategory::Coins, 340}};
    result.deltaTrophies = 7;
    result.isWin = true;
    result.rewardMask = Def::RewardMask::kFirstMissionClear | Def::RewardMask::kThirdRewardClear;
    End(PVE, result);
    const host::Node& cells = At("PageHandle/ItemGroup/ItemLayout");
    std::vector<std::string> counts;
    for (int i = 0; i < cells.ChildCount(); ++i) {
        counts.push_back(cells.Child(i).Find("Count/Text")->Get<host::Text>()->GetText());
    }
    EXPECT_THAT(counts, ElementsAre("x7", "x1", "x1", "x340"));
    const auto showsEgg = [&](int cell) {
        return cells.Child(cell)
            .GetInChildren<GameCharacterGridViewItemCell_Egg>()
            ->GetNode()
            .IsActive();
    };
    EXPECT_FALSE(showsEgg(1));
    EXPECT_TRUE(showsEgg(2));
    std::vector<bool> stars;
    for (const char* star : {"0", "1", "2"}) {
        stars.push_back(
            At("PageHandle/ItemGroup/StarGroup/" + std::string(star) + "/Image").IsActive());
    }
    EXPECT_THAT(stars, ElementsAre(true, false, true));
    // No creature has gained experience, so the player can continue at once.
    WaitToGoOn();
    Tap();
    EXPECT_NEAR(WaitToGoOn(), 0.3 + 0.3 + 0.5, 0.1);
}

TEST_F(Result, DefeatSkipsTheRewardPages) {
    for (const auto& [mode, screen] :
         {std::pair(PVE, "DungeonSelectLayer"), std::pair(PVPAggression, "GameAggressionLayer"),
          std::pair(PVPRescue, "GameInvitationLayer")}) {
        End(mode, false, {{"r1", 10}});
        EXPECT_FALSE(At("PageHandle").IsActive());
        Tap();
        EXPECT_NEAR(WaitToGoOn(), 0.5, 0.05);
        Tap();
        EXPECT_FALSE(CanGoOn());
        app.RunFor(1.2);
        EXPECT_EQ(Pushed(), screen);
        SceneManager::Instance().replaceScene("Fight");
        app.RunFor(1.2);
    }
}

TEST_F(Result, DefeatShowsLostTrophies) {
    BattleResultData result;
    result.deltaTrophies = -2;
    for (const bool isDraw : {false, true}) {
        result.isDraw = isDraw;
        End(PVPAggression, result);
        EXPECT_THAT(Text("Lost/Advice"), StartsWith("Trophies lost: 2\n"));
    }
}

TEST_F(Result, DefeatTextMatchesTheBattle) {
    constexpr int32_t lastRound = 20, limitsBalls = 913, limitsRounds = 303;
    struct Case {
        Def::GameBattleMode mode;
        bool isDraw;
        std::function<void(Battle&)> change;
        std::string key;
    };
    const Case cases[] = {
        {PVE, false, [](Battle&) {}, "advice"},
        {PVE, false,
         [](Battle& battle) {
             battle.battleClearMgr = BattleClearManager(
                 Service<StaticDataContainer>().GetDungeonLevelDataByID(limitsBalls));
             battle.battleClearMgr.AddCurrentCount(ClearType::kLimitBallKillAll, 201);
         },
         "noBalls"},
        {PVE, false,
         [](Battle& battle) {
             battle.battleClearMgr = BattleClearManager(
                 Service<StaticDataContainer>().GetDungeonLevelDataByID(limitsRounds));
             battle.currentRound = 10;
         },
         "lastRound"},
        {PVPRealTime, false, [](Battle&) {}, "duelAdvice"},
        {PVPRealTime, true, [](Battle& battle) { battle.currentRound = lastRound; }, "lastRound"},
        {PVPRealTime, true, [](Battle&) {}, "drawn"},
    };
    for (const Case& one : cases) {
        BattleResultData result;
        result.isDraw = one.isDraw;
        End(one.mode, result, one.change);
        EXPECT_EQ(Text("Lost/Advice"), LanguageMgr::getText("battle/result/" + one.key));
        MainGameMgr::Instance().GetNode().DestroyImmediate();
    }
}

TEST_F(Result, ScreenShowsTeamsGains) {
    RegisterWaitingComponents();
    SetExp("r1", 350);
    auto& me = Me();
    me.SetExp(500);
    me.Teams().SetTeam({});
    me.Teams().UpdateTeamMember(0, 1, "r1");
    auto& layer =
        *host::CreateFromTemplate("UILayer/BattleResultLayer", page.Get()).Get<BattleResultLayer>();
    const auto at = [&](const std::string& path) { return layer.GetNode().Find(path); };
    const std::string items = "Container/Content/Container/ItemContainer/";
    BattleResultData result;
    result.items.resize(3);
    result.ruvoExp = {{"r1", 300}};
    result.deltaCoin = 340;
    for (const int32_t trophies : {7, 0}) {
        result.deltaTrophies = trophies;
        layer.SetData(
            {{BattleResultLayer::kRewardData, result}, {BattleResultLayer::kGameBattleMode, PVE}});
        EXPECT_EQ(at(items + "Item/txtCoin")->Get<host::Text>()->GetText(),
                  trophies > 0 ? "7" : "340");
        EXPECT_EQ(at(items + "Item2")->IsActive(), trophies == 0);
    }
    layer.Show();
    EXPECT_FALSE(at("Container/MemberGroup/m (0)/Content")->IsActive());
    const auto& level = *at("Container/MemberGroup/m (1)/Content/txtLv")->Get<host::Text>();
    EXPECT_EQ(level.GetText(), "Lv1");
    // The player's bar has finished, while the creature's bar is still filling.
    app.RunFor(0.5);
    EXPECT_TRUE(at("btnSkip")->IsActive());
    host::Finger().Tap(*at("btnSkip"));
    app.AdvanceFrame();
    EXPECT_FALSE(at("btnSkip")->IsActive());
    EXPECT_EQ(level.GetText(), "Lv3");
}

TEST_F(Result, DetailsCountDownToNextLevel) {
    RegisterWaitingComponents();
    SetExp("r1", 350);
    auto& detail =
        *host::CreateFromTemplate("Pieces/battleDetail", page.Get()).Get<RuvoDetailBattleResult>();
    const auto text = [&](const char* path) {
        return detail.GetNode().Find(path)->Get<host::Text>()->GetText();
    };
    std::string heard;
    detail.SetRuvo(Me().Ruvos().getRuvo("r1"), 300,
                   [&](bool isEnd) { heard += text("Level/txtLv") + (isEnd ? " end" : " full "); });
    EXPECT_EQ(text("Exp/txtExp"), "50");
    detail.StartExpAnimation();
    app.RunFor(3);
    EXPECT_EQ(heard, "2 full 3 full 3 end");
    EXPECT_EQ(text("Exp/txtExp"), "250");
}

}  // namespace
}  // namespace ruvo
