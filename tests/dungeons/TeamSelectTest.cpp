#include <gmock/gmock.h>

#include "app/model/LocalDataMgr.h"
#include "connection/model/ServerLink.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/ServerTime.h"
#include "definitions/rows/Dungeons.h"
#include "dungeons/chapters/TeamSelectLayer.h"
#include "player/model/ProfileManager.h"
#include "tests/dungeons/Messages.h"
#include "tests/screens/GameWithServer.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/popups/HUDController.h"
#include "wire/BodyText.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// A fixture for the screen on which the player selects the team for the first level. Requests are
/// recorded instead of sent.
struct TeamSelection : GameWithServer {
    // Event chapters
    static constexpr int32_t eggHunt = 1001, challenge = 1002;

    TeamSelection() {
        StartGameWithoutTown(AddWeeksOfProgress);
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType, const MessageBody& body) {
            sentRequests.push_back(FormatBodyText(body));
        };
        constexpr int32_t firstLevel = 101;
        OpenLevel(*Service<StaticDataContainer>().GetDungeonLevelDataByID(firstLevel));
    }
    void OpenLevel(const DungeonLevelData& value) {
        level = value;
        Open<TeamSelectLayer>("TeamSelectLayer", {{TeamSelectLayer::kSelectedLevel, &level}});
    }
    /// Taps a button, and waits until popups have opened or closed.
    void Tap(std::string_view path) {
        finger.Tap(path);
        app.RunFor(0.5);
    }
    void TapFight() { Tap("UIHolder/TeamSelectLayer/Container/btnFight"); }
    void FightDespiteMissingLifePoints() { Tap("ZeroLpHUD/Bg/Buttons/BtnRight"); }

    /// Returns a member of the selected team.
    static Ruvo& GetMember(int32_t slot) {
        return *Me().Ruvos().getRuvo(Me().Teams().GetTeam(0)->GetMember(slot));
    }
    static const DungeonChapterData& FindChapter(int32_t id) {
        return **Service<StaticDataContainer>().GetDungeonChapterData().Find(id);
    }
    /// Returns an object on the screen.
    static const host::Node& FindNode(std::string_view path) {
        return *SceneManager::Instance().getScene()->GetUIHolder().Current()->GetNode().Find(path);
    }
    static std::vector<std::string> GetMissionTexts() {
        std::vector<std::string> texts;
        for (const auto* const text :
             FindNode("Container/Content/Container/Details/Mission/MissionTarget")
                 .GetAllInChildren<UIText>()) {
            if (text->GetNode().IsActiveInHierarchy()) texts.push_back(text->GetText());
        }
        return texts;
    }
    /// Returns the names of the icons that show which species are stronger in this chapter.
    static std::vector<std::string> GetFavouredIcons() {
        std::vector<std::string> icons;
        for (const char* const slot : {"0", "1", "2", "3"}) {
            const host::Node& icon = *FindNode("Container/DungeonTitle/Favoured").Find(slot);
            if (icon.IsActiveInHierarchy())
                icons.push_back(icon.Get<host::Image>()->GetSprite()->Name());
        }
        return icons;
    }

    DungeonLevelData level;
    /// The sent requests, formatted as JSON.
    std::vector<std::string> sentRequests;
};

TEST_F(TeamSelection, SelectedTeamIsRemembered) {
    const auto& selectedTeam = LocalDataMgr::Instance().BattleSelectTeamIdx;
    Tap("UIHolder/TeamSelectLayer/Container/TeamIdx/btnNext");
    EXPECT_EQ(selectedTeam, 1);
    Tap("UIHolder/TeamSelectLayer/Container/TeamIdx/btnPre");
    EXPECT_EQ(selectedTeam, 0);
}

TEST_F(TeamSelection, DisplayedTeamFightsDespiteDuelSelection) {
    GetMember(0).ChangeLP(0);
    TapFight();

    // Before the player answers the warning, another team is selected for a duel.
    constexpr int32_t duelTeam = 3;
    Me().Teams().SetLastSelectedTeam(duelTeam);
    FightDespiteMissingLifePoints();

    EXPECT_THAT(sentRequests, ElementsAre(HasSubstr(R"("teamidx":0)")));
}

TEST_F(TeamSelection, FullCampDoesNotPreventBattle) {
    // The camp has no room for breeding partners.
    Me().UpdateItems({{.category = Def::ItemCategory::RuvoSnapshotCapacity, .quantity = 0}});
    TapFight();
    EXPECT_THAT(sentRequests, ElementsAre(HasSubstr(R"("dungeonid":101)")));
}

TEST_F(TeamSelection, CapturedMemberPreventsBattle) {
    GetMember(0).SetStatus(RuvoStatus::kKidnapped);
    TapFight();
    Tap("TroviHUD/Bg/Buttons/BtnNo");
    EXPECT_THAT(sentRequests, IsEmpty());
}

TEST_F(TeamSelection, WarningAboutCaptiveReplacesThatAboutLifePoints) {
    GetMember(0).SetStatus(RuvoStatus::kKidnapped);
    GetMember(1).ChangeLP(0);
    TapFight();
    Tap("TroviHUD/Bg/Buttons/BtnNo");
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(TeamSelection, ExpiredEventCannotBeEntered) {
    const DungeonChapterData& event = FindChapter(eggHunt);
    OpenLevel(event.levels.front());
    Service<ServerTime>().UpdateServerTime(event.endTime);
    TapFight();
    EXPECT_EQ(GetMessage(), "This event has ended.");
    EXPECT_THAT(sentRequests, IsEmpty());
}

TEST_F(TeamSelection, CancellingRepeatsTutorialStep) {
    constexpr int32_t fightStep = 7;
    auto& tutorial = Service<TutorialMgr>();
    tutorial.PushSpecificUi(fightStep);
    GetMember(0).ChangeLP(0);
    TapFight();
    EXPECT_EQ(tutorial.GetCurrentStep(), fightStep + 1);

    Tap("ZeroLpHUD/Bg/BtnCloseHUD");
    EXPECT_EQ(tutorial.GetCurrentStep(), fightStep);
}

TEST_F(TeamSelection, ShowsMissionsOfCurrentLevel) {
    using enum Def::DungeonStarRewardType;
    DungeonLevelData levelWithMissions;
    levelWithMissions.dungeonMissions = {{MissionVictory, {}}, {MissionRound, {8}}};
    OpenLevel(levelWithMissions);
    EXPECT_THAT(GetMissionTexts(), ElementsAre("Win the battle", "Win within 8 rounds"));

    levelWithMissions.dungeonMissions = {{MissonZeroDied, {}}};
    OpenLevel(levelWithMissions);
    EXPECT_THAT(GetMissionTexts(), ElementsAre("Keep every Ruvo standing"));
}

TEST_F(TeamSelection, OnlyChallengeShowsFavouredSpecies) {
    OpenLevel(FindChapter(eggHunt).levels.front());
    EXPECT_THAT(GetFavouredIcons(), IsEmpty());

    OpenLevel(FindChapter(challenge).levels.front());
    EXPECT_THAT(GetFavouredIcons(),
                ElementsAre("battle_charicon_cindle", "battle_charicon_thistlepip",
                            "battle_charicon_pebblit", "battle_charicon_dribblet"));
}

TEST_F(TeamSelection, ChallengeShowsBonusOfFavouredSpecies) {
    OpenLevel(FindChapter(challenge).levels.front());
    EXPECT_EQ(FindNode("Container/DungeonTitle/Favoured/UIText").Get<UIText>()->GetText(),
              "25% stronger here");
}

/// A fixture for a player with two boosts of each type.
struct BattleBoosts : TeamSelection {
    static constexpr int firstPlace = 0, lastPlace = 2;

    BattleBoosts() {
        Me().UpdateItems({{Def::DoubleExpMoney, Def::ItemCategory::DoubleExpMoney, 2},
                          {Def::DoubleFever, Def::ItemCategory::DoubleFever, 2},
                          {Def::FriendlyCommand, Def::ItemCategory::FriendlyCommand, 2}});
    }
    void Activate(int place) {
        Tap(Format("UIHolder/TeamSelectLayer/Container/ItemGroup/Item ({0})/UIButton", place));
        Tap("UseItemHUD/Bg/Buttons/BtnConfirm");
    }
    /// Opens the screen again, as if the player had just used a double fever boost.
    void ReopenAfterDoubleFever() {
        LocalDataMgr::Instance().ActiveDoubleFever = true;
        OpenLevel(level);
    }
    /// Returns the boosts in the request that starts the battle.
    std::vector<int32_t> GetSentBoosts() const {
        return ParseJson(sentRequests.at(0), "request").at("useitems");
    }
};

TEST_F(BattleBoosts, AreSentInDisplayOrder) {
    Activate(lastPlace);
    Activate(firstPlace);
    TapFight();
    EXPECT_THAT(GetSentBoosts(), ElementsAre(Def::DoubleExpMoney, Def::FriendlyCommand));
}

TEST_F(BattleBoosts, StayActiveForNextBattle) {
    ReopenAfterDoubleFever();
    TapFight();
    EXPECT_THAT(GetSentBoosts(), ElementsAre(Def::DoubleFever));
}

TEST_F(BattleBoosts, AreNotSentAfterLastOneWasUsed) {
    Me().UpdateItems({{Def::DoubleFever, Def::ItemCategory::DoubleFever, 0}});
    ReopenAfterDoubleFever();
    TapFight();
    EXPECT_THAT(GetSentBoosts(), IsEmpty());
}

}  // namespace
}  // namespace ruvo
