#include "creatures/body/CreatureModels.h"

#include "base/Log.h"
#include "base/Services.h"
#include "base/Text.h"
#include "host/objects/Templates.h"

namespace ruvo::Def {

const AnimatControl* GetRuvo3DModel(std::string_view src) {
    return Service<host::Templates>().Find<AnimatControl>(
        Format("Prefab/character/{0}/{0}", std::string(src)));
}

AnimatControl* GetRuvo3DModelInstance(std::string_view src, host::Node* parent) {
    const AnimatControl* const model = GetRuvo3DModel(src);
    if (!model) {
        Log::Warning(Format("Can't find the creature model \"{0}\"", std::string(src)));
        return nullptr;
    }
    AnimatControl& made = Clone(*model, parent);
    host::CreateFromTemplate("Prefab/Prefab/Shadow", &made.GetNode());
    return &made;
}

}  // namespace ruvo::Def
