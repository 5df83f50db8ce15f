#include "alliance/joining/AllianceInfoGridViewItem.h"

#include "base/Text.h"
#include "definitions/rows/Social.h"
#include "host/ui/Canvas.h"
#include "ui/widgets/RankRow.h"

namespace ruvo {

void AllianceInfoGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    coat = &AllianceCoatObject::Create(*coatLocator);
}

void AllianceInfoGridViewItem::SetData(bool isRankMode, const SimpleAllianceInfo& alliance) {
    constexpr int32_t noMedal = 999;
    txtName->SetText(alliance.alias);
    txtChief->SetText(alliance.owner);
    txtMember->SetText(Format("{0}/{1}", alliance.MemberCount(), alliance.LevelData().member));
    txtLevel->SetText(std::to_string(alliance.Level()));
    txtTrophy->SetText(LanguageMgr::GetNumberString(alliance.trophies));
    coat->SetView(alliance.icon, "");
    rankGroup->SetActive(isRankMode);
    if (!isRankMode) SetRanking(noMedal, false);
}

void AllianceInfoGridViewItem::SetRanking(int32_t rank, bool isMe) {
    RankRow{*txtRank, *imgRank, *imgRankCrown, *imgBg, *imgBgFront}.Show(rank, isMe);
}

}  // namespace ruvo
