#pragma once

#include "creatures/items/GotItemContent.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A popup that shows newly received items.
class GotItemHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::GotItemHUD;
    /// The `setData` keys for the button labels. If any label is set, only the buttons with a label
    /// are shown.
    static constexpr DataKey<std::string> kRightBtn{"kRightBtn"}, kConfirmBtn{"kConfirmBtn"},
        kLeftBtn{"kLeftBtn"};

    void OnCreated() override;
    void setData(const Dictionary& datas) override;
    void setContent(std::string_view title, std::string_view) override { txtTitle->SetText(title); }

    void Init(const ItemList& list);

private:
    host::Part<UIText> txtTitle{this, "Bg/Title"};
    host::Part<GotItemContent> content{this, "Bg/Content"};
    host::Part<GotItemListContent> listContent{this, "Bg/ListContent"};
    host::Part<UIButton> btnConfirm{this, "Bg/Buttons/BtnConfirm"};
    host::Part<UIButton> btnLeft{this, "Bg/Buttons/BtnLeft"};
    host::Part<UIButton> btnRight{this, "Bg/Buttons/BtnRight"};
    host::Part<UIButton> btnClose{this, "Bg/BtnCloseHUD"};
};

}  // namespace ruvo
