#pragma once

#include <array>
#include <optional>

#include "creatures/picker/RuvoSelectHUD.h"
#include "definitions/Formulas.h"
#include "economy/breeding/CoupleParts.h"
#include "economy/model/UnfinishedEgg.h"

namespace ruvo {

/// The breeding screen, where the player breeds two creatures to produce an egg.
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
    enum class DominantParent : int32_t { None = 0, Left = 1, Right = 2 };
    /// A breeding request, with the data needed by the cutscene and the reroll screen.
    struct Breeding {
        std::array<int32_t, 2> parentSpeciesIds{};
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
    /// Returns true if skills and attributes can be locked, which requires the player to have
    /// selected the parent that the egg takes after. Otherwise, shows a message explaining why not.
    bool EnsureCanLock() const;

    void OnConfirm();
    /// Returns true if the player can breed the selected parents. Otherwise, shows a message
    /// explaining why not.
    bool EnsureCanBreed() const;
    void SendBreedingRequest(bool isTutorial);
    /// Sends the tutorial's breeding request, which is free and uses borrowed creatures as parents.
    bool SendTutorialBreedingRequest();
    bool SendRegularBreedingRequest(const UnfinishedEgg& egg) const;
    /// Cancels the tutorial after an error and clears the selected parents.
    void AbortTutorial();
    void OnCoupleSuccess(const std::string& eggUid);

    bool IsParentFill() const { return currentParents[0] && currentParents[1]; }
    bool IsInherited(Def::RuvoAttributeType type) const;
    /// Returns the parent that the egg takes after, or null if none is selected.
    const Ruvo* GetDominantParent() const;
    /// Returns the dominant parent as a value for `UnfinishedEgg::trend`.
    int32_t GetTrendValue() const;
    std::vector<int32_t> GetSkillIDs() const;
    std::vector<Def::RuvoAttributeType> GetAttr() const;
    CoupleCost GetCost() const;

    std::array<std::shared_ptr<Ruvo>, 2> currentParents;
    Def::InheritedAttributes inheritedAttributes;
    DominantParent trend = DominantParent::None;
    std::array<bool, 4> skillLocks{};
    std::array<bool, 5> attributeLocks{};
    /// The index of the parent slot that the player is choosing a creature for.
    int32_t editedParentIndex = 0;
    /// True while the creature details screen covers this one. `Show` then keeps the current
    /// selection.
    bool isViewingRuvoDetails = false;
    /// The breeding request that is still waiting for its egg, if any.
    std::optional<Breeding> pendingBreeding;

    host::Part<CoupleUIChooseType> parentDial{this, "Container/PetChooseType"};
    host::Part<CoupleUIEggPanel> eggPanel{this, "Container"};
    std::array<host::Part<CoupleUIParentGroup>, 2> parentSlots{
        {{this, "Container/ParentL"}, {this, "Container/ParentR"}}};
    host::Part<CoupleUICostGroup> costGroup{this, "Container/CostGroup"};
};

}  // namespace ruvo
