#include "economy/hatching/GameHatchScene.h"

#include "creatures/model/Ruvo.h"
#include "economy/hatching/EggSkin.h"
#include "host/motion/Animator.h"
#include "host/motion/Particles.h"
#include "host/time/Tween.h"
#include "ui/resources/SoundManager.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

void GameHatchScene::OnCreated() {
    WufScene::OnCreated();
    Service<AnimateEventManager>().RegisterEventCallback(*this);
}

void GameHatchScene::onSceneLoaded(const Dictionary& data) {
    datas = data;
    Start(Prepare(data.Get(NewCreature::kEggGrade).value_or(1)));
}

host::Coroutine GameHatchScene::Prepare(int32_t eggGrade) {
    // Waits until the `WorldImage` has started and created its world.
    co_await host::NextFrame();
    host::Node* const world = worldImage->GetWorldRoot();
    eggNode = world ? world->Find("egg") : nullptr;
    if (!eggNode) co_return ShowCreature();
    if (auto* const skin = eggNode->Get<EggSkin>()) skin->SetGrade(eggGrade);
}

void GameHatchScene::OnTriggerCallback(host::Node& node, const std::string& value) {
    if (!eggNode || &node != eggNode.Get()) return;
    if (value == "eggBeamTrigger") return ShowNextLightBeam();
    host::Play(host::Pause(*lightMask, 0.3f),
               host::ScaleTo(*lightMask, Vector3(3), 0.3f).Then([this] { ShowCreature(); }));
}

void GameHatchScene::ShowNextLightBeam() {
    constexpr std::size_t crackingBeamCount = 3;
    const host::Node* const bone = eggNode->Find("Armature/Bone/Bone.001");
    const auto beams =
        bone ? bone->GetAllInChildren<host::Animator>() : std::vector<host::Animator*>();
    if (count >= beams.size()) return;
    beams[count++]->SetTrigger("eggBeamTrigger");
    if (count != crackingBeamCount) return;
    const host::Node* const fragments = eggNode->Parent()->Find("Broken");
    if (auto* const burst = fragments ? fragments->Get<host::Particles>() : nullptr) burst->Play();
    SoundManager::Instance().PlaySoundEffect(Def::SoundID::Hatch);
}

void GameHatchScene::ShowCreature() {
    if (!datas.Contains(NewCreature::kRuvo)) return EndCutscene();
    // Ends this cutscene, even if the next one couldn't be opened.
    SceneManager::Instance().pushCutScene(Def::GameGetNewCharacterCutScene, datas,
                                          [cutscene = host::Ref(this)](bool) {
                                              if (cutscene) cutscene->EndCutscene();
                                          });
}

void GameHatchScene::EndCutscene() {
    worldImage->GetNode().SetActive(false);
    // The next screen starts in the same white as the light.
    host::Play(host::Pause(*lightMask, 0.1f), host::ScaleTo(*lightMask, Vector3(0), 0.3f).Then([] {
        SceneManager::Instance().UnloadScene(Def::GameEggHatchScene);
    }));
}

}  // namespace ruvo
