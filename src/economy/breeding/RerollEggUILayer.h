#pragma once

#include "core/NotificationDef.h"
#include "creatures/model/Ruvo.h"
#include "definitions/Formulas.h"
#include "economy/breeding/CoupleParts.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// A new egg. What it neither inherited nor was kept for it can be drawn anew a few times, until
/// the player accepts it. There is no other way out, since the server would take the rest away.
class RerollEggUILayer final : public UIBaseView {
public:
    static constexpr DataKey<Def::InheritedAttributes> kParentAttr{"kParentAttr"};
    static constexpr DataKey<bool> kShowDetail{"kShowDetail"}, kSetActive{"kSetActive"};
    static constexpr DataKey<std::string> kCurrentRuvo{"kCurrentRuvo"};
    static constexpr DataKey<int32_t> kRerollCount{"kRerollCount"}, kTrend{"kTrend"};
    static constexpr DataKey<std::vector<int32_t>> kSkillLock{"kSkillLock"};
    static constexpr DataKey<std::vector<Def::RuvoAttributeType>> kAttrLock{"kAttrLock"};

    /// Opens it on a holder, see `UnfinishedEgg`. One that is not active waits for the end of the
    /// film in front of it.
    static void PushRerollEggUILayer(bool isDetail, int32_t trend,
                                     const Def::InheritedAttributes& parentAttr,
                                     const std::string& ruvoUID, int32_t rerollCount,
                                     const std::vector<int32_t>& skillLock,
                                     const std::vector<Def::RuvoAttributeType>& attrLock,
                                     UIHolder& holder, bool setActive);
    /// Opens it with the egg that the player hasn't accepted yet.
    static void PushLastEgg(UIHolder& holder, bool setActive);
    /// An unfinished egg that the player doesn't have is no longer offered.
    static void ForgetMissingEgg();
    /// Offers to go on with an egg that was not accepted before the player went elsewhere. False
    /// when there is none.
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
    CoupleMode ModeOf(Def::RuvoAttributeType type) const;
    bool IsKeptSkill(int32_t skill) const;
    /// What the player finds on coming back to the egg.
    void KeepChoice() const;

    void OnClickReroll();
    void OnClickShowDetail();
    void OnClickConfirm();
    void OnClickSkill(std::size_t idx);
    /// While the player waits for something else, the buttons do nothing.
    bool IsBusy() const;

    /// The first egg explains this screen, once it can be seen.
    void Teach();
    void OnAdsEnd(AdsResult result);
    void OnRuvoChanged(const RuvoList& list);
    /// The egg hops, since what has changed may be hidden.
    void ShowChange();
    void OnAttributeConfirm();
    void OnConfirmRefused();

    std::shared_ptr<Ruvo> currentRuvo;
    Def::InheritedAttributes parentAttr;
    std::vector<int32_t> skillLock;
    std::vector<Def::RuvoAttributeType> attrLock;
    int32_t trend = 0;
    int32_t rerollCount = Def::rerolls;
    std::optional<int32_t> rerollCost;
    bool showDetail = false;
    bool setActive = true;
    /// After the film, how long the player must still look at the egg without tapping on, and how
    /// long at most, in seconds.
    float unseen = 0, patience = 0;
    bool isPlayAds = false, rerolling = false;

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
