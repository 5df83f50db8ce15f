#include "creatures/AttributeInfoHUD.h"

#include "base/Services.h"
#include "definitions/CCSpriteController.h"

namespace ruvo {

void AttributeInfoHUD::OnCreated() {
    HUD::OnCreated();
    for (const Description& one : descriptions) one.text->SetLangKey(std::string(one.key));
    for (const IconSprite& entry : icons) {
        entry.icon->SetSprite(Service<CCSpriteController>().getSpriteByName(entry.sprite));
    }
}

}  // namespace ruvo
