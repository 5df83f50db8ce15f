#include "creatures/AttributeInfoHUD.h"

#include "base/Services.h"
#include "definitions/CCSpriteController.h"

namespace ruvo {

void AttributeInfoHUD::OnCreated() {
    HUD::OnCreated();
    for (const Description& description : descriptions)
        description.text->SetTextKey(std::string(description.textKey));
    for (const IconSprite& entry : icons) {
        entry.icon->SetSprite(Service<CCSpriteController>().getSpriteByName(entry.sprite));
    }
}

}  // namespace ruvo
