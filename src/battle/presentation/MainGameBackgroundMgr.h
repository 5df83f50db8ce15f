#pragma once

#include <unordered_map>

#include "battle/presentation/baseBackgroundObject.h"
#include "core/SingletonBehaviour.h"

namespace ruvo {

/// Manages the battle environments: the default one and those shown during ultra skills.
class MainGameBackgroundMgr : public SingletonBehaviour<MainGameBackgroundMgr> {
public:
    /// Creates the default environment. Falls back to environment 1 if `envID` doesn't exist.
    void Init(int32_t envID);
    void PreloadUltraBackground(int32_t id);
    /// Switches to an ultra skill's environment. Does nothing if the ID doesn't exist.
    void ActiveUltraEnv(int32_t id, Vector3 attackerPosition);
    void DeactiveCurrentUltraEnv();

    baseBackgroundObject* GetCurrentEnv() const { return currentEnv.Get(); }
    /// Returns the active ultra environment, or null if there is none.
    UltraENVBackground* GetUltraEnv() const { return currentUltraEnvObj.Get(); }

private:
    UltraENVBackground* CreateUltraEnv(int32_t id);

    host::Ref<baseBackgroundObject> currentEnv;
    host::Ref<UltraENVBackground> currentUltraEnvObj;
    std::unordered_map<int32_t, host::Ref<UltraENVBackground>> ultraEnv;
    int32_t currentUltraEnv = 0;
};

}  // namespace ruvo
