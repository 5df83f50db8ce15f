#pragma once

#include "definitions/Names.h"
#include "economy/model/Auction.h"
#include "ui/lists/GridViewItem.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// A minimal list item for a market listing. Shows only the creature's name.
class AuctionGridViewItem : public GridViewItem {
public:
    void setContent(AuctionSeller ui) {
        item = std::move(ui);
        txtname->SetText(Def::GetRuvoName(item.snapshot->SpeciesId()));
    }
    const AuctionSeller& Item() const { return item; }

private:
    host::Part<UIText> txtname{this, "Text"};
    AuctionSeller item;
};

}  // namespace ruvo
