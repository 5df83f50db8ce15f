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

/// One film after the other, and none while scenes change, behind a popup or before a battle's
/// result is closed.
bool CanFilmBegin() {
    using namespace Def;
    constexpr std::string_view films[] = {kGamePrisonCarCutScene, GameCoupleCutScene,
                                          GameEggHatchScene, GameGetNewCharacterCutScene};
    const auto& open = Service<host::Scenes>();
    return !SceneManager::Instance().IsOnTheWay() && !MainGameMgr::InstanceIfAny() &&
           !HUDController::Instance().AnyAlert() &&
           std::ranges::none_of(films, [&](auto film) { return open.Find(film) != nullptr; });
}

}  // namespace

void Def::PushPrisonCutScene(int32_t ruvoID, bool isOwn) {
    auto& scenes = SceneManager::Instance();
    scenes.Start([](int32_t captive, bool own) -> host::Routine {
        co_await host::Until(CanFilmBegin);
        if (!Service<ProfileManager>().IsSignedIn()) co_return;
        const auto onLoaded = [captive, own](bool isOpen) {
            // It gives way to a change of scene, and comes after that.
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
    txtWhose->SetText(Format(whose, Def::GetRuvoName(prisons.front())));
}

void GamePrisonCarCutScene::OnStarted() {
    Start([](GamePrisonCarCutScene& film) -> host::Routine {
        co_await host::Until([&] { return film.picture->World() != nullptr; });
        film.ShowCaptive();
    }(*this));
}

void GamePrisonCarCutScene::ShowCaptive() {
    if (prisons.empty()) return;
    const RuvoData& species = Service<StaticDataContainer>().GetRuvoData()[prisons.front()];
    if (species.src.empty() || species.rarity > 0) return;
    host::Node* const place = picture->World()->Find("Ride/Car/Box/Seat/Turn/container");
    AnimatControl* const captive = Def::GetRuvo3DModelInstance(species.src, place);
    if (!captive) return;
    captive->GetNode().transform.SetEulerAngles({0, 90, 90});
    captive->PlayAnimation(Def::AnimatType::Sick, true);
}

void GamePrisonCarCutScene::OnCompleteCallback(host::Node& node) {
    // Other animations end meanwhile, too.
    if (!picture->World() || node.Parent() != picture->World()) return;
    SceneManager::Instance().UnloadScene(Def::kGamePrisonCarCutScene);
}

}  // namespace ruvo
