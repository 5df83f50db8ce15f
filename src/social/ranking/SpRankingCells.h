#pragma once

#include "definitions/rows/Social.h"
#include "social/ranking/PlayerRankGridViewItem.h"
#include "ui/screens/UIButton.h"

/// List items for the monthly contest screen.
namespace ruvo {

/// A list item that displays a player's rank and score in a contest.
class SpRankingGridViewItem : public PlayerRankGridViewItem {
public:
    void OnCreated() override;
    void SetData(const PublicProfile& player, Def::SPRankingType type, int32_t eventValue);

private:
    host::Part<host::Node> trophy{this, "Trophy"};
    host::Part<UIText> txtEventValue{this, "Bg/txtEventValue"};
};

/// Displays a reward item and its amount.
class SpRankingRewardSubItem : public host::Component {
public:
    void RefreshView(const SPRankingRewardItem& reward);

private:
    host::Part<host::Node> rectIcon{this, "Icon"};
    host::Part<host::Image> imgIcon{this, "Icon/Image"};
    host::Part<host::Node> rectEgg{this, "EggIcon"};
    host::Part<host::Image> imgEgg{this, "EggIcon/Image"};
    host::Part<UIText> txtLabel{this, "txt"};
    host::Part<GameCharacterGridViewItemCell> ruvoIcon{this, "CharacterGridViewItem"};
};

/// Displays a row of reward items. Items that don't fit are omitted.
class SpRankingRewardGridPreview : public host::Component {
public:
    void SetData(const std::vector<SPRankingRewardItem>& items);

private:
    host::Part<host::Node> itemContainer{this, "Layout"};
};

/// A list item that displays the reward for a range of ranks.
class SpRankingRewardGridViewItem : public GridViewItem {
public:
    void OnCreated() override;
    void SetData(const SPRankingRewardStaticData& data, Def::SPRankingStatus status);

private:
    void UpdateClaimButton();
    void OnClickClaim();

    Def::SPRankingStatus cacheStatus = Def::SPRankingStatus::NoReward;
    SPRankingRewardStaticData currrentData;
    host::Part<host::Image> imgBg{this, "Bg"};
    host::Part<SpRankingRewardGridPreview> normalGroup{this, "Bg/NormalGroup"};
    host::Part<SpRankingRewardGridPreview> previewGroup{this, "Bg/PreviewGroup"};
    host::Part<host::Image> imgFrame{this, "Bg/imgFrame"};
    host::Part<host::Image> imgPreview{this, "Bg/PreviewGroup/imgPreview"};
    host::Part<UIText> txtRank{this, "Bg/UIText/txtRank"};
    host::Part<UIButton> btnClaim{this, "Bg/btnClaim"};
};

}  // namespace ruvo
