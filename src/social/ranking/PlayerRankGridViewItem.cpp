#include "social/ranking/PlayerRankGridViewItem.h"

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/CCSpriteController.h"
#include "ui/widgets/RankRow.h"

namespace ruvo {

void PlayerRankGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    playerIcon = &Def::CreateGameCharacterGridViewItemCell(*playerIconAnchor);
    trophyIcon->SetSprite(Service<CCSpriteController>().getSpriteByName("UI_PVP_Icon_Cups"));
}

void PlayerRankGridViewItem::SetData(const PublicProfile& player) {
    playerIcon->setRuvoStaticData(player.DefaultPetID());
    txtPlayerTitle->SetText(player.GetPlayerTitleString());
    txtPlayerName->SetText(player.Alias());
    txtTrophy->SetText(Format("{0}", player.Trophies()));
}

void PlayerRankGridViewItem::SetRanking(int32_t rank, bool isMe) {
    rectRank->SetActive(rank > 0);
    RankRow{*txtRank, *imgRank, *imgRankCrown, *imgBg, *imgBgFront}.Show(rank, isMe);
}

}  // namespace ruvo
