#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "economy/breeding/GameCoupleCutScene.h"
#include "economy/hatching/GameHatchScene.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/GameWithServer.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {
namespace {

struct EggCutscenes : GameWithServer {
    void OpenBreedingCutscene() {
        constexpr int32_t cindle = 1, thistlepip = 4;
        bool isLoaded = false;
        SceneManager::Instance().pushCutScene(
            Def::GameCoupleCutScene,
            {{GameCoupleCutScene::kLeft, cindle},
             {GameCoupleCutScene::kRight, thistlepip},
             {GameCoupleCutScene::kNewEgg, Me().Ruvos().GetAllRuvo().front()->UID()}},
            [&](bool isOpen) { isLoaded = isOpen; });
        RunUntil([&] { return isLoaded; });
    }
    static bool IsOpen(std::string_view scene) {
        return Service<host::Scenes>().Find(scene) != nullptr;
    }
};

TEST_F(EggCutscenes, BreedingCutsceneReportsItsEndOnce) {
    StartGame();
    int endCount = 0;
    const Subscription subscription = NotificationHelper::Instance().On(
        NotificationDef::kEventOnCoupleCutSceneEnd, [&] { ++endCount; });
    OpenBreedingCutscene();

    constexpr double minDuration = 7, maxDuration = 8;
    app.RunFor(minDuration);
    EXPECT_TRUE(IsOpen(Def::GameCoupleCutScene));
    EXPECT_EQ(endCount, 0);
    app.RunFor(maxDuration - minDuration);
    EXPECT_FALSE(IsOpen(Def::GameCoupleCutScene));
    EXPECT_EQ(endCount, 1);
}

TEST_F(EggCutscenes, HatchingCutsceneLeadsToNewCreatureScreen) {
    StartGame();
    constexpr int32_t purpleEgg = 4;
    SceneManager::Instance().pushCutScene(Def::GameEggHatchScene,
                                          {{NewCreature::kRuvo, Me().Ruvos().GetAllRuvo().front()},
                                           {NewCreature::kEggGrade, purpleEgg},
                                           {NewCreature::kIsNew, true}});
    RunUntil([&] { return IsOpen(Def::GameEggHatchScene); });
    constexpr double maxDuration = 10;
    app.RunFor(maxDuration);
    EXPECT_FALSE(IsOpen(Def::GameEggHatchScene));
    ASSERT_TRUE(IsOpen(Def::GameGetNewCharacterCutScene));

    finger.Tap("GameGetNewCharacterCutScene/Screens/GameGetNewCharacterLayer/BtnConfirm");
    RunUntil([] { return !SceneManager::Instance().IsCutSceneOpen(); });
}

}  // namespace
}  // namespace ruvo
