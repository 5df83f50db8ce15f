#pragma once

#include "host/ui/Image.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The main screen of the home scene, overlaid on the town.
class HomeDefaultLayer final : public UIBaseView {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedFrame() override;
    void Show() override;
    void Hide() override;
    void OnViewDidShow() override;
    void OnLangChanged(LanguageMgr::LanguageType) override;

private:
    void OnShieldTimeChanged();
    void UpdateShieldTime();
    void OnFriendsDatasetChanged();
    void OnMailsDatasetChanged();
    void OnQuestStateChanged();
    void OnRankingsChanged();
    void UpdateChatBadge();
    void UpdateEventData();

    host::Part<UIText> txtChat{this, "BtnChating/UIText"};
    host::Part<host::Node> chatBadge{this, "BtnChating/Badge"};
    host::Part<UIButton> btnFriend{this, "Functions/BtnFriends"};
    host::Part<host::Node> friendBadge{this, "Functions/BtnFriends/BG/TextBg/Image"};
    host::Part<host::Node> imgMailNotice{this, "Functions/BtnMails/BG/TextBg/Image"};
    host::Part<host::Node> imgMissionNotice{this, "Functions/BtnMission/BG/TextBg/Image"};
    host::Part<host::Node> rankingBadge{this, "Functions/BtnSpRanking/BG/TextBg/Image"};
    host::Part<UIButton> btnShield{this, "Shield"};
    host::Part<UIText> txtShieldTime{this, "Shield/Image/Text"};
    host::Part<UIButton> btnEvent{this, "BtnMaze"};
    host::Part<UIText> txtDropRate{this, "BtnMaze/Container/Drop/DropRate"};
    host::Part<UIText> txtEventCompleteRate{this, "BtnMaze/Container/ProgressBg/CompleteRate"};
    host::Part<host::Image> imgEventIcon{this, "BtnMaze/Container/Icon"};
    host::Part<host::Image> imgEventProgress{this, "BtnMaze/Container/ProgressBg/Image"};
    host::Part<UIText> txtEventTitle{this, "BtnMaze/Container/Drop/DropTtite"};

    /// Unix timestamp, in seconds, at which the player's shield expires, or -1 if not yet known.
    int64_t shieldTimeStamp = -1;
    bool shieldCountDown = true;
    /// Whether to play the opening effect the next time the screen is shown.
    bool playCamEffect = true;
};

}  // namespace ruvo
