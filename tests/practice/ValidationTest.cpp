#include <gtest/gtest.h>

#include "tests/practice/Actions.h"
#include "wire/messages/AllianceRequests.h"
#include "wire/messages/BattleRequests.h"
#include "wire/messages/LobbyRequests.h"

namespace ruvo {
namespace {

using enum practice::RequestError;

/// A request that the server should reject, and the reason.
struct InvalidRequest {
    InvalidRequest(std::string_view description,
                   const std::derived_from<OutComeRequest> auto& request,
                   practice::RequestError error)
        : description(description),
          packet{PacketType::kStreamPacket, EncodeRequest(request)},
          error(error) {}

    std::string_view description;
    Packet packet;
    practice::RequestError error;
};

std::map<std::string, std::string> ReadAllFiles(const std::filesystem::path& folder) {
    std::map<std::string, std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.is_regular_file()) files[entry.path()] = *host::ReadFile(entry.path());
    }
    return files;
}

/// A fixture for invalid requests, each of which has exactly one fault.
struct PracticeValidation : TwoPlayersTest {
    PracticeValidation() {
        ChangeAccount(ada, FinishTutorial);
        ChangeAccount(bob, FinishTutorial);
        const MPProfile me = ada.GetProfile();
        teamMember = *me.ruvos->at(0)->uid;
        otherTeamMember = *me.ruvos->at(1)->uid;
        egg = *GetEgg(me).uid;
        bobsRuvo = *bob.GetProfile().ruvos->at(0)->uid;
    }

    /// Adds a creature to a player's account, and returns its UID.
    std::string AddRuvo(const Player& player, RuvoStatus status = RuvoStatus::kLocateUnknown) {
        constexpr int32_t species = 1;
        const MPRuvoStruct ruvo = practice::MakeRuvo(species, player.name, status);
        ChangeAccount(player,
                      [&](practice::Account& account) { account.profile.ruvos->push_back(ruvo); });
        return *ruvo.uid;
    }
    /// Adds a creature to a player's account, and offers it on the market. Returns its UID.
    std::string AddOfferedRuvo(Player& player) {
        const std::string ruvo = AddRuvo(player);
        player.Request(C2SAuctionSellItem::Build({ruvo, 1}));
        return ruvo;
    }

    /// Sends Ada's requests. Expects that the server rejects each one, and changes nothing.
    void ExpectRejection(std::initializer_list<InvalidRequest> requests) {
        const auto initialFiles = ReadAllFiles(folder);
        const std::string initialState = ServerState();
        for (const auto& [description, packet, error] : requests) {
            SCOPED_TRACE(description);
            ada.Send(packet);
            EXPECT_EQ(AwaitError(ada), Refused(error));
            EXPECT_EQ(ReadAllFiles(folder), initialFiles);
            EXPECT_EQ(ServerState(), initialState);
        }
    }

    static constexpr int32_t noTrend = 0, leftTrend = -50;
    struct BreedingChoices {
        int32_t trend = noTrend;
        std::vector<int32_t> skills = {}, attributes = {};
    };
    /// Returns a request to breed two of Ada's creatures.
    C2SCouple Breed(const BreedingChoices& choices) const {
        constexpr int32_t ownCreature = 0;
        return C2SCouple::Build(teamMember, ownCreature, otherTeamMember, ownCreature,
                                choices.trend, choices.skills, choices.attributes);
    }

    static constexpr int32_t firstTeam = 0, unknownId = 99;
    std::string teamMember, otherTeamMember, egg, bobsRuvo;
};

TEST_F(PracticeValidation, InvalidCreatureRequestsHaveNoEffect) {
    constexpr int32_t price = 24, wrongPrice = 1;
    ExpectRejection({
        {"level up for the wrong price", C2SRuvoLevelUp::Build(wrongPrice, teamMember), WrongPrice},
        {"level up Bob's creature", C2SRuvoLevelUp::Build(price, bobsRuvo), UnknownObject},
        {"level up an egg", C2SRuvoLevelUp::Build(price, egg), InvalidState},
        {"release Bob's creature", C2SRuvoSellRequest::Build({egg, bobsRuvo}), UnknownObject},
        {"release nothing", C2SRuvoSellRequest::Build({}), InvalidState},
        {"release a member of a team", C2SRuvoSellRequest::Build({egg, teamMember}), InvalidState},
        {"transfer an unknown species", C2STransferPet::Build(1, 1, 1, 1, 1, unknownId),
         UnknownObject},
    });
}

TEST_F(PracticeValidation, InvalidBreedingRequestsHaveNoEffect) {
    constexpr int32_t ownCreature = 0, singleUsePartner = 1;
    const auto breedWith = [&](const std::string& partner, int32_t type) {
        return C2SCouple::Build(teamMember, ownCreature, partner, type, noTrend, {}, {});
    };
    ExpectRejection({
        {"breed a creature with itself", breedWith(teamMember, ownCreature), InvalidState},
        {"breed with Bob's creature", breedWith(bobsRuvo, ownCreature), UnknownObject},
        {"breed with an unknown partner", breedWith("nobody", singleUsePartner), UnknownObject},
    });
}

TEST_F(PracticeValidation, BreedingChoicesWithoutStonesHaveNoEffect) {
    ExpectRejection({{"choose a trend", Breed({.trend = leftTrend}), InsufficientFunds}});
}

TEST_F(PracticeValidation, InvalidBreedingChoicesHaveNoEffect) {
    constexpr int32_t attack = 1, unknownAttribute = -7, otherSpeciesSkill = 40;
    ChangeAccount(ada, [](practice::Account& account) {
        for (const int32_t stone : {Def::DNAStone, Def::SkillStone, Def::AttrStone})
            account.AddItem({stone, 1, {}, {}});
    });
    ExpectRejection({
        {"lock an attribute without a trend", Breed({.attributes = {attack}}), InvalidState},
        {"lock a skill that the preferred parent doesn't have",
         Breed({.trend = leftTrend, .skills = {otherSpeciesSkill}}), InvalidState},
        {"lock an attribute that doesn't exist",
         Breed({.trend = leftTrend, .attributes = {unknownAttribute}}), InvalidState},
    });
}

TEST_F(PracticeValidation, RepeatedBreedingStepsHaveNoEffect) {
    constexpr int32_t breedingTutorial = 2;
    ChangeAccount(ada, [](practice::Account& account) {
        account.profile.finishPopupTutorial = {{breedingTutorial}};
        MPLastCoupleRecord& lastBreeding = account.profile.lastCoupleRecord.emplace();
        lastBreeding.ruvoUID = "a newer egg";
        lastBreeding.rerollCount = Def::maxRerolls;  // the number of rerolls left
    });
    ExpectRejection({
        {"repeat the breeding tutorial", C2SPetAdvCoupleTutorialRequest::Build(breedingTutorial),
         InvalidState},
        {"reroll an old egg", C2SCoupleRegenerateAttributeRequest::Build(egg), InvalidState},
    });
}

TEST_F(PracticeValidation, InvalidHatchingRequestsHaveNoEffect) {
    const std::string hatchingEgg = AddRuvo(ada, RuvoStatus::kLocateEgg);
    ada.Request(C2SHatchEgg::Build(hatchingEgg, Def::HatchNestType::Self));
    ExpectRejection({
        {"hatch an egg outside a nest", C2SRuvoStatusUpdate::Build(egg), InvalidState},
        {"use a shared nest without an alliance",
         C2SHatchEgg::Build(egg, Def::HatchNestType::Guild), NotInAlliance},
        {"use the tutorial's boost after the tutorial",
         C2SHatchBoost::Build(hatchingEgg, Def::HatchBoostType::Tutorial), InvalidState},
    });
}

TEST_F(PracticeValidation, InvalidItemRequestsHaveNoEffect) {
    constexpr int32_t shield = 55, potionTutorial = 1;
    const std::string& exhaustedRuvo = teamMember;
    const std::string& restedRuvo = otherTeamMember;
    ChangeAccount(ada, [&](practice::Account& account) {
        account.GetRuvo(exhaustedRuvo).lifePoint = 0;
        // The first potion is free.
        account.profile.finishPopupTutorial = {{potionTutorial}};
    });
    ExpectRejection({
        {"use a missing potion", C2SPetUsePotionRequest::Build(exhaustedRuvo, Def::LpPotion),
         InsufficientFunds},
        {"give a rested creature a potion",
         C2SPetUsePotionRequest::Build(restedRuvo, Def::LpPotion), InvalidState},
        {"use coins as a potion", C2SPetUsePotionRequest::Build(exhaustedRuvo, Def::CoinItemId),
         InvalidState},
        {"use a missing shield", C2SUseItem::Build(shield), InsufficientFunds},
        {"use coins as a shield", C2SUseItem::Build(Def::CoinItemId), InvalidState},
    });
}

TEST_F(PracticeValidation, InvalidOffersHaveNoEffect) {
    const std::string freeRuvo = AddRuvo(ada);
    ExpectRejection({
        {"sell for a negative price", C2SAuctionSellItem::Build({freeRuvo, -5}), WrongPrice},
        {"sell an egg", C2SAuctionSellItem::Build({egg, 5}), InvalidState},
        {"sell a member of a team", C2SAuctionSellItem::Build({teamMember, 5}), InvalidState},
        {"sell Bob's creature", C2SAuctionSellItem::Build({bobsRuvo, 5}), UnknownObject},
        {"withdraw an egg", C2SAuctionCancelSellItem::Build(egg), InvalidState},
    });
}

TEST_F(PracticeValidation, InvalidPurchasesHaveNoEffect) {
    constexpr int32_t coinOffer = 4, unknownOffer = 0;
    const std::string ownOffer = AddOfferedRuvo(ada), bobsOffer = AddOfferedRuvo(bob);
    ChangeAccount(ada, [](practice::Account& account) { account.profile.coupleRuvoCapacity = 0; });
    ExpectRejection({
        {"buy a creature that isn't for sale", C2SAuctionBuyItem::Build(bobsRuvo), Sold},
        {"buy one's own creature", C2SAuctionBuyItem::Build(ownOffer), InvalidState},
        {"buy a creature without room", C2SAuctionBuyItem::Build(bobsOffer), CapacityReached},
        {"buy a negative amount", C2SBuyItem::Build(coinOffer, -3), InvalidState},
        {"buy more than one can afford", C2SBuyItem::Build(coinOffer, 99), InsufficientFunds},
        {"buy an unknown offer", C2SBuyItem::Build(unknownOffer, 1), InvalidState},
    });
}

TEST_F(PracticeValidation, InvalidClaimsHaveNoEffect) {
    constexpr int32_t openQuest = 1, dailyGroup = 0;
    ExpectRejection({
        {"claim the reward of an open quest",
         C2SQuestClaimRewardRequest::Build(openQuest, dailyGroup), InvalidState},
        {"claim the reward of an unknown contest", C2SSPRankingClaimRequest::Build(unknownId),
         InvalidState},
    });
}

TEST_F(PracticeValidation, InvalidDungeonRequestsHaveNoEffect) {
    constexpr int32_t openLevel = 101, lockedLevel = 105, missingTeam = 4;
    constexpr int32_t boost = Def::DoubleExpMoney;
    ExpectRejection({
        {"enter a locked level", C2SEnterDungeonRequest::Build(lockedLevel, {}, firstTeam),
         InvalidState},
        {"enter a level without a team", C2SEnterDungeonRequest::Build(openLevel, {}, missingTeam),
         InvalidTeam},
        {"use a missing boost", C2SEnterDungeonRequest::Build(openLevel, {boost}, firstTeam),
         InsufficientFunds},
        {"use a boost twice", C2SEnterDungeonRequest::Build(openLevel, {boost, boost}, firstTeam),
         InvalidState},
        {"win without a battle",
         C2SFinishDungeonRequest::Build(NetFinishStatus::Win, {9}, 14, 3, 9, 9), InvalidState},
    });
}

TEST_F(PracticeValidation, InvalidInvasionRequestsHaveNoEffect) {
    constexpr int32_t withVideo = 0;
    ExpectRejection({
        {"invade a player who hasn't been found",
         C2SLobbyEnterAggressionRequest::Build(bob.id, firstTeam), InvalidState},
        {"win without an invasion", C2SFinishAggressionRequest::Build(NetFinishStatus::Win, {9}),
         InvalidState},
        {"rescue a free creature", C2SEnterResqueRequest::Build(bobsRuvo, firstTeam), AlreadyFree},
        {"shorten the captivity of an egg", C2SRedeuceKidnapRequest::Build(egg, withVideo),
         InvalidState},
    });
}

TEST_F(PracticeValidation, InvalidAllianceRequestsHaveNoEffect) {
    constexpr auto mode = AllianceInviteMode::kInviteModeAuto;
    constexpr int32_t skill = 1, coins = 100;
    const std::vector<int32_t> badge = {1, 2, 3, 4, 5, 6};
    ExpectRejection({
        {"found an alliance without enough coins",
         C2SAllianceCreateRequest::Build("A", mode, badge, ""), InsufficientFunds},
        {"dissolve no alliance", C2SAllianceDismissRequest::Build(), NotInAlliance},
        {"donate without an alliance", C2SAllianceSkillDonateRequest::Build(skill, coins),
         NotInAlliance},
    });
}

}  // namespace
}  // namespace ruvo
