#pragma once

#include <unordered_map>

#include "battle/presentation/baseBackgroundObject.h"
#include "core/SingletonBehaviour.h"

namespace ruvo {

/// The manager for a battle's environments. An ultra skill can temporarily replace the normal
/// environment with its own.
class MainGameBackgroundMgr : public SingletonBehaviour<MainGameBackgroundMgr> {
public:
    /// Creates the normal environment. Falls back to environment 1 if `envID` doesn't exist.
    void Init(int32_t envID);
    void PreloadUltraBackground(int32_t id);
    /// Switches to an ultra skill's environment. `place` is the attacker's position. Does nothing
    /// if the ID doesn't exist.
    void ActiveUltraEnv(int32_t id, Vector3 place);
    void DeactiveCurrentUltraEnv();

    baseBackgroundObject* GetCurrentEnv() const { return currentEnv.Get(); }
    /// Returns null if no ultra environment is active.
    UltraENVBackground* GetUltraEnv() const { return currentUltraEnvObj.Get(); }

private:
    UltraENVBackground* CreateUltraEnv(int32_t id);

    host::Ref<baseBackgroundObject> currentEnv;
    host::Ref<UltraENVBackground> currentUltraEnvObj;
    std::unordered_map<int32_t, host::Ref<UltraENVBackground>> ultraEnv;
    int32_t currentUltraEnv = 0;
};

}  // namespace ruvo
