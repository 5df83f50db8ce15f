#pragma once

#include "social/invasion/GameAggressionTeamLayer.h"
#include "social/lobby/PVPBattlePairGridViewItem.h"
#include "social/model/LobbyController.h"
#include "ui/popups/HUD.h"

namespace ruvo {

struct RequestFailure;

/// The popup for selecting a team before a PvP battle. For real-time duels, it first waits for an
/// opponent. Both players then have limited time to choose a team.
class PVPTeamSelectHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::PVPTeamSelectHUD;

    enum class PvpBattleMode : int32_t {
        /// An invasion.
        Aggression = 0,
        /// A real-time duel against a random player.
        Global = 1,
        /// A battle to rescue a captured creature.
        Revenge = 2,
        /// A real-time duel against a friend.
        Friend = 3
    };
    enum class State : int32_t {
        WaitRival = 0,
        /// The player is choosing a team.
        SelectTeam = 1,
        /// The request to start the battle is pending.
        WaitBattle = 2,
        /// The player ran out of time and the server is cancelling the duel.
        TimeUp = 3,
        /// A popup is informing the player that the opponent has left.
        RivalLeft = 4
    };
    using RivalPtr = std::shared_ptr<const PublicProfile>;

    /// The `setData` key for the `UIHolder` that opens creature details.
    static constexpr DataKey<host::Ref<UIHolder>> kUiLayer{"kUiLayer"};

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void setData(const Dictionary& data) override;
    void Show() override;
    /// Closes the popup. For real-time duels, also leaves the lobby.
    void Dismiss() override;

    /// Restarts the popup in the given battle mode. Depending on the mode, `filters` contains the
    /// UID of the invited friend, the player to invade or the creature to rescue. `accept` is true
    /// when accepting an invitation.
    void SetLobbySelectionMode(RivalPtr data, PvpBattleMode newMode,
                               std::vector<std::string> filters, bool accept);

private:
    bool IsRealTimeDuel() const {
        return selectMode == PvpBattleMode::Global || selectMode == PvpBattleMode::Friend;
    }
    void RefreshView(State state);
    void ActiveSelectTeam(bool value) { groupSelectTeam->SetInteractable(value); }

    // Waiting for an opponent

    void OnReceivedRival(RivalPtr newRival);
    void OnInvitationRemoved();
    /// Displays `queueText`, followed by the invited friend's name or the stakes of the duel.
    void ShowWaitingText(const std::string& queueText);
    void onWaitingQueueChanged(int32_t count);
    void ResendInvite();
    void CloseResendPopup();

    // Choosing a team

    void UpdateCountdown();
    void PrepareFightTimeUp();
    void OnClickFight();
    void SendFightRequest();
    host::Coroutine ShowRivalChoosingMessage();
    void DoViewZeroLpDetail();
    void OnRequestFailed(const RequestFailure& failure);
    void onRivalPlayerDisconnected();
    void ContinueAfterRivalLeft(bool canSearchAgain);

    State currentState = State::WaitRival;
    PvpBattleMode selectMode = PvpBattleMode::Aggression;
    std::vector<std::string> filters;
    RivalPtr rival;
    float resendTime = 0;
    /// The time left to choose a team, in seconds. Negative once time has run out.
    float confirmFightTime = 0;
    host::Ref<HUD> resendHUD;
    host::Ref<UIHolder> currentUiHolder;

    host::Part<UIButton> btnCloseHUD{this, "Bg/BtnCloseHUD"};
    host::Part<UIButton> btnFight{this, "Bg/TeamSelect/btnFight"};
    host::Part<UIText> txtFightLabel{this, "Bg/TeamSelect/btnFight/Label"};
    host::Part<GameAggressionTeamLayer> selectTeam{this, "Bg/TeamSelect"};
    host::Part<host::CanvasGroup> groupSelectTeam{this, "Bg/TeamSelect"};
    host::Part<host::Node> rectSearching{this, "Bg/Searching"};
    host::Part<host::Node> stakesPanel{this, "Bg/TeamSelect/Stake"};
    host::Part<host::RectTransform> card{this, "Bg"};
    host::Part<UIText> txtWaitingCount{this, "Bg/Searching/txtWaitingCount"};
    host::Part<host::RectTransform> rectRivalInfo{this, "Bg/TeamSelect/RivalInfo"};
    host::Part<UIText> txtTitle{this, "Bg/TitleBG/Title"};
    host::Ref<PVPBattlePairGridViewItem> detailInfo;
};

/// The popup for duel invitations broadcast to all players.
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

/// Returns true if a team has members, none of them captured. Otherwise, displays a message.
bool HasTeamForPvp(bool canGoTeamEdit = true);
/// Calls `onConfirm`. If the player's camp is full, asks for confirmation first.
void ConfirmFullCamp(host::Component& owner, std::function<void()> onConfirm);
/// Appends the stakes of a duel to a message, plus a warning if the player's camp is full.
std::string AppendDuelStakes(std::string message);
/// Opens the team selection popup, or restarts it if it is still waiting for an opponent. Does
/// nothing if the popup already displays an opponent. See `SetLobbySelectionMode` for the
/// parameters.
void PopPvpRequest(PVPTeamSelectHUD::RivalPtr rival, PVPTeamSelectHUD::PvpBattleMode mode,
                   std::vector<std::string> filters, bool accept, const Dictionary& data = {});

}  // namespace Def
}  // namespace ruvo
