#include "social/invasion/GameAggressionRivalView.h"

#include "base/Services.h"
#include "connection/model/answers/BattleAnswers.h"
#include "definitions/CCSpriteController.h"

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
}

}  // namespace ruvo
