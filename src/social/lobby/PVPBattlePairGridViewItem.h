#pragma once

#include <optional>

#include "creatures/GameCharacterGridViewItemCell.h"
#include "player/model/PublicProfile.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A list item for an opponent. It also shows the opponent's captive, if any, and the time until
/// its release.
class PVPBattlePairGridViewItem : public GridViewItem {
public:
    enum class DisplayMode : int32_t {
        /// The opponent holds another player's creature.
        Help = 0,
        /// The opponent holds one of the player's own creatures.
        Revenge = 1,
        /// A random opponent.
        Unknown = 2,
        Info = 3
    };

    void OnCreated() override;
    void OnFrame() override { ShowTimeLeft(); }
    void setContent(const PublicProfile& player, DisplayMode mode, bool showBtn);
    /// Shows the team's power instead of the button.
    void ShowTeamPower(int32_t power);

    // Called with the cell's index.
    std::function<void(int32_t)> onClickBtn, onClickJail;

private:
    void SetPlayerInfo(const PublicProfile* player);
    void ShowTimeLeft();

    /// The captive's release time in Unix seconds, if any.
    std::optional<int64_t> releaseTime;

    host::Ref<GameCharacterGridViewItemCell> ruvoIcon, jailIcon;
    host::Part<host::Node> rectHelpName{this, "HelpName"};
    host::Part<host::Node> rectPrison{this, "JailGroup"};
    host::Part<host::RectTransform> rectPlayerName{this, "PlayerName"};
    host::Part<host::Node> rectPlayerTitle{this, "PlayerName/PlayerTitle"};
    host::Part<UIText> txtTimeRemain{this, "JailGroup/txtTime"};
    host::Part<UIText> txtBtnLabel{this, "btn/Label"};
    /// Indicates that the battle uses up one of the player's remaining invasions.
    host::Part<host::Node> iconInvasion{this, "btn/Invasion"};
    host::Part<UIText> txtPlayerName{this, "PlayerName/UIText"};
    host::Part<UIText> txtTrophies{this, "Trophies/UIText"};
    host::Part<host::Image> imgTrophies{this, "Trophies/icon"};
    host::Part<UIText> txtGuildName{this, "Alliance/UIText"};
    host::Part<UIText> txtPower{this, "Power"};
    host::Part<UIText> txtPlayerTitle{this, "PlayerName/PlayerTitle/UIText"};
    host::Part<host::RectTransform> playerIcon{this, "PlayerIcon"};
    host::Part<host::RectTransform> jailLocator{this, "JailGroup/IconLocator"};
    host::Part<UIButton> btn{this, "btn"};
    host::Part<UIButton> btnJail{this, "JailGroup/IconLocator"};
};

}  // namespace ruvo
