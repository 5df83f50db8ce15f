#include "social/invasion/GameAggressionRivalView.h"

#include <algorithm>

#include "base/Services.h"
#include "definitions/CCSpriteController.h"
#include "social/model/Rivals.h"

namespace ruvo {

void GameAggressionRivalView::OnCreated() {
    UIBaseView::OnCreated();
    playerIcon = &Def::CreateGameCharacterGridViewItemCell(*rectIconLocator);
    playerIcon->ActiveRaycasts(false);
    trophyIcon->SetSprite(Service<CCSpriteController>().getSpriteByName("UI_PVP_Icon_Cups"));
}

void GameAggressionRivalView::SetContent(const AggressiveData& data) {
    playerIcon->setRuvoStaticData(data.petid);
    txtName->SetText(data.alias);
    txtGuildName->SetText(data.guild.empty() ? "???" : data.guild);
    txtTrophies->SetText(LanguageMgr::GetNumberString(data.trophies));
    ResizeToFitNames();
}

void GameAggressionRivalView::ResizeToFitNames() {
    constexpr Vector2 defaultSize{172, 226}, largeSize{232, 254};
    constexpr float padding = 24;
    const float preferredWidth = std::max(txtName->MinWidth(), txtGuildName->MinWidth()) + padding;
    Trans2D().SetSize({preferredWidth > defaultSize.x ? largeSize.x : defaultSize.x,
                       preferredWidth > largeSize.x ? largeSize.y : defaultSize.y});
}

}  // namespace ruvo
