#pragma once

#include <optional>
#include <set>

#include "alliance/model/AllianceAgent.h"
#include "alliance/model/AllianceInfo.h"
#include "base/Event.h"
#include "host/objects/Object.h"

namespace ruvo {

class Player;
struct RequestFailure;
struct S2CAllianceInfoUpdate;

/// A change in the player's alliance membership, application or role.
enum class AllianceStatus : int32_t {
    kAllianceStatusUnknown = 0,
    /// The player has joined the alliance, or the server has resent its data.
    kAllianceStatusJoined = 1,
    kAllianceStatusKicked = 2,
    /// The player has applied to join an alliance.
    kAllianceStatusEnrolled = 3,
    kAllianceStatusRejected = 4,
    kAllianceStatusQuit = 5,
    kAllianceStatusDismiss = 6,
    kAllianceStatusJobUpgrade = 7,
    kAllianceStatusJobDowngrade = 8
};

/// Manages the player's alliance and their role in it.
class AllianceManager : public host::Object {
public:
    using ProfilePtr = std::shared_ptr<AllianceProfile>;

    enum class InfoUpdate { Skill, Detail, Comment, Egg };
    enum class MemberUpdate { Enrol, Exile };
    struct AlianceSkillUpgradeDelta {
        int32_t skillid = 0, deltaExp = 0, orginalExp = 0;
    };
    struct InfoChange {
        InfoUpdate status{};
        /// The change in a skill's progress. Only set for `InfoUpdate::Skill`.
        AlianceSkillUpgradeDelta skill = {};
        /// The UIDs of removed eggs. Only set for `InfoUpdate::Egg`.
        std::vector<std::string> removedEggUids = {};
    };

    explicit AllianceManager(Player& player);

    /// Returns the alliance that the player is a member of or has applied to join, or null if there
    /// is none or its data hasn't been received yet.
    const std::shared_ptr<SimpleAllianceInfo>& CurrentAlliance() const { return currentAlliance; }
    /// Returns the full data of the player's alliance, or null if the player isn't a member or the
    /// data hasn't been received yet.
    std::shared_ptr<AllianceInfo> GetFullInfo() const;
    ruvo::AllianceRole AllianceRole() const { return currentRole; }
    /// Returns true if the player is a member of an alliance, not just an applicant.
    bool IsMember() const { return currentRole >= ruvo::AllianceRole::kAMember; }
    const AllianceAgent& MyAgent() const { return self; }
    /// Returns the maximum number of members, which depends on the alliance's level.
    int32_t GetMaxMember() const;

    /// Returns true if there are new applications that the player has permission to accept.
    bool HasNewInvitation() const;
    /// Returns true if the notice board has unread comments.
    bool HasNewComment() const;
    void SetReadInvitation();
    void SetReadLastComment();
    /// Marks the alliance's welcome message as seen.
    void AcknowledgeWelcomeMessage();
    /// Marks the end of the player's membership as seen. Returns false if it was already marked or
    /// the player was never a member.
    bool AcknowledgeMembershipEnd();

    // Requests to the server. If the player lacks permission, functions that return `bool` send
    // nothing and return false.

    void RequestAllianceInfo() const;
    bool JoinAlliance(const std::string& uid) const;
    /// Applies to join an alliance, or shows a message if it is full.
    void JoinAlliance(const SimpleAllianceInfo& alliance);
    void CreateAlliance(const std::string& alias, const std::string& intro, AllianceInviteMode mode,
                        const CoatOfArms& badge) const;
    bool Donate(int32_t skillid, int32_t coins);
    bool Comment(const std::string& content) const;
    /// Places an egg in the alliance's hatchery. Returns false if the hatchery is full or the
    /// player lacks permission.
    bool Hatch(const std::string& ruvoUID) const;
    bool GetHatchRuvo(const std::string& uid) const;
    bool AcceptEnroll(const std::string& uid) const;
    bool RejectEnroll(const std::string& uid) const;
    bool UpgradeMember(const AllianceProfile& target, ruvo::AllianceRole role) const;
    bool DowngradeMember(const AllianceProfile& target, ruvo::AllianceRole role) const;
    bool ExileMember(const AllianceProfile& target) const;
    bool ChangeAllianceInfoUpdate(
        const std::string& intro, const CoatOfArms& icon, AllianceInviteMode mode,
        std::function<void(const RequestFailure&)> onFailure = nullptr) const;
    bool QuitAlliance();
    bool DismissAlliance();
    /// Leaves or disbands the alliance, or withdraws the application, depending on the player's
    /// role. Asks applicants and the leader for confirmation first.
    void Quit();

    // Updates from the server.

    /// Sets the player's role at login without raising events. Must be called before `SetAlliance`.
    void SetSelfAllianceRole(ruvo::AllianceRole role);
    void SetAlliance(std::shared_ptr<SimpleAllianceInfo> alliance);
    void UpdateSelfRole(ruvo::AllianceRole role);
    void UpdateMembers(const std::vector<ProfilePtr>& profiles);
    void UpdateMemberTotalDonate(const AllianceProfile& profile);
    void UpdateAllianceInfo(const S2CAllianceInfoUpdate& update);
    void UpdateComment(const AllianceBoardComment& comment);
    void UpdateSkill(const AllianceSkill& skill);
    void UpdateRank(const std::vector<std::shared_ptr<SimpleAllianceInfo>>& ranking);
    void HatchUpdate(const RuvoList& eggs);
    void HatchPop(const std::vector<std::string>& uids);

    /// Raised when the player's membership or application status changes, before
    /// `OnAllianceStatusChanged`.
    Event<> OnMembershipChanged;
    /// Raised when the player's alliance status changes or the server resends the alliance data.
    /// Passes the new status and the player's previous role. For `kAllianceStatusJoined`, the role
    /// is `kAUnknown` if the player has just joined, or the current role if the data was resent.
    Event<AllianceStatus, ruvo::AllianceRole> OnAllianceStatusChanged;
    /// Raised when a player joins or leaves the alliance, and when an application arrives or ends.
    Event<const AllianceProfile&, MemberUpdate> OnAllianceMemberChanged;
    /// Raised when a member's role or donations change.
    Event<const AllianceProfile&> OnAllianceMemberRoleChanged;
    Event<const InfoChange&> OnAllianceInfoChanged;

private:
    /// The player's pending request to leave or disband the alliance, if any. Distinguishes leaving
    /// voluntarily from being removed.
    enum class ActionStatus { None, Quit, Dismiss };

    bool IsLocalPlayer(const AllianceProfile& profile) const;
    template <class Request>
    bool SendLeaveRequest(ActionStatus action, const Request& request);
    bool SendRoleChange(const std::string& uid, ruvo::AllianceRole role) const;
    void UpdateMemberRole(const ProfilePtr& profile);
    void EnrolUser(AllianceInfo& info, const ProfilePtr& profile);
    AllianceStatus GetStatusAfterRoleChange(ruvo::AllianceRole newRole) const;
    /// Saves an alliance's UID in the preferences. An empty UID clears the entry.
    static void SaveAllianceId(std::string_view key, const std::string& uid);
    void LoadLocalData(const AllianceInfo& info);
    void SaveLocalData() const;

    Player& player;
    std::shared_ptr<SimpleAllianceInfo> currentAlliance;
    /// The alliance that the player most recently applied to join.
    std::shared_ptr<SimpleAllianceInfo> requestedAlliance;
    ruvo::AllianceRole currentRole{};
    AllianceAgent self = GetAllianceAgent({});
    ActionStatus localStatus = ActionStatus::None;
    int32_t lastCommentTime = 0;
    /// The UIDs of the applicants that the player has already seen.
    std::set<std::string, std::less<>> seenApplicantUids;
    /// The amount of the last donation, stored because the server's response doesn't include it.
    int32_t pendingDonation = 0;
};

}  // namespace ruvo
