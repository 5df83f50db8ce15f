#include "alliance/joining/AllianceInfoGridViewItem.h"

#include "base/Text.h"
#include "definitions/rows/Social.h"
#include "host/ui/Canvas.h"
#include "ui/widgets/RankRow.h"

namespace ruvo {

void AllianceInfoGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    coat = &AllianceCoatObject::Create(*coatAnchor);
}

void AllianceInfoGridViewItem::SetData(bool isRankingRow, const SimpleAllianceInfo& alliance) {
    constexpr int32_t rankWithoutMedal = 999;
    txtName->SetText(alliance.alias);
    txtChief->SetText(alliance.owner);
    txtMember->SetText(Format("{0}/{1}", alliance.MemberCount(), alliance.GetLevelData().member));
    txtLevel->SetText(std::to_string(alliance.Level()));
    txtTrophy->SetText(LanguageMgr::GetNumberString(alliance.trophies));
    coat->SetView(alliance.icon, "");
    rankGroup->SetActive(isRankingRow);
    if (!isRankingRow) SetRanking(rankWithoutMedal, false);
}

void AllianceInfoGridViewItem::SetRanking(int32_t rank, bool isMe) {
    RankRow{*txtRank, *imgRank, *imgRankCrown, *imgBg, *imgBgFront}.Show(rank, isMe);
}

}  // namespace ruvo
