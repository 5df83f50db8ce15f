#pragma once

#include <array>
#include <optional>

#include "creatures/picker/RuvoSelectHUD.h"
#include "definitions/Formulas.h"
#include "economy/breeding/CoupleParts.h"
#include "economy/model/UnfinishedEgg.h"

namespace ruvo {

/// The breeding screen, where two creatures produce an egg. Once the player has selected which
/// parent the egg takes after, skills and attributes can be locked.
class CoupleUILayer final : public UIBaseView, public IRuvoSelect {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;
    void OnViewDidHide() override;

    void OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& selected) override;
    void OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) override;

private:
    /// The parent that the egg takes after.
    enum class Trend : int32_t { None = 0, Left = 1, Right = 2 };
    /// A breeding request, with the data for the cutscene and the reroll screen.
    struct Breeding {
        std::array<int32_t, 2> species{};
        UnfinishedEgg egg;
    };

    void Clear();
    void ClearLocks();
    void RefreshView();
    void RefreshParentGroup();
    void RefreshEgg();
    void RefreshSkillGroup();
    void RefreshCostGroup();

    void OnClickIcon(int32_t idx);
    void OnClickChangeDna();
    void OnClickLockAttr(std::size_t idx);
    void OnClickSkill(std::size_t idx);
    /// Returns false and shows a message if the egg doesn't take after either parent.
    bool CanLock() const;

    void OnConfirm();
    /// Returns false and shows the reason if a parent lacks life points, the inventory is full or
    /// the player can't pay.
    bool CanBreed() const;
    void SendBreedingRequest(bool isTutorial);
    /// Requests the free tutorial breeding, which uses borrowed parents.
    bool SendTutorialBreeding();
    bool SendRegularBreeding(const UnfinishedEgg& egg) const;
    /// Cancels the tutorial after an error, and clears the borrowed parents.
    void AbortTutorial();
    void OnCoupleSuccess(const std::string& eggUid);

    bool IsParentFill() const { return currentParent[0] && currentParent[1]; }
    bool IsInherited(Def::RuvoAttributeType type) const;
    /// Returns the parent that the egg takes after, or null.
    const Ruvo* TrendParent() const;
    /// Returns the value for `UnfinishedEgg::trend`.
    int32_t TrendValue() const;
    std::vector<int32_t> GetSkillIDs() const;
    std::vector<Def::RuvoAttributeType> GetAttr() const;
    CoupleCost GetCost() const;

    std::array<std::shared_ptr<Ruvo>, 2> currentParent;
    Def::InheritedAttributes topAttr;
    Trend trend = Trend::None;
    std::array<bool, 4> skillLocks{};
    std::array<bool, 5> attributeLocks{};
    /// The index of the parent that the player is choosing.
    int32_t editingParentIdx = 0;
    /// True while a creature's details cover this screen. `Show` then keeps the current state.
    bool isViewingRuvoDetails = false;
    /// The last breeding request, until its egg arrives.
    std::optional<Breeding> pendingBreeding;

    host::Part<CoupleUIChooseType> parentDial{this, "Container/PetChooseType"};
    host::Part<CoupleUIEggPanel> eggPanel{this, "Container"};
    std::array<host::Part<CoupleUIParentGroup>, 2> parentGroup{
        {{this, "Container/ParentL"}, {this, "Container/ParentR"}}};
    host::Part<CoupleUICostGroup> costGroup{this, "Container/CostGroup"};
};

}  // namespace ruvo
