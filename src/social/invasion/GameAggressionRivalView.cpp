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
    imgTrophies->SetSprite(Service<CCSpriteController>().getSpriteByName("UI_PVP_Icon_Cups"));
}

void GameAggressionRivalView::SetContent(const AggressiveData& data) {
    playerIcon->setRuvoStaticData(data.petid);
    txtName->SetText(data.alias);
    txtGuildName->SetText(data.guild.empty() ? "???" : data.guild);
    txtTrophies->SetText(LanguageMgr::GetNumberString(data.trophies));
    FitNames();
}

void GameAggressionRivalView::FitNames() {
    constexpr Vector2 usual{172, 226}, large{232, 254};
    constexpr float edges = 24;
    const float wanted = std::max(txtName->MinWidth(), txtGuildName->MinWidth()) + edges;
    Trans2D().SetSize({wanted > usual.x ? large.x : usual.x, wanted > large.x ? large.y : usual.y});
}

}  // namespace ruvo
