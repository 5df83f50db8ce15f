#include <gmock/gmock.h>

#include "app/waiting/Components.h"
#include "battle/hud/BattleResultPopup.h"
#include "battle/hud/waiting/BattleResultLayer.h"
#include "battle/hud/waiting/RuvoDetailBattleResult.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/rows/Creatures.h"
#include "host/device/AudioPlayer.h"
#include "host/objects/ComponentRegistry.h"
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

/// A scene that records which screen it should open.
class PushedScene : public WufScene {
public:
    void onSceneLoaded(const Dictionary& data) override { push = data.Get(kPushUI).value_or(""); }
    std::string push;
};

/// Counts the level-up sounds and the trophy fanfares.
struct SoundCounter : host::AudioOutput {
    void Play(const std::filesystem::path& file) override {
        levelUpCount += file.stem() == "Title_loop";
        fanfareCount += file.stem() == "PVP_Trophy";
    }
    void PlayMusic(const std::filesystem::path&) override {}
    void StopMusic() override {}
    void SetVolumes(float, float) override {}
    int levelUpCount = 0, fanfareCount = 0;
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
        Service<host::AudioPlayer>().SetOutput(&sounds);
        Service<host::ComponentRegistry>().Register<PushedScene>();
        for (const char* name : {"Hall", "Fight"}) {
            Write("Scenes/" + std::string(name) + ".json", R"({"PushedScene": {}})");
            SceneManager::Instance().replaceScene(name);
            app.RunFor(1.2);
        }
        page = &host::CreateNode<host::Canvas>("Page");
    }

    /// Ends a battle in which creatures gain experience, and opens the result popup.
    void ShowResult(Def::GameBattleMode mode, BattleResultData result,
                    const std::function<void(Battle&)>& change = {}) {
        BattleSetup setup = MakeRandomBattle(1);
        setup.gameMode = mode;
        auto& battle = host::CreateNode("Battle").Add<MainGameMgr>();
        battle.Init(setup, {stage, display, services});
        if (change) change(battle.GetBattle());
        const auto& ownedRuvos = Me().Ruvos();
        RuvoList team;
        for (const RuvoExp& expGain : result.ruvoExp) {
            if (auto ruvo = ownedRuvos.getRuvo(expGain.ruvoid)) team.push_back(std::move(ruvo));
        }
        popup = host::CreateFromTemplate("Prefab/HUD/BattleResultPopup").Get<BattleResultPopup>();
        popup->PreloadAssets(team);
        popup->GetNode().SetActive(false);
        popup->setData({{BattleResultPopup::kResultData, std::move(result)}});
        popup->Show();
        popup->Init();
    }
    void ShowResult(Def::GameBattleMode mode, bool isWin, std::vector<RuvoExp> expGains) {
        BattleResultData result;
        result.isWin = isWin;
        result.ruvoExp = std::move(expGains);
        ShowResult(mode, std::move(result));
    }
    static void SetExp(const char* uid, int32_t exp) {
        const auto ruvo = Me().Ruvos().getRuvo(uid);
        RuvoValues values = ruvo->Values();
        values.exp = exp;
        ruvo->UpdateRuvo(values);
    }

    host::Node& FindNode(const std::string& path) {
        return *popup->GetNode().Find("Content/" + path);
    }
    std::string Text(const std::string& path) {
        return FindNode(path).Get<host::Text>()->GetText();
    }
    bool CanContinue() { return FindNode("Next").IsActive(); }
    /// Waits until the player can continue, and returns how many seconds that took.
    double WaitUntilContinuable() {
        const double start = Service<host::Clock>().Time();
        while (!CanContinue() && Service<host::Clock>().Time() < start + 20) app.AdvanceFrame();
        return Service<host::Clock>().Time() - start;
    }
    void Tap() {
        host::Finger().TapImmediately(host::Finger::GetCenter(FindNode("btnConfirm")));
        app.AdvanceFrame();
    }
    static std::string GetPushedScreen() {
        return dynamic_cast<PushedScene&>(*SceneManager::Instance().getScene()).push;
    }

    SoundCounter sounds;
    /// A canvas in the battle scene.
    host::Ref<host::Node> page;
    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    HeadlessUI display{ticks};
    HeadlessServices services;
    host::Ref<BattleResultPopup> popup;
};

TEST_F(Result, FitsAnyNumberOfRewards) {
    BattleResultData result;
    result.isWin = true;
    for (int i = 0; i < 12; ++i) result.items.push_back({.id = Def::LpPotion, .quantity = 1});
    ShowResult(PVE, std::move(result));
    WaitUntilContinuable();
    const auto& rewards = *host::RectTransform::Of(&FindNode("PageHandle/ItemGroup/ItemLayout"));
    const auto& next = *host::RectTransform::Of(&FindNode("Next"));
    EXPECT_EQ(rewards.GetNode().ChildCount(), 12);
    EXPECT_GT(rewards.LocalToScreen(rewards.GetRect().min).y,
              next.LocalToScreen(next.GetRect().max).y);
}

TEST_F(Result, ExperienceBarFillsLevelByLevel) {
    SetExp("r1", 350);
    ShowResult(PVPAggression, true, {{"nobody's", 9}, {"r1", 300}});
    const std::string row = "PageHandle/RuvoGroup/Ruvo (0)/";
    const std::string exp = row + "ExpGroup/EXP/ExpPercent";
    const std::string level = row + "CharPreviewLocator/CharPreview/LvBg/TxtLv";
    const auto& bar = *FindNode(row + "ExpGroup/bar/Image").Get<host::Image>();
    EXPECT_EQ(Text(exp), "Exp 50/100");
    EXPECT_EQ(Text(level), "Lv 1");
    EXPECT_EQ(bar.FillAmount(), 0.5f);
    EXPECT_FALSE(FindNode("PageHandle/RuvoGroup/Ruvo (1)").IsActive());

    Tap();
    EXPECT_NEAR(WaitUntilContinuable(), 0.5, 0.05);
    Tap();
    // The page slides in and waits a moment; the bar takes 11/6 seconds.
    EXPECT_NEAR(WaitUntilContinuable(), 0.3 + 0.3 + 1.83333 + 0.5, 0.1);
    EXPECT_EQ(sounds.levelUpCount, 2);
    EXPECT_NEAR(bar.FillAmount(), 1 / 6.0, 0.001);
    EXPECT_EQ(Text(exp), "Exp 50/300");
    EXPECT_EQ(Text(level), "Lv 3");
}

TEST_F(Result, EachSpeciesHasItsOwnExperienceCurve) {
    // Experience 110 is the start of a level for this species, but not for others.
    SetExp("r2", 120);
    ShowResult(PVPAggression, true, {{"r2", 10}});
    const std::string row = "PageHandle/RuvoGroup/Ruvo (0)/";
    EXPECT_EQ(Text(row + "CharPreviewLocator/CharPreview/LvBg/TxtLv"), "Lv 4");
    EXPECT_EQ(Text(row + "ExpGroup/EXP/ExpPercent"), "Exp 0/65");
}

TEST_F(Result, LevelledUpCreaturesAreShownBeforeLeaving) {
    SetExp("r1", 350);
    SetExp("r3", 350);
    SetExp("r5", 350);
    ShowResult(PVE, true, {{"r1", 300}, {"r3", 10}, {"r5", 300}});
    WaitUntilContinuable();
    Tap();
    WaitUntilContinuable();
    const auto& stage =
        dynamic_cast<CharStutasReplaceEnv&>(*EnvReplaceMgr::Instance().GetCurrent());
    EXPECT_FALSE(stage.GetNode().IsActive());
    for (const char* model : {"r1", "r5"}) {
        Tap();
        EXPECT_NEAR(WaitUntilContinuable(), 2, 0.1);
        EXPECT_EQ(stage.CurrentRuvo()->PlayingAnimation(), Def::AnimatType::Win);
        const auto ruvo = Me().Ruvos().getRuvo(model);
        EXPECT_EQ(stage.CurrentRuvo()->GetNode().Name(), ruvo->RuvoData().modelName);
    }
    Tap();
    app.RunFor(1.2);
    EXPECT_EQ(GetPushedScreen(), "DungeonSelectLayer");
}

TEST_F(Result, TeamOfAnySizeIsCentred) {
    const auto getIconX = [&](const char* slotName) {
        return host::Finger::GetCenter(
                   *FindNode("Title/Team/" + std::string(slotName)).Find("Icon"))
            .x;
    };
    const auto getCenterX = [&] { return host::Finger::GetCenter(FindNode("btnConfirm")).x; };
    ShowResult(PVE, true, {{"r1", 10}, {"r2", 10}});
    EXPECT_NEAR(getIconX("Left") + getIconX("Middle"), 2 * getCenterX(), 1);
    ShowResult(PVE, true, {{"r1", 10}, {"r2", 10}, {"r3", 10}});
    EXPECT_NEAR(getIconX("Middle"), getCenterX(), 1);
}

TEST_F(Result, ExperienceStaysCentredAfterResizing) {
    ShowResult(PVE, true, {{"r1", 10}});
    WaitUntilContinuable();
    Service<host::Screen>().Resize({1366, 700});
    app.AdvanceFrame();
    Tap();
    WaitUntilContinuable();
    EXPECT_NEAR(host::Finger::GetCenter(FindNode("PageHandle/RuvoGroup")).x, 683, 1);
}

TEST_F(Result, OnlyGainedTrophiesPlayFanfare) {
    for (const int32_t trophies : {7, 0, -2}) {
        BattleResultData result;
        result.isWin = trophies >= 0;
        result.deltaTrophies = trophies;
        result.items = {{1, Def::ItemCategory::Coins, 340}};
        ShowResult(PVPAggression, std::move(result));
        EXPECT_EQ(std::exchange(sounds.fanfareCount, 0), trophies > 0) << trophies;
    }
}

TEST_F(Result, RewardsShowCountsAndHideEggContents) {
    const auto egg = CreateRuvo("egg", 4, RuvoStatus::kLocateEgg);
    BattleResultData result;
    result.items = {{11, Def::ItemCategory::Ruvo, 1, CreateRuvo("new", 1)},
                    {14, Def::ItemCategory::Ruvo, 1, egg},
                    {1, Def::ItemCategory::Coins, 340}};
    result.deltaTrophies = 7;
    result.isWin = true;
    result.rewardMask = Def::RewardMask::kFirstMissionClear | Def::RewardMask::kThirdRewardClear;
    ShowResult(PVE, result);
    const host::Node& cells = FindNode("PageHandle/ItemGroup/ItemLayout");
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
            FindNode("PageHandle/ItemGroup/StarGroup/" + std::string(star) + "/Image").IsActive());
    }
    EXPECT_THAT(stars, ElementsAre(true, false, true));
    // No creature has gained experience, so the player can continue at once.
    WaitUntilContinuable();
    Tap();
    EXPECT_NEAR(WaitUntilContinuable(), 0.3 + 0.3 + 0.5, 0.1);
}

TEST_F(Result, DefeatSkipsTheRewardPages) {
    for (const auto& [mode, screen] :
         {std::pair(PVE, "DungeonSelectLayer"), std::pair(PVPAggression, "GameAggressionLayer"),
          std::pair(PVPRescue, "GameInvitationLayer")}) {
        ShowResult(mode, false, {{"r1", 10}});
        EXPECT_FALSE(FindNode("PageHandle").IsActive());
        Tap();
        EXPECT_NEAR(WaitUntilContinuable(), 0.5, 0.05);
        Tap();
        EXPECT_FALSE(CanContinue());
        app.RunFor(1.2);
        EXPECT_EQ(GetPushedScreen(), screen);
        SceneManager::Instance().replaceScene("Fight");
        app.RunFor(1.2);
    }
}

TEST_F(Result, DefeatShowsLostTrophies) {
    BattleResultData result;
    result.deltaTrophies = -2;
    for (const bool isDraw : {false, true}) {
        result.isDraw = isDraw;
        ShowResult(PVPAggression, result);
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
    for (const Case& testCase : cases) {
        BattleResultData result;
        result.isDraw = testCase.isDraw;
        ShowResult(testCase.mode, result, testCase.change);
        EXPECT_EQ(Text("Lost/Advice"), LanguageMgr::getText("battle/result/" + testCase.key));
        MainGameMgr::Instance().GetNode().DestroyImmediate();
    }
}

TEST_F(Result, ScreenShowsRewardsAndGainedExperience) {
    RegisterWaitingComponents();
    SetExp("r1", 350);
    auto& me = Me();
    me.SetExp(500);
    me.Teams().SetTeam({});
    me.Teams().UpdateTeamMember(0, 1, "r1");
    auto& layer =
        *host::CreateFromTemplate("UILayer/BattleResultLayer", page.Get()).Get<BattleResultLayer>();
    const auto findNode = [&](const std::string& path) { return layer.GetNode().Find(path); };
    const std::string items = "Container/Content/Container/ItemContainer/";
    BattleResultData result;
    result.items.resize(3);
    result.ruvoExp = {{"r1", 300}};
    result.deltaCoin = 340;
    for (const int32_t trophies : {7, 0}) {
        result.deltaTrophies = trophies;
        layer.SetData(
            {{BattleResultLayer::kRewardData, result}, {BattleResultLayer::kGameBattleMode, PVE}});
        EXPECT_EQ(findNode(items + "Item/txtCoin")->Get<host::Text>()->GetText(),
                  trophies > 0 ? "7" : "340");
        EXPECT_EQ(findNode(items + "Item2")->IsActive(), trophies == 0);
    }
    layer.Show();
    EXPECT_FALSE(findNode("Container/MemberGroup/m (0)/Content")->IsActive());
    const auto& level = *findNode("Container/MemberGroup/m (1)/Content/txtLv")->Get<host::Text>();
    EXPECT_EQ(level.GetText(), "Lv1");
    // The player's bar has finished, while the creature's bar is still filling.
    app.RunFor(0.5);
    EXPECT_TRUE(findNode("btnSkip")->IsActive());
    host::Finger().Tap(*findNode("btnSkip"));
    app.AdvanceFrame();
    EXPECT_FALSE(findNode("btnSkip")->IsActive());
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
    std::string events;
    detail.SetRuvo(Me().Ruvos().getRuvo("r1"), 300, [&](bool isEnd) {
        events += text("Level/txtLv") + (isEnd ? " end" : " full ");
    });
    EXPECT_EQ(text("Exp/txtExp"), "50");
    detail.StartExpAnimation();
    app.RunFor(3);
    EXPECT_EQ(events, "2 full 3 full 3 end");
    EXPECT_EQ(text("Exp/txtExp"), "250");
}

}  // namespace
}  // namespace ruvo
