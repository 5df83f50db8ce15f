#pragma once

#include "social/invasion/GameAggressionTeamLayer.h"
#include "social/lobby/PVPBattlePairGridViewItem.h"
#include "social/model/LobbyController.h"
#include "ui/popups/HUD.h"

namespace ruvo {

struct Refusal;

/// Through it every battle against another player begins. For one in real time it waits in the
/// lobby for a rival, who has as little time to choose a team as the player.
class PVPTeamSelectHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::PVPTeamSelectHUD;

    enum class PvpBattleMode : int32_t {
        /// An invasion.
        Aggression = 0,
        /// In real time, with whoever comes.
        Global = 1,
        /// Frees a captured creature.
        Revenge = 2,
        /// In real time, with a friend.
        Friend = 3
    };
    enum class State : int32_t {
        WaitRival = 0,
        /// In real time there is little time for it.
        SelectTeam = 1,
        /// The server has not yet answered the request to fight.
        WaitBattle = 2,
        /// The player took too long, and the server ends the meeting.
        TimeUp = 3,
        /// The player reads that the rival is gone.
        RivalGone = 4
    };
    using Rival = std::shared_ptr<const PublicProfile>;

    /// The holder on which creatures are shown.
    static constexpr DataKey<host::Ref<UIHolder>> kUiLayer{"kUiLayer"};

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void setData(const Dictionary& data) override;
    void Show() override;
    /// Leaves the lobby, too.
    void Dismiss() override;

    /// The filters name the friend, the player to invade, or the captured creature. `accept` tells
    /// that the player answers somebody's call.
    void SetLobbySelectionMode(Rival data, PvpBattleMode newMode, std::vector<std::string> filters,
                               bool accept);

private:
    bool IsRealTime() const {
        return selectMode == PvpBattleMode::Global || selectMode == PvpBattleMode::Friend;
    }
    void RefreshView(State state);
    void ActiveSelectTeam(bool value) { groupSelectTeam->SetInteractable(value); }

    // Waiting for a rival

    void OnReceivedRival(Rival found);
    void OnInvitationRemoved();
    /// Whom the player waits for, or what is at stake, below a line about the queue.
    void ShowWaiting(const std::string& queue);
    void onWaitingQueueChanged(int32_t count);
    void ResendInvite();
    void CloseResendQuestion();

    // Choosing a team

    void ShowTimeLeft();
    void PrepareFightTimeUp();
    void OnClickFight();
    void SendFightRequest();
    host::Routine TellThatRivalChooses();
    void DoViewZeroLpDetail();
    void OnRefused(const Refusal& refusal);
    void onRivalPlayerDisconnected();
    void GoOnWithoutRival(bool canSearchAgain);

    State currentState = State::WaitRival;
    PvpBattleMode selectMode = PvpBattleMode::Aggression;
    std::vector<std::string> filters;
    Rival rival;
    float resendTime = 0;
    /// What is left to choose a team. It goes on below 0.
    float confirmFightTime = 0;
    host::Ref<HUD> resendHUD;
    host::Ref<UIHolder> currentUiHolder;

    host::Part<UIButton> btnCloseHUD{this, "Bg/BtnCloseHUD"};
    host::Part<UIButton> btnFight{this, "Bg/TeamSelect/btnFight"};
    host::Part<UIText> txtFightLabel{this, "Bg/TeamSelect/btnFight/Label"};
    host::Part<GameAggressionTeamLayer> selectTeam{this, "Bg/TeamSelect"};
    host::Part<host::CanvasGroup> groupSelectTeam{this, "Bg/TeamSelect"};
    host::Part<host::Node> rectSearching{this, "Bg/Searching"};
    host::Part<host::Node> stake{this, "Bg/TeamSelect/Stake"};
    host::Part<host::RectTransform> card{this, "Bg"};
    host::Part<UIText> txtWaitingCount{this, "Bg/Searching/txtWaitingCount"};
    host::Part<host::RectTransform> rectRivalInfo{this, "Bg/TeamSelect/RivalInfo"};
    host::Part<UIText> txtTitle{this, "Bg/TitleBG/Title"};
    host::Ref<PVPBattlePairGridViewItem> detailInfo;
};

/// Somebody calls for a duel.
class PVPRealtimeInviteHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::kRealtimeInviteHUD;

    void OnCreated() override;
    void OnDestroyed() override;
    void setContent(std::string_view title, std::string_view desc) override;

private:
    host::Part<UIButton> btnYes{this, "Bg/Buttons/BtnYes"};
    host::Part<UIButton> btnNo{this, "Bg/Buttons/BtnNo"};
    host::Part<UIText> txtTitle{this, "Bg/Title"};
    host::Part<UIText> txtDesc{this, "Bg/Text"};
};

namespace Def {

/// False, and the player reads why, when every team has a captured member.
bool HasTeamForPvp(bool canGoTeamEdit = true);
/// Fights at once, or, when there is no room for a captive, once the player agrees to that.
void FightForCaptive(host::Component& asker, std::function<void()> fight);
/// The question before a duel tells what is at stake, and who has no room for a captive.
std::string DuelQuestion(std::string question);
/// Opens the popup, or lets one that still waits for a rival begin anew. See
/// `SetLobbySelectionMode`.
void PopPvpRequest(PVPTeamSelectHUD::Rival rival, PVPTeamSelectHUD::PvpBattleMode mode,
                   std::vector<std::string> filters, bool accept, const Dictionary& data = {});

}  // namespace Def
}  // namespace ruvo
