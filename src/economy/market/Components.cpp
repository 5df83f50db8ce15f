#include "ui/Components.h"

#include "base/Services.h"
#include "economy/market/SearchHUD.h"
#include "economy/market/TradeLayer.h"
#include "host/objects/ComponentRegistry.h"

namespace ruvo {

void RegisterMarketComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        TradeLayer,
        TradeBrowse,
        TradeSell,
        TradeSellCurrentChar,
        TradeSellSetPrice,
        TradeOnMarket,
        TradeCharCell,
        SearchHUD,
        SearchHUDAttrElement
    >();
    // clang-format on
}

}  // namespace ruvo
