#pragma once

#include "alliance/model/AllianceManager.h"
#include "host/objects/Part.h"
#include "ui/screens/UIButton.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// The page for players without an alliance. It shows the alliance search, or the alliance that the
/// player has applied to join.
class AllianceBrowserLayer : public UIBaseView {
public:
    enum class UiStatus : int32_t { Create = 0, List = 1, Rank = 2, Apply = 3 };

    /// The initial page. Only `Create` has an effect.
    static constexpr DataKey<UiStatus> kPreferUi{"kPreferUi"};

    void OnCreated() override;
    void OnEnabled() override;
    void SetData(const Dictionary& data) override;
    void Show() override;

    void ChangePage(UiStatus to);

private:
    host::Part<UIHolder> subHolder{this, "Content/Container/Container"};
    host::Part<UIButton> btnClose{this, "BtnCustomClose"};
    host::Part<UIButton> btnRank{this, "Content/Buttons/btnRank"};
    host::Part<UIButton> btnCreate{this, "Content/Buttons/btnCreate"};
    std::optional<UiStatus> preferUiStatus;
};

}  // namespace ruvo
