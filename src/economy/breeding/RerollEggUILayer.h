#pragma once

#include "core/NotificationDef.h"
#include "creatures/model/Ruvo.h"
#include "definitions/Formulas.h"
#include "economy/breeding/CoupleParts.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// The screen for rerolling a new egg. Attributes and skills that were neither inherited nor locked
/// can be rerolled a few times. Players can only leave the screen by accepting the egg, since the
/// server would otherwise discard the remaining rerolls.
class RerollEggUILayer final : public UIBaseView {
public:
    static constexpr DataKey<Def::InheritedAttributes> kParentAttr{"kParentAttr"};
    static constexpr DataKey<bool> kShowDetail{"kShowDetail"}, kSetActive{"kSetActive"};
    static constexpr DataKey<std::string> kCurrentRuvo{"kCurrentRuvo"};
    static constexpr DataKey<int32_t> kRerollCount{"kRerollCount"}, kTrend{"kTrend"};
    static constexpr DataKey<std::vector<int32_t>> kSkillLock{"kSkillLock"};
    static constexpr DataKey<std::vector<Def::RuvoAttributeType>> kAttrLock{"kAttrLock"};

    /// Pushes the screen onto a holder. See `UnfinishedEgg` for the parameters. If `setActive` is
    /// false, the screen ignores input until the cutscene in front of it has ended.
    static void PushRerollEggUILayer(bool isDetail, int32_t trend,
                                     const Def::InheritedAttributes& parentAttr,
                                     const std::string& ruvoUID, int32_t rerollCount,
                                     const std::vector<int32_t>& skillLock,
                                     const std::vector<Def::RuvoAttributeType>& attrLock,
                                     UIHolder& holder, bool setActive);
    /// Opens the screen for the unfinished egg, if any.
    static void PushUnfinishedEgg(UIHolder& holder, bool setActive);
    /// Discards the record of the unfinished egg if the player no longer owns the egg.
    static void DiscardMissingEgg();
    /// Prompts the player to continue with the unfinished egg. Returns false if there is none.
    static bool OfferUnfinishedEgg(UIHolder& holder);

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
    CoupleMode GetAttributeMode(Def::RuvoAttributeType type) const;
    bool IsSkillLocked(int32_t skill) const;
    /// Saves the current state, so that the player can continue later.
    void SaveProgress() const;

    void OnClickReroll();
    void OnClickShowDetail();
    void OnClickConfirm();
    void OnClickSkill(std::size_t idx);
    /// True while the buttons are disabled, such as during a request or a video.
    bool IsBusy() const;

    /// Starts the tutorial for the player's first egg, unless a cutscene still covers the screen.
    void StartRerollTutorial();
    void OnAdsEnd(AdsResult result);
    void OnRuvoChanged(const RuvoList& list);
    /// Animates the egg as feedback for a reroll, since the changed attributes may be hidden.
    void PlayRerollAnimation();
    void OnAttributeConfirm();
    void OnConfirmFailed();

    std::shared_ptr<Ruvo> currentRuvo;
    Def::InheritedAttributes parentAttr;
    std::vector<int32_t> lockedSkills;
    std::vector<Def::RuvoAttributeType> lockedAttributes;
    int32_t trend = 0;
    int32_t rerollCount = Def::maxRerolls;
    std::optional<int32_t> rerollCost;
    bool showDetail = false;
    bool setActive = true;
    /// The remaining seconds for which input is ignored after the cutscene. Each tap resets
    /// `inputDelay`, but never beyond `maxInputDelay`.
    float inputDelay = 0, maxInputDelay = 0;
    bool isPlayingAd = false, isRerolling = false;

    host::Part<CoupleUIEggPanel> eggPanel{this, "Container"};
    host::Part<host::Node> chart{this, "Container/EggGroup/RuvoDetail/Value"};
    host::Part<host::Polygon> standValue{this, "Container/EggGroup/RuvoDetail/Value/StandValue"};
    host::Part<host::Polygon> outstandValue{this,
                                            "Container/EggGroup/RuvoDetail/Value/OutStandValue"};
    host::Part<UIButton> btnReroll{this, "Container/FunctionGroup/Reroll/btnConfirm"};
    host::Part<UIButton> btnShowDetail{this, "Container/FunctionGroup/ADS/btnConfirm"};
    host::Part<UIButton> btnConfirm{this, "Container/btnConfirm"};
    host::Part<UIText> txtCost{this, "Container/FunctionGroup/Reroll/txtCost"};
    host::Part<UIText> txtRerollCount{this, "Container/FunctionGroup/Reroll/RerollLabel"};
};

}  // namespace ruvo
