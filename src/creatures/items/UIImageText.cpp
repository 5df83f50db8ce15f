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
    txtGot->SetActive(display == Display::GOT);
    imgGet->SetActive(display == Display::GET);
    imgBg->GetNode().SetActive(display != Display::NOT_YET);
    if (display == Display::GOT) imgBg->SetColor({0.1f, 0.1f, 0.1f, 1});
    if (display == Display::GET) imgBg->SetColor(host::white);
    iconAlpha->SetAlpha(display == Display::GOT ? 0.5f : 1);
}

}  // namespace ruvo
