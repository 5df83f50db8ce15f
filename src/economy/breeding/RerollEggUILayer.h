#pragma once

#include "core/NotificationDef.h"
#include "creatures/model/Ruvo.h"
#include "definitions/Formulas.h"
#include "economy/breeding/CoupleParts.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// The screen for rerolling a new egg's attributes and skills, except for inherited and locked
/// ones. Players can only leave it by accepting the egg, because the server would otherwise discard
/// the remaining rerolls.
class RerollEggUILayer final : public UIBaseView {
public:
    static constexpr DataKey<Def::InheritedAttributes> kParentAttr{"kParentAttr"};
    static constexpr DataKey<bool> kShowDetail{"kShowDetail"}, kSetActive{"kSetActive"};
    static constexpr DataKey<std::string> kCurrentRuvo{"kCurrentRuvo"};
    static constexpr DataKey<int32_t> kRerollCount{"kRerollCount"}, kTrend{"kTrend"};
    static constexpr DataKey<std::vector<int32_t>> kSkillLock{"kSkillLock"};
    static constexpr DataKey<std::vector<Def::RuvoAttributeType>> kAttrLock{"kAttrLock"};

    /// Opens the reroll screen in `holder`. If `setActive` is false, the screen ignores input until
    /// the current cutscene ends. For the other parameters, see `UnfinishedEgg`.
    static void PushRerollEggUILayer(bool isRevealed, int32_t trend,
                                     const Def::InheritedAttributes& parentAttributes,
                                     const std::string& ruvoUID, int32_t rerollCount,
                                     const std::vector<int32_t>& skillLocks,
                                     const std::vector<Def::RuvoAttributeType>& attributeLocks,
                                     UIHolder& holder, bool setActive);
    /// Opens the reroll screen for the unfinished egg, if any.
    static void OpenForUnfinishedEgg(UIHolder& holder, bool setActive);
    /// Discards the record of the unfinished egg if the player no longer owns the egg.
    static void DiscardMissingEgg();
    /// Shows a message about the unfinished egg, then opens the reroll screen. Returns false if
    /// there is no unfinished egg.
    static bool ShowResumePrompt(UIHolder& holder);

    RerollEggUILayer() { historyType = UIHistoryType::Ignore; }

    void OnCreated() override;
    void OnEnabled() override;
    void SetData(const Dictionary& data) override;
    void Show() override;
    void OnFrame() override;
    bool OnBackPressed() override { return true; }

private:
    void RefreshView();
    void RefreshEgg();
    void RefreshSkill();
    void RefreshCost();
    TraitOrigin GetAttributeOrigin(Def::RuvoAttributeType type) const;
    bool IsSkillLocked(int32_t skill) const;
    /// Saves the reroll progress so that the player can continue later.
    void SaveProgress() const;

    void OnClickReroll();
    void OnClickShowDetail();
    void OnClickConfirm();
    void OnClickSkill(std::size_t idx);
    /// Returns true while input is ignored, e.g. while a request is pending or a video ad is
    /// playing.
    bool IsBusy() const;

    /// Starts the tutorial for the player's first egg, unless a cutscene still covers the screen.
    void StartRerollTutorial();
    void OnAdsEnd(AdsResult result);
    void OnRuvoChanged(const RuvoList& list);
    /// Animates the egg after a reroll.
    void PlayRerollAnimation();
    void OnAttributeConfirm();
    void OnConfirmFailed();

    std::shared_ptr<Ruvo> currentRuvo;
    Def::InheritedAttributes inheritedAttributes;
    std::vector<int32_t> lockedSkills;
    std::vector<Def::RuvoAttributeType> lockedAttributes;
    int32_t trend = 0;
    int32_t rerollCount = Def::maxRerolls;
    std::optional<int32_t> rerollCost;
    bool showDetail = false;
    bool setActive = true;
    /// Seconds until input is unlocked after the cutscene. Each tap restarts the countdown, but
    /// input is unlocked after `maxInputLockSeconds` at the latest.
    float inputLockSeconds = 0, maxInputLockSeconds = 0;
    bool isPlayingAd = false, isRerolling = false;

    host::Part<CoupleUIEggPanel> eggPanel{this, "Container"};
    host::Part<host::Node> attributeChart{this, "Container/EggGroup/RuvoDetail/Value"};
    host::Part<host::Polygon> standValue{this, "Container/EggGroup/RuvoDetail/Value/StandValue"};
    host::Part<host::Polygon> outstandValue{this,
                                            "Container/EggGroup/RuvoDetail/Value/OutStandValue"};
    host::Part<UIButton> rerollButton{this, "Container/FunctionGroup/Reroll/btnConfirm"};
    host::Part<UIButton> revealButton{this, "Container/FunctionGroup/ADS/btnConfirm"};
    host::Part<UIButton> btnConfirm{this, "Container/btnConfirm"};
    host::Part<UIText> txtCost{this, "Container/FunctionGroup/Reroll/txtCost"};
    host::Part<UIText> rerollCountText{this, "Container/FunctionGroup/Reroll/RerollLabel"};
};

}  // namespace ruvo
