#include "creatures/body/CreatureModels.h"

#include "base/Log.h"
#include "base/Services.h"
#include "base/Text.h"
#include "host/objects/Templates.h"

namespace ruvo::Def {

const AnimatControl* GetRuvo3DModel(std::string_view modelName) {
    return Service<host::Templates>().Find<AnimatControl>(
        Format("Prefab/character/{0}/{0}", std::string(modelName)));
}

AnimatControl* GetRuvo3DModelInstance(std::string_view modelName, host::Node* parent) {
    const AnimatControl* const model = GetRuvo3DModel(modelName);
    if (!model) {
        Log::Warning(Format("Can't find the creature model \"{0}\"", std::string(modelName)));
        return nullptr;
    }
    AnimatControl& instance = Clone(*model, parent);
    host::CreateFromTemplate("Prefab/Prefab/Shadow", &instance.GetNode());
    return &instance;
}

}  // namespace ruvo::Def
