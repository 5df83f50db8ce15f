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
    /// Leads into another world, whose middle is there. One that there is not changes nothing.
    void ActiveUltraEnv(int32_t id, Vector3 place);
    void DeactiveCurrentUltraEnv();

    baseBackgroundObject* GetCurrentEnv() const { return currentEnv.Get(); }
    /// The ultra background that is shown, or none.
    UltraENVBackground* GetUltraEnv() const { return currentUltraEnvObj.Get(); }

private:
    UltraENVBackground* CreateUltraEnv(int32_t id);

    host::Ref<baseBackgroundObject> currentEnv;
    host::Ref<UltraENVBackground> currentUltraEnvObj;
    std::unordered_map<int32_t, host::Ref<UltraENVBackground>> ultraEnv;
    int32_t currentUltraEnv = 0;
};

}  // namespace ruvo
