#include <algorithm>

#include "app/waiting/Components.h"
#include "base/Text.h"
#include "battle/hud/BattleResultPopupCharHUD.h"
#include "creatures/GameCharacterGridViewItemCell.h"
#include "creatures/inventory/ExileRuvoConfirmHUD.h"
#include "creatures/inventory/InventoryPages.h"
#include "creatures/model/RuvoSortingManager.h"
#include "creatures/model/Team.h"
#include "creatures/teams/TeamEditUILayer.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Items.h"
#include "tests/creatures/Fixture.h"
#include "ui/popups/HUDController.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {
namespace {

using testing::AllOf;
using testing::AnyOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using testing::StartsWith;

/// A fixture for the inventory while the player selects creatures to release.
struct CreatureRelease : CreatureScreens {
    CreatureRelease() {
        // Team members can't be released.
        Me().Teams().SetTeam({});
        Show("GameInventoryLayer");
        Tap(releasePath);
    }
    const GameCharacterGridViewItemCell& GetCell(int index) const {
        auto& grid = *FindNode("Container/RuvoPage").GetInChildren<GridView>();
        return dynamic_cast<const GameCharacterGridViewItemCell&>(*grid.GetCell(index));
    }
    const Ruvo& GetRuvo(int index) const { return *GetCell(index).GetCachRuvo(); }
    void TapCells(std::initializer_list<int> indices) {
        for (const int index : indices) Tap(GetCell(index).GetNode());
    }
    /// Selects the creatures, and confirms their release.
    void Release(std::initializer_list<int> indices) {
        TapCells(indices);
        Tap(releasePath);
        TapInPopup(yesPath);
    }
    /// Returns the number on a selected creature, or "none" if it isn't selected.
    std::string GetNumber(int index) const {
        const host::Node& label = *GetCell(index).GetNode().Find("child/Selection");
        return label.IsActive() ? label.Find("txtSelection")->Get<UIText>()->GetText() : "none";
    }
    /// Returns the UIDs of the creatures that the confirmation popup shows.
    static std::vector<std::string> GetUidsInConfirmation() {
        std::vector<std::string> uids;
        for (const auto* const cell :
             FindInPopup("Bg").GetAllInChildren<GameCharacterGridViewItemCell>()) {
            if (cell->GetNode().IsActiveInHierarchy()) uids.push_back(cell->GetCachRuvo()->UID());
        }
        return uids;
    }

    static constexpr const char* releasePath = "Actions/Buttons/btnSell";
};

TEST_F(CreatureRelease, AtMostTenCreaturesCanBeSelected) {
    TapCells({0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10});
    EXPECT_EQ(GetNumber(9), "10");
    EXPECT_EQ(GetNumber(10), "none");
}

TEST_F(CreatureRelease, DeselectingChangesNumbersOfOthers) {
    TapCells({0, 1, 2});
    EXPECT_EQ(GetNumber(2), "3");
    TapCells({0});
    EXPECT_EQ(GetNumber(0), "none");
    EXPECT_EQ(GetNumber(1), "1");
    EXPECT_EQ(GetNumber(2), "2");
}

TEST_F(CreatureRelease, ConfirmationShowsSelectedCreatures) {
    TapCells({0, 2});
    Tap(releasePath);
    EXPECT_THAT(GetUidsInConfirmation(), ElementsAre(GetRuvo(0).UID(), GetRuvo(2).UID()));
}

TEST_F(CreatureRelease, ConfirmationShowsHundredCoinsPerLevel) {
    TapCells({0, 2});
    Tap(releasePath);
    EXPECT_EQ(FindInPopup("Bg/GameObject/MoneyGroup/Coin").Get<UIText>()->GetText(),
              LanguageMgr::GetNumberString(100 * (GetRuvo(0).Level() + GetRuvo(2).Level())));
}

TEST_F(CreatureRelease, RequestContainsSelectedCreatures) {
    CaptureRequests();
    Release({0, 2});
    EXPECT_THAT(sentRequests,
                ElementsAre(AllOf(HasSubstr(GetRuvo(0).UID()), HasSubstr(GetRuvo(2).UID()))));
}

TEST_F(CreatureRelease, ChangesNothingBeforeServerResponds) {
    CaptureRequests();
    const int32_t previousCoins = Me().Money();
    const int32_t previousCount = Me().Ruvos().GetCount();
    Release({0, 2});
    ASSERT_THAT(sentRequests, SizeIs(1));
    EXPECT_EQ(Me().Money(), previousCoins);
    EXPECT_EQ(Me().Ruvos().GetCount(), previousCount);
}

/// A fixture for the screen on which the player edits the teams. The first team has a leader and
/// another member. The other teams are empty.
struct TeamEditing : CreatureScreens {
    static constexpr int32_t firstTeam = 0, otherTeam = 3;

    TeamEditing() {
        const RuvoList all = Me().Ruvos().GetAllRuvo();
        leader = all[0]->UID();
        member = all[1]->UID();
        newcomer = all[5]->UID();
        Me().Teams().SetTeam({});
        SetMembers(firstTeam, {leader, member, none});
        Show("TeamEditLayer");
        CaptureRequests();
    }
    static void SetMembers(int32_t team, const Team::Members& uids) {
        for (int32_t slot = 0; slot < std::ssize(uids); ++slot) {
            Me().Teams().SetTeamMember(team, slot, uids[static_cast<std::size_t>(slot)]);
        }
    }
    static const Team::Members& GetMembers(int32_t team) {
        return Me().Teams().GetTeam(team)->GetMembers();
    }
    /// Opens the picker for a slot, and selects a creature or `none`.
    void Select(int32_t team, int32_t slot, const std::string& uid) {
        auto& layer = dynamic_cast<TeamEditUILayer&>(*screen);
        layer.OnTeamIdxChanged(team);
        layer.select(slot);
        HUDController::Instance().DismissHUD<RuvoSelectHUD>();
        layer.OnRuvoSelectChanged(Me().Ruvos().getRuvo(uid));
    }

    void ShowNextTeam() { Tap("Container/TeamIdx/btnNext"); }
    void ShowPreviousTeam() { Tap("Container/TeamIdx/btnPre"); }
    bool IsBestCommandVisible() const {
        return FindNode("Container/BestCommandLocator/Best/Text").Parent()->IsActiveInHierarchy();
    }
    /// Returns the first team in the only request.
    Json GetSentTeam() const {
        if (sentRequests.size() != 1) throw std::runtime_error("Expected a single request");
        return ParseJson(sentRequests[0], "request").at("teams").at(firstTeam);
    }

    const std::string none;
    std::string leader, member, newcomer;
    int32_t eventCount = 0;
    const Subscription subscription =
        Me().Teams().OnTeamsChanged.Subscribe([this](const Team&) { ++eventCount; });
};

TEST_F(TeamEditing, TappingMemberOpensCreaturePicker) {
    Tap("Container/MemberGroup/CharacterSlot (1)/CharPreviewLocator");
    EXPECT_TRUE(ObjectExists("RuvoSelectHUD"));
}

TEST_F(TeamEditing, TeammatesSwapPlaces) {
    Select(firstTeam, 0, member);
    EXPECT_THAT(GetMembers(firstTeam), ElementsAre(member, leader, none));
    Select(firstTeam, 1, member);
    EXPECT_THAT(GetMembers(firstTeam), ElementsAre(leader, member, none));
}

TEST_F(TeamEditing, SelectingCurrentMemberChangesNothing) {
    Select(firstTeam, 1, member);
    EXPECT_THAT(GetMembers(firstTeam), ElementsAre(leader, member, none));
}

TEST_F(TeamEditing, ChangedTeamIsSentToServer) {
    Select(firstTeam, 2, newcomer);
    const Json sentTeam = GetSentTeam();
    EXPECT_EQ(sentTeam.at("teamname"), "team 1");
    EXPECT_EQ(sentTeam.at("uid"), Json::array({leader, member, newcomer}));
}

TEST_F(TeamEditing, LeaderOfFirstTeamCannotBeRemoved) {
    Select(firstTeam, 0, none);
    EXPECT_THAT(GetMembers(firstTeam), ElementsAre(leader, member, none));
    EXPECT_THAT(sentRequests, IsEmpty());
}

TEST_F(TeamEditing, OnlyMemberOfFirstTeamStaysLeader) {
    SetMembers(firstTeam, {leader, none, none});
    Select(firstTeam, 1, leader);
    EXPECT_THAT(GetMembers(firstTeam), ElementsAre(leader, none, none));
    EXPECT_THAT(sentRequests, IsEmpty());
}

TEST_F(TeamEditing, OtherTeamsNeedNoLeader) {
    SetMembers(otherTeam, {leader, member, newcomer});
    Select(otherTeam, 0, none);
    EXPECT_THAT(GetMembers(otherTeam), ElementsAre(none, member, newcomer));
    Select(otherTeam, 1, none);
    EXPECT_THAT(GetMembers(otherTeam), ElementsAre(none, none, newcomer));
    EXPECT_THAT(sentRequests, SizeIs(2));
}

TEST_F(TeamEditing, SwapRaisesEventForEachSlot) {
    Select(firstTeam, 0, member);
    EXPECT_EQ(eventCount, 3);
}

TEST_F(TeamEditing, NewMemberRaisesNoEvent) {
    Select(firstTeam, 2, newcomer);
    ASSERT_THAT(GetMembers(firstTeam), ElementsAre(leader, member, newcomer));
    EXPECT_EQ(eventCount, 0);
}

TEST_F(TeamEditing, EmptyTeamHasNoBestCommand) {
    EXPECT_TRUE(IsBestCommandVisible());
    ShowNextTeam();
    EXPECT_FALSE(IsBestCommandVisible());
    ShowPreviousTeam();
    EXPECT_TRUE(IsBestCommandVisible());
}

/// The account data that requests on these screens can change.
struct AccountState {
    int32_t coins = 0, creatures = 0, lifePoints = 0, potions = 0;
    std::vector<std::string> team;

    bool operator==(const AccountState&) const = default;
    friend void PrintTo(const AccountState& state, std::ostream* out) {
        *out << state.coins << " coins, " << state.creatures << " creatures, " << state.lifePoints
             << " life points, " << state.potions << " potions, team "
             << testing::PrintToString(state.team);
    }
};

/// A fixture that disconnects the game at various moments. All creatures have one life point.
struct CreatureRequests : CreatureScreens {
    CreatureRequests()
        : CreatureScreens([](practice::Account& account) {
              AddWeeksOfProgress(account);
              for (auto& ruvo : *account.profile.ruvos) ruvo->lifePoint = 1;
          }) {}

    static AccountState GetState() {
        const auto& team = Me().Teams().GetTeam(0)->GetMembers();
        AccountState state{.coins = Me().Money(),
                           .creatures = Me().Ruvos().GetCount(),
                           .potions = Me().GetQuantity(Def::LpPotion),
                           .team = {team.begin(), team.end()}};
        for (const auto& ruvo : Me().Ruvos().GetAllRuvo()) state.lifePoints += ruvo->LP();
        return state;
    }
    /// Returns a creature that isn't on any team and still has one life point.
    static std::shared_ptr<Ruvo> FindFreeCreature() {
        const auto isFree = [](const Ruvo& ruvo) {
            return !Me().Ruvos().IsOnTeam(ruvo.UID()) && ruvo.LP() == 1;
        };
        return Me().Ruvos().GetAllRuvo(isFree).at(0);
    }
    /// Sends a request about a free creature three times, and disconnects before it is sent, before
    /// the response arrives, and afterwards. Checks that `change` is applied to the account either
    /// completely or not at all.
    void ExpectAtomic(const std::function<void(const Ruvo&)>& sendRequest,
                      const std::function<void(const Ruvo&, AccountState&)>& change) {
        for (const int frames : {0, 2}) {
            const auto ruvo = FindFreeCreature();
            const AccountState previous = GetState();
            AccountState expected = previous;
            change(*ruvo, expected);
            sendRequest(*ruvo);
            for (int i = 0; i < frames; ++i) app.AdvanceFrame();
            game.RestartServerAndReturnHome();
            EXPECT_THAT(GetState(), AnyOf(previous, expected))
                << "disconnected after " << frames << " frames";
        }
        const auto ruvo = FindFreeCreature();
        AccountState expected = GetState();
        change(*ruvo, expected);
        sendRequest(*ruvo);
        RunUntil([&] {
            return !Service<ServerLink>().pendingRequests.IsPlayerWaiting() &&
                   GetState() == expected;
        });
        game.RestartServerAndReturnHome();
        EXPECT_EQ(GetState(), expected) << "disconnected after the response";
    }
};

TEST_F(CreatureRequests, TeamChangeIsAtomic) {
    constexpr int32_t slot = 1;
    ExpectAtomic(
        [](const Ruvo& newMember) {
            Me().Teams().SetTeamMember(0, slot, newMember.UID());
            Me().SendTeams();
        },
        [](const Ruvo& newMember, AccountState& state) { state.team[slot] = newMember.UID(); });
}

TEST_F(CreatureRequests, ReleaseIsAtomic) {
    ExpectAtomic([](const Ruvo& ruvo) { SendReleaseRequest({ruvo.UID()}); },
                 [](const Ruvo& ruvo, AccountState& state) {
                     state.creatures -= 1;
                     state.lifePoints -= ruvo.LP();
                     state.coins += Def::GetReleaseValue(ruvo.Level());
                 });
}

TEST_F(CreatureRequests, PotionUseIsAtomic) {
    const int32_t effect = Service<StaticDataContainer>().GetItemData()[Def::LpPotion].amount;
    ExpectAtomic(
        [](const Ruvo& ruvo) {
            Service<ServerLink>().send(C2SPetUsePotionRequest::Build(ruvo.UID(), Def::LpPotion));
        },
        [=](const Ruvo&, AccountState& state) {
            state.potions -= 1;
            state.lifePoints += effect;
        });
}

/// A fixture for a new player, who knows the first species, but not the second one.
struct Handbook : CreatureScreens {
    static constexpr int known = 0, unknown = 1;

    Handbook() : CreatureScreens({}) { Show("GeneralCharacterHandBookLayer"); }
    const host::Node& GetCell(int index) const {
        return screen->GetNode().GetInChildren<GridView>()->GetCell(index)->GetNode();
    }
    std::string GetNumber(int index) const {
        return GetCell(index).Find("child/Status/Text")->Get<UIText>()->GetText();
    }
};

TEST_F(Handbook, ShowsOnlyNumberOfUnknownSpecies) {
    EXPECT_FALSE(GetCell(known).Find("child/imgUnknown")->IsActive());
    EXPECT_THAT(GetNumber(known), HasSubstr("No. 001"));
    EXPECT_TRUE(GetCell(unknown).Find("child/imgUnknown")->IsActive());
    EXPECT_THAT(GetNumber(unknown), HasSubstr("No. 002"));
}

TEST_F(Handbook, OpensOnlyKnownSpecies) {
    Tap(GetCell(unknown));
    EXPECT_EQ(Current(), "GeneralCharacterHandBookLayer");
    Tap(GetCell(known));
    EXPECT_EQ(Current(), "GameCharacterInfoLayer");
}

TEST_F(CreatureScreens, InventoryCountsEggsSeparately) {
    Me().Ruvos().clear();
    Me().Ruvos().updateRuvos(
        {CreateRuvo("a", 1), CreateRuvo("b", 2),
         CreateRuvo("egg in the alliance's nest", 3, RuvoStatus::kLocateGuild)});
    Show("GameInventoryLayer");
    EXPECT_EQ(GetTextAt("RuvoCounter/Text"), "Castle 3/60\n(Ruvo 2 + Eggs 1)");
}

TEST_F(CreatureScreens, PartnerCounterIgnoresFilter) {
    constexpr int32_t fireSpecies = 1, woodSpecies = 4;
    Me().OnceRuvos().Add("a", CreateRuvo("a", fireSpecies));
    Me().OnceRuvos().Add("b", CreateRuvo("b", woodSpecies));
    Show("GameOnceRuvoLayer");
    Service<RuvoSortingManager>().SetSorting(Def::SortingOptions::Level, true, {Def::Nature::Fire});
    EXPECT_THAT(screen->GetNode().GetInChildren<InventoryPartnerPage>()->Data(), SizeIs(1));
    EXPECT_THAT(GetTextAt("RuvoCounter/Text"), StartsWith("2/"));
}

TEST_F(CreatureScreens, CreatureListsCanBeOpened) {
    RegisterWaitingComponents();
    for (const char* const name : {"GameInventoryLayer_Item", "GameOnceRuvoLayer",
                                   "GameCharacterListLayer", "GameCharacterSellLayer"}) {
        Show(name);
        EXPECT_TRUE(FindNode("Container").IsActiveInHierarchy()) << name;
    }
}

/// A fixture for the popup that shows a creature's attributes after a battle. A creature without
/// life points is exhausted, which reduces its attributes to 1.
struct GrowthPopup : CreatureScreens {
    /// Raises the creature's level by one, and returns the experience that it has gained.
    int32_t LevelUp() {
        const int32_t previousExp = ruvo->Exp();
        ruvo->LevelUp(ruvo->RuvoData().GetRequiredExp(ruvo->Level() + 1));
        return ruvo->Exp() - previousExp;
    }
    static std::string GetHpText() {
        return FindInPopup("RuvoDetail/Basic/Attribute/0 (1)/BgR/txtValue")
            .Get<UIText>()
            ->GetText();
    }
    static std::vector<float> GetChart() {
        return FindInPopup("RuvoDetail/Basic/Value/OutStandValue")
            .Get<host::Polygon>()
            ->CornerDistances();
    }

    const std::shared_ptr<Ruvo> ruvo = Me().Ruvos().GetAllRuvo().front();
    BattleResultPopupCharHUD& popup = *OpenPopup<BattleResultPopupCharHUD>();
};

TEST_F(GrowthPopup, ShowsFullHpOfExhaustedCreature) {
    const int32_t previousHp = ruvo->HP();
    const int32_t gainedExp = LevelUp();
    const int32_t hp = ruvo->HP();
    ruvo->ChangeLP(0);
    popup.SetDisplay(ruvo, gainedExp, {});
    EXPECT_EQ(GetHpText(), Format("{0} <color=#FFFFFFFF>+{1}</color>", hp, hp - previousHp));
}

TEST_F(GrowthPopup, ChartIgnoresExhaustion) {
    constexpr int32_t gainedExp = 0;
    popup.SetDisplay(ruvo, gainedExp, {});
    const std::vector<float> chart = GetChart();
    ruvo->ChangeLP(0);
    popup.SetDisplay(ruvo, gainedExp, {});
    EXPECT_EQ(GetChart(), chart);
}

}  // namespace
}  // namespace ruvo
