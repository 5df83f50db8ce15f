#include "creatures/items/UIImageText.h"

#include "base/Text.h"

namespace ruvo {

void UIImageText::OnCreated() {
    icon = &Def::CreateGameCharacterGridViewItemCell(*locator);
}

void UIImageText::SetSprite(int32_t itemId, int32_t quantity) {
    icon->SetItemData(itemId, true);
    mQuantity->SetText(quantity == 0 ? "x" : Format("x{0:N0}", quantity));
}

void UIImageText::ChangeDisplay(Display display) {
    txtGot->SetActive(display == Display::RECEIVED);
    imgGet->SetActive(display == Display::JUST_RECEIVED);
    imgBg->GetNode().SetActive(display != Display::NOT_YET);
    if (display == Display::RECEIVED) imgBg->SetColor({0.1f, 0.1f, 0.1f, 1});
    if (display == Display::JUST_RECEIVED) imgBg->SetColor(host::white);
    iconAlpha->SetAlpha(display == Display::RECEIVED ? 0.5f : 1);
}

}  // namespace ruvo
