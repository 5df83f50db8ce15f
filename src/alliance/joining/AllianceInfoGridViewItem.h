#pragma once

#include "alliance/coat/AllianceCoatObject.h"
#include "ui/lists/GridViewItem.h"

namespace ruvo {

/// A list item for an alliance in the search results or the ranking.
class AllianceInfoGridViewItem : public GridViewItem {
public:
    void OnCreated() override;

    void SetData(bool isRankingRow, const SimpleAllianceInfo& alliance);
    /// Shows the alliance's rank, or "--" if `rank` is 0. Highlights the row if `isMe` is true.
    void SetRanking(int32_t rank, bool isMe);

private:
    host::Part<UIText> txtName{this, "AllianceName/UIText"};
    host::Part<UIText> txtChief{this, "PlayerName/UIText"};
    host::Part<UIText> txtMember{this, "Member/UIText"};
    host::Part<UIText> txtLevel{this, "AllianceLv/TxtValue"};
    host::Part<UIText> txtTrophy{this, "Trophy/UIText"};
    host::Part<host::Node> rankGroup{this, "RankLayout/RankObj"};
    host::Part<UIText> txtRank{this, "RankLayout/RankObj/txtRank"};
    host::Part<host::Image> imgRank{this, "RankLayout/RankObj/Bg"};
    host::Part<host::Image> imgRankCrown{this, "RankLayout/RankObj/imgCrown"};
    host::Part<host::Image> imgBg{this, "Bg"};
    host::Part<host::Image> imgBgFront{this, "Bg/Front"};
    host::Part<host::RectTransform> coatAnchor{this, "CoatLocator"};
    host::Ref<AllianceCoatObject> coat;
};

}  // namespace ruvo
