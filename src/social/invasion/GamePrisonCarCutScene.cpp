#include "social/invasion/GamePrisonCarCutScene.h"

#include "base/Services.h"
#include "creatures/body/CreatureModels.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Creatures.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

void GamePrisonCarCutScene::OnCreated() {
    Service<AnimateEventManager>().RegisterEventCallback(*this);
}

void GamePrisonCarCutScene::onSceneLoaded(const Dictionary& data) {
    prisons = data.Get<std::vector<int32_t>>(kKidnappedRuvoID).value_or(prisons);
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
