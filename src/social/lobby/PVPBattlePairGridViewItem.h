#pragma once

#include <optional>

#include "creatures/GameCharacterGridViewItemCell.h"
#include "player/model/PublicProfile.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A list item that displays an opponent and the opponent's captured creature, if any.
class PVPBattlePairGridViewItem : public GridViewItem {
public:
    enum class DisplayMode : int32_t {
        /// The opponent holds a creature captured from another player.
        Help = 0,
        /// The opponent holds a creature captured from the signed-in player.
        Revenge = 1,
        /// A random opponent.
        Unknown = 2,
        Info = 3
    };

    void OnCreated() override;
    void OnFrame() override { UpdateRemainingTime(); }
    void setContent(const PublicProfile& player, DisplayMode mode, bool isButtonVisible);
    /// Displays the power of the opponent's team.
    void ShowTeamPower(int32_t power);

    // Called with the item's index when the player clicks the battle button (`onClickBtn`) or the
    // captured creature (`onClickJail`).
    std::function<void(int32_t)> onClickBtn, onClickJail;

private:
    void SetPlayerInfo(const PublicProfile* player);
    void UpdateRemainingTime();

    /// The captured creature's release time, if any, as a Unix timestamp in seconds.
    std::optional<int64_t> releaseTime;

    host::Ref<GameCharacterGridViewItemCell> ruvoIcon, jailIcon;
    host::Part<host::Node> rectHelpName{this, "HelpName"};
    host::Part<host::Node> rectPrison{this, "JailGroup"};
    host::Part<host::RectTransform> playerNameRect{this, "PlayerName"};
    host::Part<host::Node> rectPlayerTitle{this, "PlayerName/PlayerTitle"};
    host::Part<UIText> txtTimeRemain{this, "JailGroup/txtTime"};
    host::Part<UIText> txtBtnLabel{this, "btn/Label"};
    /// An icon shown if the battle uses up one of the player's remaining invasions.
    host::Part<host::Node> invasionIcon{this, "btn/Invasion"};
    host::Part<UIText> txtPlayerName{this, "PlayerName/UIText"};
    host::Part<UIText> txtTrophies{this, "Trophies/UIText"};
    host::Part<host::Image> trophyIcon{this, "Trophies/icon"};
    host::Part<UIText> txtGuildName{this, "Alliance/UIText"};
    host::Part<UIText> powerText{this, "Power"};
    host::Part<UIText> txtPlayerTitle{this, "PlayerName/PlayerTitle/UIText"};
    host::Part<host::RectTransform> playerIcon{this, "PlayerIcon"};
    host::Part<host::RectTransform> jailAnchor{this, "JailGroup/IconLocator"};
    host::Part<UIButton> battleButton{this, "btn"};
    host::Part<UIButton> btnJail{this, "JailGroup/IconLocator"};
};

}  // namespace ruvo
