#include "ui/Components.h"

#include "base/Services.h"
#include "economy/breeding/CoupleParts.h"
#include "economy/breeding/CoupleUILayer.h"
#include "economy/breeding/GameCoupleCutScene.h"
#include "economy/breeding/RerollEggUILayer.h"
#include "host/objects/ComponentRegistry.h"

namespace ruvo {

void RegisterBreedingComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        GameCoupleCutScene,
        CoupleUIFrame,
        CoupleUIEggGroupAttr,
        CoupleUISkillGroupCell,
        CoupleUIEggPanel,
        CoupleUIParentGroup,
        CoupleUIChooseType,
        CoupleUICostGroupCurrency,
        CoupleUICostGroup,
        CoupleUILayer,
        RerollEggUILayer
    >();
    // clang-format on
}

}  // namespace ruvo
