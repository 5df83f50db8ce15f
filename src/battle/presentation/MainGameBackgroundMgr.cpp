#include "battle/presentation/MainGameBackgroundMgr.h"

#include "base/Text.h"
#include "host/objects/Templates.h"

namespace ruvo {

namespace {

template <class Background>
Background& Create(const std::string& path, host::Node& parent) {
    auto& background = host::CreateFromTemplate(path, &parent).GetOrAdd<Background>();
    background.Init();
    return background;
}

}  // namespace

void MainGameBackgroundMgr::Init(int32_t envID) {
    const std::string path = Format("Prefab/BattleENV/battleenv_{0}", envID);
    const bool hasTemplate = Service<host::Templates>().Exists(path);
    currentEnv = &Create<baseBackgroundObject>(hasTemplate ? path : "Prefab/BattleENV/battleenv_1",
                                               GetNode());
}

UltraENVBackground* MainGameBackgroundMgr::CreateUltraEnv(int32_t id) {
    const std::string path = Format("Prefab/BattleENV/ultra_skill_env_{0:00}", id);
    if (id < 1 || !Service<host::Templates>().Exists(path)) return nullptr;
    return &Create<UltraENVBackground>(path, GetNode());
}

void MainGameBackgroundMgr::PreloadUltraBackground(int32_t id) {
    if (ultraEnv.contains(id)) return;
    if (UltraENVBackground* const background = CreateUltraEnv(id)) {
        ultraEnv[id] = background;
        background->ToHide(false);
    }
}

void MainGameBackgroundMgr::ActiveUltraEnv(int32_t id, Vector3 attackerPosition) {
    PreloadUltraBackground(id);
    const auto found = ultraEnv.find(id);
    if (found == ultraEnv.end() || currentUltraEnv == id) return;
    if (currentUltraEnvObj) currentUltraEnvObj->ToHide(true);
    currentUltraEnv = id;
    currentUltraEnvObj = found->second;
    currentUltraEnvObj->init(attackerPosition);
    currentUltraEnvObj->ToShow(true);
    if (currentEnv) currentEnv->ToHide(true);
}

void MainGameBackgroundMgr::DeactiveCurrentUltraEnv() {
    if (currentUltraEnv == 0) return;
    if (currentUltraEnvObj) currentUltraEnvObj->ToHide(true);
    if (currentEnv) currentEnv->ToShow(true);
    currentUltraEnv = 0;
    currentUltraEnvObj = nullptr;
}

}  // namespace ruvo
