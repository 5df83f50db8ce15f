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
        if (cam) cam->SetActive(isOn);
    });
    Listen(tgEnvActive->ValueChanged, [](bool isOn) {
        const auto* const stage = MainGameBackgroundMgr::TryGetInstance();
        if (stage && stage->GetCurrentEnv()) stage->GetCurrentEnv()->GetNode().SetActive(isOn);
    });
    InitSkillCommend();
    Clear();
}

void DebugBattleMgr::Init(MainGameMgr& battle) {
    gameMgr = &battle;
    auto& eye = host::CreateNode("DebugCamera").Add<host::Camera>();
    eye.GetNode().transform.SetPosition({2.4f, 9, 0});
    eye.GetNode().transform.SetEulerAngles({90, 0, 0});
    eye.depth = 5;
    // The part of the screen that the panel's buttons don't cover.
    eye.viewport = {{0, 0.67f}, {1, 1}};
    eye.hasSky = true;
    eye.GetNode().SetActive(false);
    cam = &eye.GetNode();
    Listen(battle.GetBattle().ballPoolManager.OnBallChanged,
           [this](BallPoolMgr::BallChangeType, const BattleBalls&) { ShowPoolDebug(); });
    ShowPoolDebug();
    InitSkillCommend();
}

void DebugBattleMgr::OnFrame() {
    if (!gameMgr) return;
    using enum MainGameMgr::GameState;
    const auto state = gameMgr->CurrentGameState();
    if (std::exchange(lastState, state) != state && (state == Input || state == QTE)) Clear();
}

void DebugBattleMgr::InitSkillCommend() {
    constexpr const char* places[] = {"Left", "Mid", "Right"};
    for (std::size_t i = 0; i < skills.size(); ++i) {
        const std::size_t slot = i / skillsPerCharacter, index = i % skillsPerCharacter;
        const ZeqCharacter* const character = gameMgr
                                                  ? gameMgr->GetBattle().selfTeam.GetCharacterByPos(
                                                        static_cast<Def::MainGameTeamLocator>(slot))
                                                  : nullptr;
        const bool isThere = character && index < character->GetSkills().size();
        skills[i] = isThere ? character->GetSkills()[index] : nullptr;
        std::string label = Format("{0} {1}", places[slot], index);
        if (isThere) label += Format("\n ID:{0}", skills[i]->id);
        btnGroup->Find(Format("Button ({0})/Text", i))->Get<host::Text>()->SetText(label);
    }
}

void DebugBattleMgr::ShowPoolDebug() {
    std::string text = "pool:";
    for (const BattleBallData& ball : gameMgr->GetBattle().ballPoolManager.GetPoolList()) {
        text += std::to_string(ball.ballId) + ",";
    }
    textPool->SetText(text);
}

void DebugBattleMgr::OnClick(std::size_t idx) {
    if (!skills[idx] || skills[idx]->commandId < 1) return;
    txtInput->SetText(txtInput->GetText() + Format("{0}\n", skills[idx]->id));
    currentInput.push_back(skills[idx]->commandId);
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
