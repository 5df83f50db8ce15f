#pragma once

#include "alliance/model/AllianceManager.h"
#include "host/objects/Part.h"
#include "ui/screens/UIButton.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// The alliance page for players without an alliance. Shows the alliance search or the player's
/// pending application.
class AllianceBrowserLayer : public UIBaseView {
public:
    enum class UiStatus : int32_t { Create = 0, List = 1, Rank = 2, Apply = 3 };

    /// Key for the initial page. Only `UiStatus::Create` is supported; other values are ignored.
    static constexpr DataKey<UiStatus> kPreferUi{"kPreferUi"};

    void OnCreated() override;
    void OnEnabled() override;
    void SetData(const Dictionary& data) override;
    void Show() override;

    void ChangePage(UiStatus page);

private:
    host::Part<UIHolder> subHolder{this, "Content/Container/Container"};
    host::Part<UIButton> btnClose{this, "BtnCustomClose"};
    host::Part<UIButton> btnRank{this, "Content/Buttons/btnRank"};
    host::Part<UIButton> btnCreate{this, "Content/Buttons/btnCreate"};
    std::optional<UiStatus> preferUiStatus;
};

}  // namespace ruvo
