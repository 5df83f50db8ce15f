#pragma once

#include <array>

#include "economy/model/Auction.h"
#include "ui/lists/ValueSlider.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// For developers: picks up to three creatures by their places in the list, to be offered at fixed
/// prices.
class AuctionSellLayer : public UIBaseView {
public:
    void OnCreated() override;
    void Show() override;

    /// Whether all that are picked can be offered.
    bool vaildSellItem() const;
    std::vector<AuctionItem> ToAuctionItem() const;

private:
    struct Pick {
        host::Part<ValueSlider> slider;
        int32_t price;
    };

    /// The creature of a slider, or none when it stands at 0 or beyond the last.
    static std::shared_ptr<Ruvo> Picked(const Pick& pick);

    std::array<Pick, 3> picks{{{{this, "Container/0"}, 10000},
                               {{this, "Container/1"}, 30000},
                               {{this, "Container/2"}, 50000}}};
    host::Part<UIButton> btnOk{this, "BtnClose"};
    host::Part<host::Text> txtRuvo{this, "txtRuvo"};
};

}  // namespace ruvo
