#include "economy/breeding/GameCoupleCutScene.h"

#include <algorithm>

#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/body/CreatureModels.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Creatures.h"
#include "economy/hatching/EggSkin.h"
#include "host/render/ModelRenderer.h"
#include "host/time/Tween.h"
#include "player/model/ProfileManager.h"
#include "ui/env/EnvReplaceMgr.h"
#include "ui/screens/SceneManager.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

namespace {

constexpr std::string_view animationRootName = "code_control_animation";
constexpr host::Color silhouetteColor{0, 0, 0, 1}, normalColor{1, 1, 1, 1};

/// Returns null if the species has no model.
AnimatControl* CreateParentModel(int32_t speciesId) {
    const RuvoData* const data = Service<StaticDataContainer>().GetRuvoData().Find(speciesId);
    if (!data || data->modelName.empty() || data->rarity > 0) return nullptr;
    return Def::GetRuvo3DModelInstance(data->modelName);
}

/// Scales down tall creatures, so that their heads stay in view.
void LimitHeight(AnimatControl& ruvo) {
    constexpr float maxHeight = 1.6f;
    const auto* const renderer = ruvo.GetNode().GetInChildren<host::ModelRenderer>();
    if (!renderer || !renderer->HasModel()) return;
    const float height = renderer->GetModel().BoundsMax().y * renderer->GetModel().Scale();
    if (height > maxHeight) ruvo.GetNode().transform.SetScale(Vector3(maxHeight / height));
}

}  // namespace

void GameCoupleCutScene::OnCreated() {
    WufScene::OnCreated();
    Service<AnimateEventManager>().RegisterEventCallback(*this);
    if (auto* const environment = EnvReplaceMgr::Instance().GetCurrent()) environment->Hide();
}

void GameCoupleCutScene::onSceneLoaded(const Dictionary& data) {
    const auto egg = Me().Ruvos().getRuvo(data.Get(kNewEgg).value_or(""));
    Start(Prepare(data.Get(kLeft).value_or(0), data.Get(kRight).value_or(0),
                  egg ? egg->FindEggRate() : 1));
}

host::Coroutine GameCoupleCutScene::Prepare(int32_t left, int32_t right, int32_t eggGrade) {
    // Waits until the `WorldImage` has started and created its world.
    co_await host::NextFrame();
    const auto* const worldImage = GetNode().GetInChildren<WorldImage>();
    host::Node* const world = worldImage ? worldImage->GetWorldRoot() : nullptr;
    animationRoot = world ? world->Find(animationRootName) : nullptr;
    if (!animationRoot) co_return EndCutscene();

    if (auto* const egg = animationRoot->GetInChildren<EggSkin>()) egg->SetGrade(eggGrade);
    leftRuvo = CreateParentModel(left);
    rightRuvo = CreateParentModel(right);
    // If one parent is missing, neither is shown.
    if (!leftRuvo || !rightRuvo) {
        for (const auto& ruvo : {leftRuvo, rightRuvo}) {
            if (ruvo) ruvo->GetNode().Destroy();
        }
        co_return;
    }
    const std::pair<AnimatControl&, std::string_view> parents[] = {
        {*leftRuvo, "orignalblackLeftRuvo"}, {*rightRuvo, "orignalblackRightRuvo"}};
    for (const auto& [ruvo, place] : parents) {
        LimitHeight(ruvo);
        ruvo.GetNode().SetParent(animationRoot->Find(place));
        ruvo.GetNode().transform.SetPosition(Vector3(0));
        ruvo.SetAnimationMode(Def::AnimationMode::Normal);
    }
    leftRuvo->PlayAnimation(Def::AnimatType::Move, true);
}

void GameCoupleCutScene::OnTriggerCallback(host::Node& node, const std::string& value) {
    if (!animationRoot || &node != animationRoot.Get() || !leftRuvo || !rightRuvo) return;
    if (value == "met") {
        leftRuvo->PlayAnimation(Def::AnimatType::Idle, true);
    } else if (value == "step1") {
        Show(*leftRuvo, "Dance/locblackLeftRuvo", silhouetteColor, Def::AnimatType::Move);
        Show(*rightRuvo, "Dance/locblackRightRuvo", silhouetteColor, Def::AnimatType::Move);
    } else if (value == "step3") {
        Show(*leftRuvo, "orignalblackLeftRuvo", normalColor, Def::AnimatType::Win);
        Show(*rightRuvo, "orignalblackRightRuvo", normalColor, Def::AnimatType::Win);
    }
}

void GameCoupleCutScene::Show(AnimatControl& ruvo, std::string_view anchorPath, host::Color color,
                              Def::AnimatType animation) const {
    host::Node& node = ruvo.GetNode();
    node.SetParent(animationRoot->Find(anchorPath));
    node.transform.SetPosition(Vector3(0));
    if (auto* const renderer = node.GetInChildren<host::ModelRenderer>())
        renderer->material.color = color;
    host::Play(host::Pause(ruvo, 0.1f).InRealTime().Then([&ruvo, animation] {
        ruvo.PlayAnimation(animation, true);
    }));
}

void GameCoupleCutScene::OnCompleteCallback(host::Node& node) {
    if (node.Name() == animationRootName) EndCutscene();
}

void GameCoupleCutScene::EndCutscene() {
    NotificationHelper::Instance().notice(NotificationDef::kEventOnCoupleCutSceneEnd);
    if (auto* const environment = EnvReplaceMgr::Instance().GetCurrent()) environment->Show();
    SceneManager::Instance().UnloadScene(Def::GameCoupleCutScene);
}

}  // namespace ruvo
