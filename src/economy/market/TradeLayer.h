#pragma once

#include "economy/market/TradeBrowse.h"
#include "economy/market/TradeOnMarket.h"
#include "economy/market/TradeSell.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// The market, where players buy and sell partners for one-time breeding.
class TradeLayer : public UIBaseView {
public:
    enum class Page : int32_t { Browse = 0, Sell = 1, OnMarket = 2 };

    void OnCreated() override;
    void OnFrame() override;
    void SetData(const Dictionary&) override { browse->RequestReload(); }
    void OnViewDidShow() override;
    void OnViewDidHide() override;

    void GotoPage(Page p) { GetTab(p).SetIsOn(true); }

private:
    void ChangeTab(Page p);
    host::Toggle& GetTab(Page p) const;
    void OpenSearch();

    Page currentPage = Page::Browse;

    host::Part<TradeBrowse> browse{this, "Container/Browse"};
    host::Part<TradeSell> sell{this, "Container/Sell"};
    host::Part<TradeOnMarket> onMarket{this, "Container/OnMarket"};
    host::Part<UIButton> btnSearch{this, "BtnSearch"};
    /// The waiting indicator that replaces the button's label while a search is delayed.
    host::Part<host::Node> waitingIndicator{this, "BtnSearch/Waiting"};
    host::Part<host::Node> search{this, "BtnSearch/Text"};
    /// The indicator for an active search filter. The filter persists across restarts.
    host::Part<host::Node> filterIndicator{this, "BtnSearch/On"};
    host::Part<UIButton> btnHelp{this, "BtnHelpLayer"};
    host::Part<UIText> txtTitle{this, "AnimatedTitle/Image/txtTitle"};
    host::Part<host::Toggle> tgBrowse{this, "Container/CommonTagGroup/ToggleBrowse"};
    host::Part<host::Toggle> tgSell{this, "Container/CommonTagGroup/ToggleSell"};
    host::Part<host::Toggle> tgOnMarket{this, "Container/CommonTagGroup/ToggleOnMarket"};
};

}  // namespace ruvo
