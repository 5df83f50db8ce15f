#pragma once

#include "economy/market/TradeBrowse.h"
#include "economy/market/TradeOnMarket.h"
#include "economy/market/TradeSell.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// The market screen, where players buy and sell single-use breeding partners.
class TradeLayer : public UIBaseView {
public:
    enum class Page : int32_t { Browse = 0, Sell = 1, OnMarket = 2 };

    void OnCreated() override;
    void OnFrame() override;
    void SetData(const Dictionary&) override { browse->RequestReload(); }
    void OnViewDidShow() override;
    void OnViewDidHide() override;

    void GotoPage(Page page) { GetTab(page).SetIsOn(true); }

private:
    void ChangeTab(Page page);
    host::Toggle& GetTab(Page page) const;
    void OpenSearchPopup();

    Page currentPage = Page::Browse;

    host::Part<TradeBrowse> browse{this, "Container/Browse"};
    host::Part<TradeSell> sell{this, "Container/Sell"};
    host::Part<TradeOnMarket> onMarket{this, "Container/OnMarket"};
    host::Part<UIButton> btnSearch{this, "BtnSearch"};
    /// A busy indicator that replaces the button label while a new search is delayed.
    host::Part<host::Node> busyIndicator{this, "BtnSearch/Waiting"};
    host::Part<host::Node> search{this, "BtnSearch/Text"};
    /// Visible while a search filter is active.
    host::Part<host::Node> filterIndicator{this, "BtnSearch/On"};
    host::Part<UIButton> btnHelp{this, "BtnHelpLayer"};
    host::Part<UIText> txtTitle{this, "AnimatedTitle/Image/txtTitle"};
    host::Part<host::Toggle> tgBrowse{this, "Container/CommonTagGroup/ToggleBrowse"};
    host::Part<host::Toggle> tgSell{this, "Container/CommonTagGroup/ToggleSell"};
    host::Part<host::Toggle> tgOnMarket{this, "Container/CommonTagGroup/ToggleOnMarket"};
};

}  // namespace ruvo
