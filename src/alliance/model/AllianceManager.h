#pragma once

#include <optional>
#include <set>

#include "alliance/model/AllianceAgent.h"
#include "alliance/model/AllianceInfo.h"
#include "base/Event.h"
#include "host/objects/Object.h"

namespace ruvo {

class Player;
struct Refusal;
struct S2CAllianceInfoUpdate;

/// What has happened to the player's own membership.
enum class AllianceStatus : int32_t {
    kAllianceStatusUnknown = 0,
    /// Also whenever the server tells the alliance anew.
    kAllianceStatusJoined = 1,
    kAllianceStatusKicked = 2,
    /// The player has asked to join.
    kAllianceStatusEnrolled = 3,
    kAllianceStatusRejected = 4,
    kAllianceStatusQuit = 5,
    kAllianceStatusDismiss = 6,
    kAllianceStatusJobUpgrade = 7,
    kAllianceStatusJobDowngrade = 8
};

/// The player's alliance, and the player's role in it.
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
        /// For a skill.
        AlianceSkillUpgradeDelta skill = {};
        /// The uids of eggs that are gone.
        std::vector<std::string> popEggs = {};
    };

    explicit AllianceManager(Player& player);

    /// None without an alliance; the summary of one that the player would like to join.
    const std::shared_ptr<SimpleAllianceInfo>& CurrentAlliance() const { return currentAlliance; }
    /// The same for a member, else none.
    std::shared_ptr<AllianceInfo> FullInfo() const;
    ruvo::AllianceRole AllianceRole() const { return currentRole; }
    /// Who has only asked to join is none.
    bool IsMember() const { return currentRole >= ruvo::AllianceRole::kAMember; }
    const AllianceAgent& MyAgent() const { return self; }
    /// How many members the alliance may have at its level.
    int32_t GetMaxMember() const;

    /// Whether there is something that the player has not seen.
    bool HasNewInvitation() const;
    bool HasNewComment() const;
    void SetReadInvitation();
    void SetReadLastComment();
    /// The player has read that the alliance took them in.
    void SetWelcomed();
    /// The player has read that they are no member any more. False when they knew it.
    bool SetParted();

    // Requests. Those that the player has no right to are refused: the answer is false.

    void RequestAllianceInfo() const;
    bool JoinAlliance(const std::string& uid) const;
    /// Tells the player when the alliance is full.
    void JoinAlliance(const SimpleAllianceInfo& alliance);
    void CreateAlliance(const std::string& alias, const std::string& intro, AllianceInviteMode mode,
                        const AllianceBadge& badge) const;
    bool Donate(int32_t skillid, int32_t coins);
    bool Comment(const std::string& content) const;
    /// Puts an egg into the alliance's hatchery, when there is a place.
    bool Hatch(const std::string& ruvoUID) const;
    bool GetHatchRuvo(const std::string& uid) const;
    bool AcceptEnroll(const std::string& uid) const;
    bool RejectEnroll(const std::string& uid) const;
    bool UpgradeMember(const AllianceProfile& target, ruvo::AllianceRole role) const;
    bool DowngradeMember(const AllianceProfile& target, ruvo::AllianceRole role) const;
    bool ExileMember(const AllianceProfile& target) const;
    bool ChangeAllianceInfoUpdate(const std::string& intro, const AllianceBadge& icon,
                                  AllianceInviteMode mode,
                                  std::function<void(const Refusal&)> whenRefused = nullptr) const;
    bool QuitAlliance();
    bool DismissAlliance();
    /// Leaves, withdraws or dismisses, by the player's role. Members leave at once; applicants and
    /// the leader are asked first.
    void Quit();

    // What the server tells.

    /// At the login, before the alliance. Tells nobody.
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

    /// The player is a member, an applicant or neither, and was something else before: whatever was
    /// there for them as such is over. What has happened is told afterwards.
    Event<> OnStandingChanged;
    /// With the role before. It is `kAUnknown` until the player has been welcomed to a new
    /// alliance, and not when the server has only told the known one anew.
    Event<AllianceStatus, ruvo::AllianceRole> OnAllianceStatusChanged;
    /// Somebody came, asked to come, or went.
    Event<const AllianceProfile&, MemberUpdate> OnAllianceMemberChanged;
    /// The role or the donations of a member, as the server told them.
    Event<const AllianceProfile&> OnAllianceMemberRoleChanged;
    Event<const InfoChange&> OnAllianceInfoChanged;

private:
    /// What the player has asked for, which tells leaving from being thrown out.
    enum class ActionStatus { None, Quit, Dismiss };

    bool IsMe(const AllianceProfile& profile) const;
    template <class Request>
    bool Leave(ActionStatus how, const Request& request);
    bool SendRole(const std::string& uid, ruvo::AllianceRole role) const;
    void UpdateMemberRole(const ProfilePtr& profile);
    void EnrolUser(AllianceInfo& info, const ProfilePtr& profile);
    AllianceStatus StatusOf(ruvo::AllianceRole newRole) const;
    /// Notes an alliance, or none, for later logins.
    static void Remember(std::string_view key, const std::string& uid);
    void LoadLocalData(const AllianceInfo& info);
    void SaveLocalData() const;

    Player& player;
    std::shared_ptr<SimpleAllianceInfo> currentAlliance;
    /// The last one that the player has asked to join.
    std::shared_ptr<SimpleAllianceInfo> askedAlliance;
    ruvo::AllianceRole currentRole{};
    AllianceAgent self = GetAllianceAgent({});
    ActionStatus localStatus = ActionStatus::None;
    int32_t lastCommentTime = 0;
    /// Whose requests to join the player has seen, by their uids.
    std::set<std::string, std::less<>> seenInvitations;
    /// The coins that the player has just given, of which the answer says nothing.
    int32_t donated = 0;
};

}  // namespace ruvo
