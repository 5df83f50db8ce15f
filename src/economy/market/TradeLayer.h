#pragma once

#include "economy/market/TradeBrowse.h"
#include "economy/market/TradeOnMarket.h"
#include "economy/market/TradeSell.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// The market, where players buy and sell partners for one breeding.
class TradeLayer : public UIBaseView {
public:
    enum class Page : int32_t { Browse = 0, Sell = 1, OnMarket = 2 };

    void OnCreated() override;
    void OnFrame() override;
    void SetData(const Dictionary&) override { browse->StartOver(); }
    void OnViewDidShow() override;
    void OnViewDidHide() override;

    void GotoPage(Page p) { TabOf(p).SetIsOn(true); }

private:
    void ChangeTab(Page p);
    host::Toggle& TabOf(Page p) const;
    void OpenSearch();

    Page currentPage = Page::Browse;

    host::Part<TradeBrowse> browse{this, "Container/Browse"};
    host::Part<TradeSell> sell{this, "Container/Sell"};
    host::Part<TradeOnMarket> onMarket{this, "Container/OnMarket"};
    host::Part<UIButton> btnSearch{this, "BtnSearch"};
    /// Stands in place of the button's word.
    host::Part<host::Node> waitingSearch{this, "BtnSearch/Waiting"};
    host::Part<host::Node> search{this, "BtnSearch/Text"};
    /// The last search counts until it is changed, also after a restart.
    host::Part<host::Node> imgNarrowed{this, "BtnSearch/On"};
    host::Part<UIButton> btnHelp{this, "BtnHelpLayer"};
    host::Part<UIText> txtTitle{this, "AnimatedTitle/Image/txtTitle"};
    host::Part<host::Toggle> tgBrowse{this, "Container/CommonTagGroup/ToggleBrowse"};
    host::Part<host::Toggle> tgSell{this, "Container/CommonTagGroup/ToggleSell"};
    host::Part<host::Toggle> tgOnMarket{this, "Container/CommonTagGroup/ToggleOnMarket"};
};

}  // namespace ruvo
