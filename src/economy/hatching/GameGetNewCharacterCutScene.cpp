#include "economy/hatching/GameGetNewCharacterCutScene.h"

#include "creatures/body/CreatureStage.h"
#include "economy/hatching/GameHatchScene.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/env/EnvReplaceMgr.h"
#include "ui/resources/SoundManager.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

namespace {

/// Returns the stage with the creature, or null if another environment is shown.
CharStutasReplaceEnv* FindStage() {
    auto* const environment = EnvReplaceMgr::Instance().GetCurrent();
    return environment && environment->environmentKey == Def::HatchCreateEnvObjects
               ? dynamic_cast<CharStutasReplaceEnv*>(environment)
               : nullptr;
}

}  // namespace

void GameGetNewCharacterCutScene::OnCreated() {
    WufScene::OnCreated();
    Service<AnimateEventManager>().RegisterEventCallback(*this);
    SoundManager::Instance().PlaySoundEffect(Def::SoundID::RuvoGet);
}

void GameGetNewCharacterCutScene::onSceneLoaded(const Dictionary& data) {
    const auto ruvo = data.Get(NewCreature::kRuvo).value_or(nullptr);
    if (!ruvo) return SceneManager::Instance().UnloadScene(Def::GameGetNewCharacterCutScene);
    EnvReplaceMgr::Instance().PushEnv(Def::HatchCreateEnvObjects);
    if (auto* const stage = FindStage()) stage->SetDisplayRuvo(*ruvo, false, false);
    GetUIHolder().Push(Def::GameGetNewCharacterLayer, data);
}

void GameGetNewCharacterCutScene::OnTriggerCallback(host::Node& node, const std::string& value) {
    const auto* const stage = FindStage();
    if (!stage || !node.IsInSubtreeOf(stage->GetNode()) || !stage->CurrentRuvo()) return;
    if (value == "landed") stage->CurrentRuvo()->PlayAnimation(Def::AnimatType::Ready, true);
}

void GameGetNewCharacterCutScene::IUIButtonClicked(host::Component& sender, const AnyRef&) {
    if (sender.GetNode().Name() != "BtnConfirm" ||
        !sender.GetNode().IsInSubtreeOf(GetUIHolder().GetNode()))
        return;
    if (FindStage()) EnvReplaceMgr::Instance().Back();
    SceneManager::Instance().UnloadScene(Def::GameGetNewCharacterCutScene);
    auto& tutorial = Service<TutorialMgr>();
    if (!tutorial.IsFinish()) tutorial.ResumeTutorial(TutorialMgr::FinishGetEgg);
}

void GameGetNewCharacterLayer::SetData(const Dictionary& data) {
    const auto ruvo = data.Get(NewCreature::kRuvo).value_or(nullptr);
    if (ruvo) UpdateView(ruvo, data.Get(NewCreature::kIsNew).value_or(false));
}

void GameGetNewCharacterLayer::UpdateView(const std::shared_ptr<Ruvo>& ruvo, bool isNew) {
    if (const auto* const creatureStage = FindStage())
        stageImage->SetTexture(creatureStage->ViewCamera().renderTarget);
    ruvoName->setRuvo(*ruvo, true);
    attribute->setRuvo(ruvo);
    imageNew->GetNode().SetActive(isNew);
}

}  // namespace ruvo
