#include "social/invasion/GamePrisonCarCutScene.h"

#include <algorithm>

#include "base/Services.h"
#include "base/Text.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "creatures/body/CreatureModels.h"
#include "definitions/LanguageMgr.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Creatures.h"
#include "host/objects/Scenes.h"
#include "player/model/ProfileManager.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

namespace {

/// Returns true if no other cutscene, scene change, popup or battle is in progress. A battle lasts
/// until its result screen is closed.
bool CanPlayCutscene() {
    using namespace Def;
    constexpr std::string_view cutsceneNames[] = {kGamePrisonCarCutScene, GameCoupleCutScene,
                                                  GameEggHatchScene, GameGetNewCharacterCutScene};
    const auto& open = Service<host::Scenes>();
    return !SceneManager::Instance().IsInTransition() && !MainGameMgr::TryGetInstance() &&
           !HUDController::Instance().AnyAlert() &&
           std::ranges::none_of(cutsceneNames,
                                [&](auto cutscene) { return open.Find(cutscene) != nullptr; });
}

}  // namespace

void Def::PushPrisonCutScene(int32_t ruvoID, bool isOwn) {
    auto& scenes = SceneManager::Instance();
    scenes.Start([](int32_t speciesId, bool isOwnCaptive) -> host::Coroutine {
        co_await host::Until(CanPlayCutscene);
        if (!Service<ProfileManager>().IsSignedIn()) co_return;
        const auto onLoaded = [speciesId, isOwnCaptive](bool hasOpened) {
            // Retries if a scene change prevented the cutscene.
            if (hasOpened || !SceneManager::Instance().IsLoading()) return;
            PushPrisonCutScene(speciesId, isOwnCaptive);
        };
        SceneManager::Instance().pushCutScene(
            kGamePrisonCarCutScene,
            {{GamePrisonCarCutScene::kKidnappedRuvoID, std::vector{speciesId}},
             {GamePrisonCarCutScene::kIsOwnRuvo, isOwnCaptive}},
            onLoaded);
    }(ruvoID, isOwn));
}

void GamePrisonCarCutScene::OnCreated() {
    Service<AnimateEventManager>().RegisterEventCallback(*this);
}

void GamePrisonCarCutScene::onSceneLoaded(const Dictionary& data) {
    prisons = data.Get(kKidnappedRuvoID).value_or(prisons);
    if (prisons.empty()) return;
    const bool isOwn = data.Get(kIsOwnRuvo).value_or(false);
    const auto captionFormat =
        LanguageMgr::getText(isOwn ? "aggression/captured/own" : "aggression/captured/rivals");
    captionText->SetText(Format(captionFormat, Def::GetRuvoName(prisons.front())));
}

void GamePrisonCarCutScene::OnStarted() {
    Start([](GamePrisonCarCutScene& cutscene) -> host::Coroutine {
        co_await host::Until([&] { return cutscene.worldImage->GetWorldRoot() != nullptr; });
        cutscene.ShowCaptive();
    }(*this));
}

void GamePrisonCarCutScene::ShowCaptive() {
    if (prisons.empty()) return;
    const RuvoData& speciesData = Service<StaticDataContainer>().GetRuvoData()[prisons.front()];
    if (speciesData.modelName.empty() || speciesData.rarity > 0) return;
    host::Node* const seat = worldImage->GetWorldRoot()->Find("Ride/Car/Box/Seat/Turn/container");
    AnimatControl* const captiveModel = Def::GetRuvo3DModelInstance(speciesData.modelName, seat);
    if (!captiveModel) return;
    captiveModel->GetNode().transform.SetEulerAngles({0, 90, 90});
    captiveModel->PlayAnimation(Def::AnimatType::Sick, true);
}

void GamePrisonCarCutScene::OnCompleteCallback(host::Node& node) {
    // Ignores the end of other animations.
    if (!worldImage->GetWorldRoot() || node.Parent() != worldImage->GetWorldRoot()) return;
    SceneManager::Instance().UnloadScene(Def::kGamePrisonCarCutScene);
}

}  // namespace ruvo
