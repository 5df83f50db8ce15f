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
    /// Takes a screenshot every half second.
    void CaptureScreenshots(const std::string& name, double seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 2); ++i) {
            SaveScreenshot(Format("{0}-{1:00}", name, i));
            app.RunFor(window ? 0.4 : 0.5);
        }
    }
    static bool IsOpen(std::string_view scene) {
        return Service<host::Scenes>().Find(scene) != nullptr;
    }
};

TEST_F(EggCutscenes, BreedingCutsceneReportsItsEndOnce) {
    StartGame();
    const auto egg = Me().Ruvos().GetAllRuvo().front();
    bool isLoaded = false;
    int endCount = 0;
    Subscription subscription;
    NotificationHelper::Instance().register_(NotificationDef::kEventOnCoupleCutSceneEnd,
                                             subscription, [&](const AnyRef&) { ++endCount; });
    SceneManager::Instance().pushCutScene(Def::GameCoupleCutScene,
                                          {{GameCoupleCutScene::kLeft, 1},
                                           {GameCoupleCutScene::kRight, 4},
                                           {GameCoupleCutScene::kNewEgg, egg->UID()}},
                                          [&](bool isOpen) { isLoaded = isOpen; });
    RunUntil([&] { return isLoaded; });
    CaptureScreenshots("couple", 7);
    EXPECT_TRUE(IsOpen(Def::GameCoupleCutScene));
    EXPECT_EQ(endCount, 0);
    app.RunFor(1);
    EXPECT_FALSE(IsOpen(Def::GameCoupleCutScene));
    EXPECT_EQ(endCount, 1);
}

TEST_F(EggCutscenes, HatchingCutsceneLeadsToNewCreatureScreen) {
    StartGame();
    SceneManager::Instance().pushCutScene(Def::GameEggHatchScene,
                                          {{NewCreature::kRuvo, Me().Ruvos().GetAllRuvo().front()},
                                           {NewCreature::kEggGrade, 4},
                                           {NewCreature::kIsNew, true}});
    RunUntil([&] { return IsOpen(Def::GameEggHatchScene); });
    CaptureScreenshots("hatch", 10);
    EXPECT_FALSE(IsOpen(Def::GameEggHatchScene));
    ASSERT_TRUE(IsOpen(Def::GameGetNewCharacterCutScene));
    finger.Tap("GameGetNewCharacterCutScene/Screens/GameGetNewCharacterLayer/BtnConfirm");
    app.RunFor(0.5);
    EXPECT_FALSE(SceneManager::Instance().IsCutSceneOpen());
}

}  // namespace
}  // namespace ruvo
