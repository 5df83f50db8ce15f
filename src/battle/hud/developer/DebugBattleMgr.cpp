#include "battle/hud/developer/DebugBattleMgr.h"

#include "base/Text.h"
#include "battle/presentation/MainGameBackgroundMgr.h"

namespace ruvo {

void DebugBattleMgr::OnCreated() {
    for (std::size_t i = 0; i < skills.size(); ++i) {
        auto& button = *btnGroup->Find(Format("Button ({0})", i))->Get<host::Button>();
        Listen(button.Clicked, [this, i] { OnClick(i); });
    }
    const auto connect = [this](host::Toggle& toggle, bool& value) {
        toggle.SetIsOn(value);
        Listen(toggle.ValueChanged, [&value](bool isOn) { value = isOn; });
    };
    connect(*tgStopAI, debugStopAI);
    connect(*tgOverrideDamage, debugOverrideDamage);
    connect(*tgAllMiss, debugAllMiss);
    Listen(tgCamera->ValueChanged, [this](bool isOn) {
        if (debugCamera) debugCamera->SetActive(isOn);
    });
    Listen(tgEnvActive->ValueChanged, [](bool isOn) {
        const auto* const backgroundMgr = MainGameBackgroundMgr::TryGetInstance();
        if (backgroundMgr && backgroundMgr->GetCurrentEnv())
            backgroundMgr->GetCurrentEnv()->GetNode().SetActive(isOn);
    });
    InitSkillCommend();
    Clear();
}

void DebugBattleMgr::Init(MainGameMgr& battle) {
    gameMgr = &battle;
    auto& camera = host::CreateNode("DebugCamera").Add<host::Camera>();
    camera.GetNode().transform.SetPosition({2.4f, 9, 0});
    camera.GetNode().transform.SetEulerAngles({90, 0, 0});
    camera.sortingOrder = 5;
    // The part of the screen that the panel's buttons don't cover.
    camera.viewport = {{0, 0.67f}, {1, 1}};
    camera.drawsSky = true;
    camera.GetNode().SetActive(false);
    debugCamera = &camera.GetNode();
    Listen(battle.GetBattle().ballPoolMgr.OnBallChanged,
           [this](BallPoolMgr::BallChangeType, const BattleBalls&) { ShowPoolDebug(); });
    ShowPoolDebug();
    InitSkillCommend();
}

void DebugBattleMgr::OnFrame() {
    if (!gameMgr) return;
    using enum MainGameMgr::GameState;
    const auto state = gameMgr->CurrentGameState();
    if (std::exchange(previousState, state) != state && (state == Input || state == QTE)) Clear();
}

void DebugBattleMgr::InitSkillCommend() {
    constexpr const char* slotNames[] = {"Left", "Mid", "Right"};
    for (std::size_t i = 0; i < skills.size(); ++i) {
        const std::size_t slot = i / skillsPerCharacter, index = i % skillsPerCharacter;
        const ZeqCharacter* const character = gameMgr
                                                  ? gameMgr->GetBattle().selfTeam.GetCharacterByPos(
                                                        static_cast<Def::MainGameTeamLocator>(slot))
                                                  : nullptr;
        const bool hasSkill = character && index < character->GetSkills().size();
        skills[i] = hasSkill ? character->GetSkills()[index] : nullptr;
        std::string label = Format("{0} {1}", slotNames[slot], index);
        if (hasSkill) label += Format("\n ID:{0}", skills[i]->id);
        btnGroup->Find(Format("Button ({0})/Text", i))->Get<host::Text>()->SetText(label);
    }
}

void DebugBattleMgr::ShowPoolDebug() {
    std::string text = "pool:";
    for (const BattleBallData& ball : gameMgr->GetBattle().ballPoolMgr.GetPoolList()) {
        text += std::to_string(ball.ballId) + ",";
    }
    textPool->SetText(text);
}

void DebugBattleMgr::OnClick(std::size_t index) {
    if (!skills[index] || skills[index]->commandId < 1) return;
    txtInput->SetText(txtInput->GetText() + Format("{0}\n", skills[index]->id));
    currentInput.push_back(skills[index]->commandId);
}

void DebugBattleMgr::Active(bool value) {
    isOn = value;
    GetNode().SetActive(value);
}

void DebugBattleMgr::Clear() {
    txtInput->SetText("Input List:\n");
    currentInput.clear();
}

}  // namespace ruvo
