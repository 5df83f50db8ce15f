#pragma once

#include <array>

#include "core/NotificationDef.h"
#include "creatures/picker/RuvoSelectHUD.h"
#include "definitions/Formulas.h"
#include "economy/hatching/HatchEggSlot.h"

namespace ruvo {

/// The player's hatchery, with four nests. Players can speed up hatching with gems or by watching a
/// video.
///
/// The server stores which eggs are hatching, and until when. The assignment of eggs to nests is
/// only saved on the device.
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
    /// The pending server request. Clicks on nests are ignored until the response arrives.
    struct Action {
        ActionType type = ActionType::none;
        std::string eggUid;
        Def::HatchBoostType boost{};
        /// The egg's grade, stored because it is no longer available after hatching.
        int32_t eggRarity = 1;
    };

    /// Restores the saved egg positions. If they don't match the eggs on the server, assigns new
    /// ones.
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
    void ShowHatching(const std::shared_ptr<Ruvo>& ruvo, int32_t eggRarity) const;

    Action currentAction;
    /// The nest for which the player is choosing an egg.
    int32_t currentSelectEggSlotIdx = 0;
    /// The egg for which the player is watching a video.
    std::string videoEggUid;
    std::array<std::string, Def::nestCount> hatchingEgg;
    std::array<host::Ref<HatchEggSlot>, Def::nestCount> eggSlotList;
};

}  // namespace ruvo
