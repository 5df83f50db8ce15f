#include <gmock/gmock.h>

#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/ServerTime.h"
#include "economy/breeding/GameCoupleCutScene.h"
#include "economy/hatching/GameHatchScene.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/OfflineGame.h"

namespace ruvo {
namespace {

/// A fixture with an egg in the hatchery's first nest.
struct Hatchery : OfflineGame {
    /// Opens the hatchery. The egg is ready after the given time.
    void OpenWithEgg(int64_t secondsUntilHatching) {
        SetRemainingSeconds(secondsUntilHatching);
        Me().Ruvos().updateRuvos({egg});
        Open(Def::GameHatchLayer);
    }
    void OpenWithReadyEgg() { OpenWithEgg(0); }
    void SetRemainingSeconds(int64_t seconds) const {
        egg->SetHatchTimeStamp(Service<ServerTime>().NowTicks() + seconds);
    }
    /// Simulates an update from the server, by whose clock the egg isn't ready yet.
    void ReceiveUnreadyEgg() const {
        SetRemainingSeconds(30 * minute);
        Me().Ruvos().updateRuvos({egg});
    }
    static void CompleteRequest() { Service<ServerLink>().pendingRequests = {}; }
    static void TapNest() { TapInScreen("Container/Locator0/EggSlotCell/UIButton"); }
    static bool IsBoostOffered() { return ObjectExists("HatchBoostHUD"); }

    static constexpr int64_t minute = 60;
    static constexpr int32_t anySpecies = 2;
    const std::shared_ptr<Ruvo> egg = CreateRuvo("egg", anySpecies, RuvoStatus::kLocateHatch);
};

TEST_F(Hatchery, BoostCostsOneGemPerTenMinutes) {
    OpenWithEgg(31 * minute);
    TapNest();
    EXPECT_EQ(GetTextAt("HatchBoostHUD/Bg/Buttons/Gems/txtCost"), "3")
        << "the last minute should be free";
}

TEST_F(Hatchery, PlayerIsToldHowManyGemsAreMissing) {
    constexpr int32_t price = 3, gems = 1;
    Me().SetGems(gems);
    OpenWithEgg(31 * minute);
    TapNest();
    TapAndWait("HatchBoostHUD/Bg/Buttons/Gems/BtnGem");
    EXPECT_EQ(GetPopupText(), Format(LanguageMgr::getText("common/notEnough/gem"), price - gems));
}

TEST_F(Hatchery, EggCanBeTappedAgainIfServerSaysItIsNotReady) {
    OpenWithReadyEgg();
    TapNest();
    EXPECT_THAT(sentRequests, testing::ElementsAre("C2SRuvoStatusUpdate"));
    CompleteRequest();
    ReceiveUnreadyEgg();
    TapNest();
    EXPECT_TRUE(IsBoostOffered());
}

TEST_F(Hatchery, OtherUpdatesDoNotCompleteRequestToHatch) {
    OpenWithReadyEgg();
    TapNest();
    ReceiveUnreadyEgg();
    TapNest();
    EXPECT_FALSE(IsBoostOffered()) << "taps should be ignored until the server responds";
}

struct EggCutscenes : OfflineGame {
    void OpenCutscene(std::string_view scene, const Dictionary& data) {
        SceneManager::Instance().pushCutScene(scene, data);
        RunUntil([&] { return IsOpen(scene); });
    }
    void OpenBreedingCutscene() {
        constexpr int32_t cindle = 1, thistlepip = 4;
        OpenCutscene(Def::GameCoupleCutScene, {{GameCoupleCutScene::kLeft, cindle},
                                               {GameCoupleCutScene::kRight, thistlepip},
                                               {GameCoupleCutScene::kNewEgg, ruvo->UID()}});
    }
    void WaitUntilClosed(std::string_view scene) {
        RunUntil([&] { return !IsOpen(scene); });
    }
    static bool IsOpen(std::string_view scene) {
        return Service<host::Scenes>().Find(scene) != nullptr;
    }

    const std::shared_ptr<Ruvo> ruvo = Me().Ruvos().GetAllRuvo().front();
};

TEST_F(EggCutscenes, BreedingCutsceneReportsItsEndOnce) {
    int endCount = 0;
    const Subscription subscription = NotificationHelper::Instance().On(
        NotificationDef::kEventOnCoupleCutSceneEnd, [&] { ++endCount; });
    OpenBreedingCutscene();
    EXPECT_EQ(endCount, 0);
    WaitUntilClosed(Def::GameCoupleCutScene);
    app.RunFor(1);
    EXPECT_EQ(endCount, 1);
}

TEST_F(EggCutscenes, BreedingCutsceneLastsSevenToEightSeconds) {
    OpenBreedingCutscene();
    app.RunFor(7);
    EXPECT_TRUE(IsOpen(Def::GameCoupleCutScene));
    app.RunFor(1);
    EXPECT_FALSE(IsOpen(Def::GameCoupleCutScene));
}

TEST_F(EggCutscenes, HatchingCutsceneLeadsToNewCreatureScreen) {
    constexpr int32_t purpleEgg = 4;
    OpenCutscene(Def::GameEggHatchScene, {{NewCreature::kRuvo, ruvo},
                                          {NewCreature::kEggGrade, purpleEgg},
                                          {NewCreature::kIsNew, true}});
    WaitUntilClosed(Def::GameEggHatchScene);
    EXPECT_TRUE(IsOpen(Def::GameGetNewCharacterCutScene));
}

TEST_F(EggCutscenes, NewCreatureScreenCanBeClosed) {
    OpenCutscene(Def::GameGetNewCharacterCutScene,
                 {{NewCreature::kRuvo, ruvo}, {NewCreature::kIsNew, true}});
    constexpr double introductionTime = 4;
    app.RunFor(introductionTime);
    finger.Tap("GameGetNewCharacterCutScene/Screens/GameGetNewCharacterLayer/BtnConfirm");
    app.RunFor(1);
    EXPECT_FALSE(SceneManager::Instance().IsCutSceneOpen());
}

}  // namespace
}  // namespace ruvo
