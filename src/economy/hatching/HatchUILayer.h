#pragma once

#include <array>

#include "core/NotificationDef.h"
#include "creatures/picker/RuvoSelectHUD.h"
#include "definitions/Formulas.h"
#include "economy/hatching/HatchEggSlot.h"

namespace ruvo {

/// The hatchery: eggs lie in four nests until their time has come, or less long for gems.
///
/// Which egg lies in which nest is the device's own knowledge. The server tells which ones lie in
/// nests at all, and for how long.
class HatchUILayer final : public UIBaseView, public IRuvoSelect {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;
    void Hide() override;

    void OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& selectedRuvo) override;
    void OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) override;

private:
    enum class ActionType { none, HatchEgg, Boost, GetRuvo };
    /// What the server has been asked for. Nests rest until it answers.
    struct Action {
        ActionType type = ActionType::none;
        std::string egg;
        Def::HatchBoostType boost{};
        /// The grade is known as long as it is an egg.
        int32_t eggRarity = 1;
    };

    /// Puts the eggs where they lay before. When the server knows others, they are laid anew.
    void LoadHatchingEgg();
    void SaveHatchingEgg() const;
    void RefreshView();
    void UpdateData() const;

    void OnClickEgg(int32_t idx);
    void ChooseEgg();
    void OfferBoost(const Ruvo& egg);
    void BoostHUDCallback(const std::string& eggUid, Def::HatchBoostType type);
    void OnAdsEnd(AdsResult result);

    template <class Request>
    bool Ask(Action action, const Request& request);
    void OnRuvoListChanged(const RuvoList& list);
    void OnRefused();
    void ShowHatching(const std::shared_ptr<Ruvo>& ruvo, int32_t eggRarity) const;

    Action currentAction;
    /// The nest for which the player chooses an egg.
    int32_t currentSelectEggSlotIdx = 0;
    /// For which the player watches a video.
    std::string videoEgg;
    std::array<std::string, Def::nests> hatchingEgg;
    std::array<host::Ref<HatchEggSlot>, Def::nests> eggSlotList;
};

}  // namespace ruvo
