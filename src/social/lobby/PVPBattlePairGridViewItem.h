#pragma once

#include <optional>

#include "creatures/GameCharacterGridViewItemCell.h"
#include "player/model/PublicProfile.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A player to fight with. Those who keep a captured creature show it, and how long they will.
class PVPBattlePairGridViewItem : public GridViewItem {
public:
    enum class DisplayMode : int32_t {
        /// Keeps somebody else's creature.
        Help = 0,
        /// Keeps one of the player's own.
        Revenge = 1,
        /// Whoever comes.
        Unknown = 2,
        Info = 3
    };

    void OnCreated() override;
    void OnFrame() override { ShowTimeLeft(); }
    void setContent(const PublicProfile& player, DisplayMode mode, bool showBtn);
    /// In the button's place.
    void ShowTeamPower(int32_t power);

    // With the cell's index.
    std::function<void(int32_t)> onClickBtn, onClickJail;

private:
    void SetPlayerInfo(const PublicProfile* player);
    void ShowTimeLeft();

    /// Until when the captive is kept, in Unix seconds.
    std::optional<int64_t> endOfCapture;

    host::Ref<GameCharacterGridViewItemCell> ruvoIcon, jailIcon;
    host::Part<host::Node> rectHelpName{this, "HelpName"};
    host::Part<host::Node> rectPrison{this, "JailGroup"};
    host::Part<host::RectTransform> rectPlayerName{this, "PlayerName"};
    host::Part<host::Node> rectPlayerTitle{this, "PlayerName/PlayerTitle"};
    host::Part<UIText> txtTimeRemain{this, "JailGroup/txtTime"};
    host::Part<UIText> txtBtnLabel{this, "btn/Label"};
    /// Stands on the button when it costs one of the day's invasions.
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
