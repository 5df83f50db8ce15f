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

/// A change to the player's own membership.
enum class AllianceStatus : int32_t {
    kAllianceStatusUnknown = 0,
    /// The player joined the alliance, or the server resent its data.
    kAllianceStatusJoined = 1,
    kAllianceStatusKicked = 2,
    /// The player has applied to join.
    kAllianceStatusEnrolled = 3,
    kAllianceStatusRejected = 4,
    kAllianceStatusQuit = 5,
    kAllianceStatusDismiss = 6,
    kAllianceStatusJobUpgrade = 7,
    kAllianceStatusJobDowngrade = 8
};

/// The player's alliance and their role in it.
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
        /// Only set for `InfoUpdate::Skill`.
        AlianceSkillUpgradeDelta skill = {};
        /// The UIDs of eggs that were removed.
        std::vector<std::string> removedEggUids = {};
    };

    explicit AllianceManager(Player& player);

    /// Returns the player's alliance, or a summary of the alliance that the player has applied to
    /// join. Returns null if there is neither.
    const std::shared_ptr<SimpleAllianceInfo>& CurrentAlliance() const { return currentAlliance; }
    /// Returns the alliance's full data, or null if the player isn't a member or the data hasn't
    /// been received yet.
    std::shared_ptr<AllianceInfo> FullInfo() const;
    ruvo::AllianceRole AllianceRole() const { return currentRole; }
    /// Applicants don't count as members.
    bool IsMember() const { return currentRole >= ruvo::AllianceRole::kAMember; }
    const AllianceAgent& MyAgent() const { return self; }
    /// Returns the maximum number of members at the alliance's level.
    int32_t GetMaxMember() const;

    /// True if there are applications or comments that the player hasn't read.
    bool HasNewInvitation() const;
    bool HasNewComment() const;
    void SetReadInvitation();
    void SetReadLastComment();
    /// Marks the alliance's welcome message as seen.
    void AcknowledgeWelcome();
    /// Marks the end of the membership as acknowledged. Returns false if it already was.
    bool AcknowledgeMembershipEnd();

    // Requests. They return false and send nothing if the player lacks the permission.

    void RequestAllianceInfo() const;
    bool JoinAlliance(const std::string& uid) const;
    /// Applies to join, or shows a message if the alliance is full.
    void JoinAlliance(const SimpleAllianceInfo& alliance);
    void CreateAlliance(const std::string& alias, const std::string& intro, AllianceInviteMode mode,
                        const AllianceBadge& badge) const;
    bool Donate(int32_t skillid, int32_t coins);
    bool Comment(const std::string& content) const;
    /// Places an egg in the alliance's hatchery. Returns false if the hatchery is full.
    bool Hatch(const std::string& ruvoUID) const;
    bool GetHatchRuvo(const std::string& uid) const;
    bool AcceptEnroll(const std::string& uid) const;
    bool RejectEnroll(const std::string& uid) const;
    bool UpgradeMember(const AllianceProfile& target, ruvo::AllianceRole role) const;
    bool DowngradeMember(const AllianceProfile& target, ruvo::AllianceRole role) const;
    bool ExileMember(const AllianceProfile& target) const;
    bool ChangeAllianceInfoUpdate(
        const std::string& intro, const AllianceBadge& icon, AllianceInviteMode mode,
        std::function<void(const RequestFailure&)> onFailure = nullptr) const;
    bool QuitAlliance();
    bool DismissAlliance();
    /// Leaves or disbands the alliance, or withdraws the application, depending on the player's
    /// role. Applicants and the leader have to confirm first.
    void Quit();

    // Updates from the server.

    /// Sets the role at login, before `SetAlliance`. Raises no events.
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

    /// Raised when the player becomes a member or an applicant, or stops being one.
    /// `OnAllianceStatusChanged` follows with the details.
    Event<> OnMembershipChanged;
    /// Raised with the player's previous role. For `kAllianceStatusJoined`, this is `kAUnknown`
    /// until the welcome message has been shown. After that, it is the current role, since the
    /// server has only resent the alliance.
    Event<AllianceStatus, ruvo::AllianceRole> OnAllianceStatusChanged;
    /// Raised when a player joins, applies to join or leaves.
    Event<const AllianceProfile&, MemberUpdate> OnAllianceMemberChanged;
    /// Raised when a member's role or donations change.
    Event<const AllianceProfile&> OnAllianceMemberRoleChanged;
    Event<const InfoChange&> OnAllianceInfoChanged;

private:
    /// The player's pending request to leave, used to distinguish leaving from being removed.
    enum class ActionStatus { None, Quit, Dismiss };

    bool IsMe(const AllianceProfile& profile) const;
    template <class Request>
    bool SendLeaveRequest(ActionStatus how, const Request& request);
    bool SendRoleChange(const std::string& uid, ruvo::AllianceRole role) const;
    void UpdateMemberRole(const ProfilePtr& profile);
    void EnrolUser(AllianceInfo& info, const ProfilePtr& profile);
    AllianceStatus StatusAfterRoleChange(ruvo::AllianceRole newRole) const;
    /// Saves an alliance's UID for later logins. An empty UID clears it.
    static void SaveAllianceId(std::string_view key, const std::string& uid);
    void LoadLocalData(const AllianceInfo& info);
    void SaveLocalData() const;

    Player& player;
    std::shared_ptr<SimpleAllianceInfo> currentAlliance;
    /// The last alliance that the player has applied to join.
    std::shared_ptr<SimpleAllianceInfo> requestedAlliance;
    ruvo::AllianceRole currentRole{};
    AllianceAgent self = GetAllianceAgent({});
    ActionStatus localStatus = ActionStatus::None;
    int32_t lastCommentTime = 0;
    /// The UIDs of applicants whose requests the player has seen.
    std::set<std::string, std::less<>> seenInvitations;
    /// The amount of the last donation, stored because the server's response doesn't include it.
    int32_t pendingDonation = 0;
};

}  // namespace ruvo
