#include "creatures/Attributes.h"

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/Icons.h"
#include "definitions/StaticDataContainer.h"

namespace ruvo {

int32_t Def::GetAttribute(const Ruvo& ruvo, RuvoAttributeType type) {
    switch (type) {
        case RuvoAttributeType::HP:
            return ruvo.HP();
        case RuvoAttributeType::AD:
            return ruvo.Attack();
        case RuvoAttributeType::AP:
            return ruvo.AbilityAttack();
        case RuvoAttributeType::PR:
            return ruvo.Defense();
        case RuvoAttributeType::MR:
            return ruvo.AbilityDefense();
    }
    return 0;
}

void ShowCrown(host::Image& image, int32_t shift, int32_t largestShift) {
    const int32_t least = Truncate(Service<StaticDataContainer>().GetGMSetting("UVGrade_2"));
    const host::SpritePtr crown = Def::GetAttributeCrown(shift, largestShift);
    image.GetNode().SetActive(crown && shift >= least);
    if (crown) image.SetSprite(crown);
}

}  // namespace ruvo
