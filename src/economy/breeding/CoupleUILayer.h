#pragma once

#include <array>
#include <optional>

#include "creatures/picker/RuvoSelectHUD.h"
#include "definitions/Formulas.h"
#include "economy/breeding/CoupleParts.h"
#include "economy/model/UnfinishedEgg.h"

namespace ruvo {

/// Two creatures get an egg. One of them may decide about the child, and then some of what it has
/// can be kept for it.
class CoupleUILayer final : public UIBaseView, public IRuvoSelect {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;
    void OnViewDidHide() override;

    void OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& selected) override;
    void OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) override;

private:
    /// Which parent decides.
    enum class Trend : int32_t { None = 0, Left = 1, Right = 2 };
    /// What was asked of the server, for the film and for the egg's own screen.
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
    /// Only with a parent who decides can anything be kept; otherwise the player is told so.
    bool CanLock() const;

    void OnConfirm();
    /// Tells the player the first thing that stands in the way.
    bool CanBreed() const;
    void SendCouple(bool isLesson);
    /// The parents are lent, and it costs nothing.
    bool SendLesson();
    bool SendParents(const UnfinishedEgg& egg) const;
    /// There is no egg to learn about, and nobody else knows these parents.
    void EndLesson();
    void OnCoupleSuccess(const std::string& eggUid);

    bool IsParentFill() const { return currentParent[0] && currentParent[1]; }
    bool IsInherited(Def::RuvoAttributeType type) const;
    /// None without a trend.
    const Ruvo* TrendParent() const;
    /// As the server and the egg's screen take it.
    int32_t TrendValue() const;
    std::vector<int32_t> GetSkillIDs() const;
    std::vector<Def::RuvoAttributeType> GetAttr() const;
    CoupleCost GetCost() const;

    std::array<std::shared_ptr<Ruvo>, 2> currentParent;
    Def::InheritedAttributes topAttr;
    Trend trend = Trend::None;
    std::array<bool, 4> lockSkill{};
    std::array<bool, 5> lockAttr{};
    /// The place for which a parent is chosen.
    int32_t editingParentIdx = 0;
    /// A creature's own screen covers this one, and then it goes on as it was.
    bool isWatchRuvoDetail = false;
    /// None once its egg is there.
    std::optional<Breeding> asked;

    host::Part<CoupleUIChooseType> chooseType{this, "Container/PetChooseType"};
    host::Part<CoupleUIEggPanel> eggPanel{this, "Container"};
    std::array<host::Part<CoupleUIParentGroup>, 2> parentGroup{
        {{this, "Container/ParentL"}, {this, "Container/ParentR"}}};
    host::Part<CoupleUICostGroup> costGroup{this, "Container/CostGroup"};
};

}  // namespace ruvo
