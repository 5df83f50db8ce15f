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

/// True if no other cutscene, scene change, popup or battle is in progress. A battle lasts until
/// its result screen is closed.
bool CanPlayCutscene() {
    using namespace Def;
    constexpr std::string_view cutscenes[] = {kGamePrisonCarCutScene, GameCoupleCutScene,
                                              GameEggHatchScene, GameGetNewCharacterCutScene};
    const auto& open = Service<host::Scenes>();
    return !SceneManager::Instance().IsInTransition() && !MainGameMgr::TryGetInstance() &&
           !HUDController::Instance().AnyAlert() &&
           std::ranges::none_of(cutscenes,
                                [&](auto cutscene) { return open.Find(cutscene) != nullptr; });
}

}  // namespace

void Def::PushPrisonCutScene(int32_t ruvoID, bool isOwn) {
    auto& scenes = SceneManager::Instance();
    scenes.Start([](int32_t captive, bool own) -> host::Routine {
        co_await host::Until(CanPlayCutscene);
        if (!Service<ProfileManager>().IsSignedIn()) co_return;
        const auto onLoaded = [captive, own](bool isOpen) {
            // Retries if a scene change prevented the cutscene.
            if (isOpen || !SceneManager::Instance().IsLoading()) return;
            PushPrisonCutScene(captive, own);
        };
        SceneManager::Instance().pushCutScene(
            kGamePrisonCarCutScene,
            {{GamePrisonCarCutScene::kKidnappedRuvoID, std::vector{captive}},
             {GamePrisonCarCutScene::kIsOwn, own}},
            onLoaded);
    }(ruvoID, isOwn));
}

void GamePrisonCarCutScene::OnCreated() {
    Service<AnimateEventManager>().RegisterEventCallback(*this);
}

void GamePrisonCarCutScene::onSceneLoaded(const Dictionary& data) {
    prisons = data.Get(kKidnappedRuvoID).value_or(prisons);
    if (prisons.empty()) return;
    const bool isOwn = data.Get(kIsOwn).value_or(false);
    const auto whose =
        LanguageMgr::getText(isOwn ? "aggression/captured/own" : "aggression/captured/rivals");
    txtCaption->SetText(Format(whose, Def::GetRuvoName(prisons.front())));
}

void GamePrisonCarCutScene::OnStarted() {
    Start([](GamePrisonCarCutScene& cutscene) -> host::Routine {
        co_await host::Until([&] { return cutscene.worldImage->World() != nullptr; });
        cutscene.ShowCaptive();
    }(*this));
}

void GamePrisonCarCutScene::ShowCaptive() {
    if (prisons.empty()) return;
    const RuvoData& species = Service<StaticDataContainer>().GetRuvoData()[prisons.front()];
    if (species.src.empty() || species.rarity > 0) return;
    host::Node* const place = worldImage->World()->Find("Ride/Car/Box/Seat/Turn/container");
    AnimatControl* const captive = Def::GetRuvo3DModelInstance(species.src, place);
    if (!captive) return;
    captive->GetNode().transform.SetEulerAngles({0, 90, 90});
    captive->PlayAnimation(Def::AnimatType::Sick, true);
}

void GamePrisonCarCutScene::OnCompleteCallback(host::Node& node) {
    // Ignores the end of other animations.
    if (!worldImage->World() || node.Parent() != worldImage->World()) return;
    SceneManager::Instance().UnloadScene(Def::kGamePrisonCarCutScene);
}

}  // namespace ruvo
