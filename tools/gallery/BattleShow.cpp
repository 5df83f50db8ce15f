#include "tools/gallery/BattleShow.h"

#include <random>

#include "creatures/model/BattleCharacters.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Battles.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Skills.h"
#include "host/objects/Templates.h"
#include "host/ui/Text.h"
#include "tests/ui/GameData.h"

namespace ruvo {

BattleSetup MakeRandomBattle(int32_t seed, int32_t level, int32_t backgroundId) {
    const auto& data = Service<StaticDataContainer>();
    std::mt19937 random(static_cast<uint32_t>(seed));
    const std::vector<int32_t> speciesIds = Def::GetSpeciesIds();
    const auto team = [&] {
        std::vector<NetBattleData> entries(3);
        for (int32_t i = 0; i < 3; ++i) {
            const int32_t speciesId = speciesIds[random() % speciesIds.size()];
            const int32_t exp = data.GetRuvoData()[speciesId].GetRequiredExp(level);
            NetBattleData& entry = entries[static_cast<std::size_t>(i)];
            entry.order = i;
            entry.position = static_cast<Def::MainGameTeamLocator>(i);
            entry.cost = 1;
            entry.enermy = Def::RuvoToCharacter(
                *CreateRuvo("r" + std::to_string(i), speciesId, RuvoStatus::kLocateUnknown, exp));
            // Replaces the species' last skill with a random one.
            entry.enermy.skillList.back() =
                1 + static_cast<int32_t>(random() % uint32_t(data.SkillData().Count() - 1));
        }
        return entries;
    };
    BattleSceneData sceneData;
    sceneData.enemyData = team();
    sceneData.seed = seed;
    sceneData.backgroundId = backgroundId;
    sceneData.gameMode = Def::GameBattleMode::PVPAggression;
    sceneData.aiSetting = data.GetStaticPlayerAI();
    return CreateBattleSetup(data, sceneData, team(), {});
}

struct BattleShow::UI : HeadlessUI {
    UI(BattleShow& show, host::Node& page)
        : HeadlessUI(show.tickQueue),
          show(show),
          hudNode(host::CreateFromTemplate("UILayer/BattleHUD", &page)),
          characterGui(*hudNode.Get<CharacterGUI>()) {
        for (const char* part : {"Dock", "BallPanel", "BallPoolUI", "RightBottom", "ActionQ",
                                 "ReadyCounter", "QTEGroup"}) {
            if (host::Node* const node = hudNode.Find(part)) node->SetActive(false);
        }
    }

    void Init(MainGameMgr& battle) override { characterGui.Init(battle); }
    void UpdateRound(int32_t round, int32_t maxRound) override {
        const auto setText = [this](const char* path, int32_t value) {
            hudNode.Find(path)->Get<host::Text>()->SetText(std::to_string(value));
        };
        setText("SettingGroup/Round/currentRound", round);
        setText("SettingGroup/Round/MaxRound", maxRound);
        // Most battles have no round limit.
        hudNode.Find("SettingGroup/Round/MaxRound")->SetActive(maxRound < 100);
    }
    void ShowAllCharState() override {
        characterGui.ShowAllCharState(true);
        characterGui.SetActiveAllCharState();
    }
    void InitStateDisplay(ZeqCharacter& character, float hp) override {
        characterGui.InitStateDisplay(character, hp);
    }
    void ChangeHpBarValue(ZeqCharacter& character) override {
        characterGui.ChangeHpBarValue(character);
    }
    void RemoveCharState(ZeqCharacter& character) override {
        characterGui.RemoveCharState(character);
    }
    void OnGameEnd() override { characterGui.OnGameEnd(); }
    void ShowResult(const BattleResultData&) override { show.isOver = true; }

    BattleShow& show;
    host::Node& hudNode;
    CharacterGUI& characterGui;
};

/// A server that accepts all reports, but gives no rewards.
struct BattleShow::Services : HeadlessServices {
    explicit Services(BattleShow& show) : show(show) {}

    bool Send(const BattleRequest&) override {
        show.tickQueue.Enqueue([this] { show.game->OnGameEnd({}); });
        return true;
    }

    BattleShow& show;
};

void BattleShow::OnCreated() {
    host::Node& node = GetNode();
    battlefield = host::CreateFromTemplate("Prefab/Battle/Battlefield", &node).Get<Battlefield>();
    game = &node.Add<MainGameMgr>();
}

void BattleShow::StartBattle(const BattleSetup& setup, host::Node& page) {
    auto newUi = std::make_unique<UI>(*this, page);
    battlefield->DisplayPlaybackMgr().SetCharacterGui(&newUi->characterGui);
    battlefield->SetBanner(
        host::CreateFromTemplate("Prefab/HUD/GameStartAnimation", &page).Get<GameStartAnimation>());
    battleUi = std::move(newUi);
    services = std::make_unique<Services>(*this);
    game->Init(setup, {*battlefield, *battleUi, *services});
}

}  // namespace ruvo
