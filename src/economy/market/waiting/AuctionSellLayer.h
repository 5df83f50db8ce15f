#pragma once

#include <array>

#include "economy/model/Auction.h"
#include "ui/lists/ValueSlider.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A debug screen for selling up to three creatures at fixed prices.
class AuctionSellLayer : public UIBaseView {
public:
    void OnCreated() override;
    void Show() override;

    /// Returns true if all selected creatures can be sold.
    bool vaildSellItem() const;
    std::vector<AuctionItem> ToAuctionItem() const;

private:
    struct OfferSlot {
        host::Part<ValueSlider> slider;
        int32_t price;
    };

    /// Returns the creature selected with the slot's slider, or null if the slider's value is 0 or
    /// out of range.
    static std::shared_ptr<Ruvo> GetSelectedRuvo(const OfferSlot& slot);

    std::array<OfferSlot, 3> offerSlots{{{{this, "Container/0"}, 10000},
                                         {{this, "Container/1"}, 30000},
                                         {{this, "Container/2"}, 50000}}};
    host::Part<UIButton> btnOk{this, "BtnClose"};
    host::Part<host::Text> txtRuvo{this, "txtRuvo"};
};

}  // namespace ruvo
