#pragma once

#include "creatures/GameCharacterGridViewItemCell.h"
#include "player/model/PublicProfile.h"

namespace ruvo {

/// A list item that displays a player in a ranking.
class PlayerRankGridViewItem : public GridViewItem {
public:
    void OnCreated() override;

    void SetData(const PublicProfile& player);
    /// Displays the player's rank, or hides it if `rank` is 0. If `isMe` is true, also highlights
    /// the row.
    void SetRanking(int32_t rank, bool isMe);

private:
    host::Ref<GameCharacterGridViewItemCell> playerIcon;
    host::Part<host::RectTransform> playerIconAnchor{this, "PlayerIconLocator"};
    host::Part<UIText> txtPlayerTitle{this, "Player/PlayerTitle/UIText"};
    host::Part<UIText> txtPlayerName{this, "Player/Text"};
    host::Part<UIText> txtTrophy{this, "Trophy/Text"};
    host::Part<host::Image> trophyIcon{this, "Trophy/Image"};
    host::Part<host::Image> imgBg{this, "BG"};
    host::Part<host::Image> imgBgFront{this, "BG/Front"};
    host::Part<host::Node> rectRank{this, "RankObj"};
    host::Part<host::Image> imgRank{this, "RankObj/Bg"};
    host::Part<host::Image> imgRankCrown{this, "RankObj/imgCrown"};
    host::Part<UIText> txtRank{this, "RankObj/txtRank"};
};

}  // namespace ruvo
