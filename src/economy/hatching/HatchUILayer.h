#pragma once

#include <array>

#include "core/NotificationDef.h"
#include "creatures/picker/RuvoSelectHUD.h"
#include "definitions/Formulas.h"
#include "economy/hatching/HatchEggSlot.h"

namespace ruvo {

/// The hatchery screen, with four nests for the player's eggs.
///
/// The server doesn't store which egg is in which nest. This assignment is only saved on the
/// device.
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
    /// A request sent to the server. Clicks on nests are ignored while a request is pending.
    struct Action {
        ActionType type = ActionType::none;
        std::string eggUid;
        Def::HatchBoostType boostType{};
        /// The egg's grade, for the hatching cutscene.
        int32_t eggGrade = 1;
    };

    /// Restores the saved assignment of eggs to nests, or creates a new one if it doesn't match the
    /// eggs on the server.
    void LoadHatchingEgg();
    void SaveHatchingEgg() const;
    void RefreshView();
    void UpdateData() const;

    void OnClickEgg(int32_t idx);
    void OpenEggPicker();
    void OpenBoostPopup(const Ruvo& egg);
    void BoostHUDCallback(const std::string& eggUid, Def::HatchBoostType type);
    void OnAdsEnd(AdsResult result);

    template <class Request>
    bool SendRequest(Action action, const Request& request);
    void OnRuvoListChanged(const RuvoList& list);
    void OnRequestFailed();
    void PlayHatchingCutscene(const std::shared_ptr<Ruvo>& ruvo, int32_t eggGrade) const;

    Action currentAction;
    /// The index of the nest that the player is choosing an egg for.
    int32_t currentSelectEggSlotIdx = 0;
    /// The UID of the egg to boost after the player has watched the video ad.
    std::string videoBoostEggUid;
    std::array<std::string, Def::nestCount> hatchingEgg;
    std::array<host::Ref<HatchEggSlot>, Def::nestCount> eggSlotList;
};

}  // namespace ruvo
