#pragma once

#include <unordered_map>

#include "battle/presentation/baseBackgroundObject.h"
#include "core/SingletonBehaviour.h"

namespace ruvo {

/// Builds the stage of a battle, and the other worlds to which great attacks lead. Each brings its
/// own sky.
class MainGameBackgroundMgr : public SingletonBehaviour<MainGameBackgroundMgr> {
public:
    /// An environment that there is not becomes the first one.
    void Init(int32_t envID);
    void PreloadUltraBackground(int32_t id);
    void ActiveUltraEnv(int32_t id);
    void DeactiveCurrentUltraEnv();

    baseBackgroundObject* GetCurrentEnv() const { return currentEnv.Get(); }
    /// The ultra background that is shown, or none.
    baseBackgroundObject* GetUltraEnv() const { return currentUltraEnvObj.Get(); }

private:
    baseBackgroundObject* CreateUltraEnv(int32_t id);

    host::Ref<baseBackgroundObject> currentEnv, currentUltraEnvObj;
    std::unordered_map<int32_t, host::Ref<baseBackgroundObject>> ultraEnv;
    int32_t currentUltraEnv = 0;
};

}  // namespace ruvo
