#include "economy/market/TradeCharCell.h"

#include "base/Services.h"
#include "definitions/LanguageMgr.h"
#include "definitions/Names.h"
#include "definitions/ServerTime.h"

namespace ruvo {

void TradeCharCell::OnCreated() {
    GridViewItem::OnCreated();
    ruvoIcon = &Def::CreateGameCharacterGridViewItemCell(*iconLocator);
    const host::Node* const made =
        Def::CreateGameCell("Prefab/Cell/RuvoAttributeCommon", *attributeLocator);
    ruvoAttributes = made ? made->Get<RuvoAttributeCommonUI>() : nullptr;
    const auto withdraw = [this] {
        if (onClickDelete) onClickDelete(*this);
    };
    Listen(btnDelete->Clicked, withdraw);
    Listen(btnConfirm->Clicked, withdraw);
    Listen(btnBuy->Clicked, [this] {
        if (onClickBuy) onClickBuy(*this);
    });
}

void TradeCharCell::Init(Mode mode, std::shared_ptr<Ruvo> ruvo, int32_t newPrice,
                         DateTime timeStamp) {
    currentMode = mode;
    ruvodata = std::move(ruvo);
    price = newPrice;
    targetTimeStamp = timeStamp;
    ruvoIcon->setData(ruvodata, Def::SortingOptions::Level, true);
    if (ruvoAttributes) ruvoAttributes->setAttribute(ruvodata.get());
    txtRuvoName->SetText(Def::GetRuvoName(ruvodata->SpeciesId()));
    UpdateView();
    ShowRemainingTime();
}

void TradeCharCell::UpdateView() {
    btnBuy->GetNode().SetActive(currentMode == Mode::Browse);
    btnDelete->GetNode().SetActive(currentMode == Mode::OnMarket);
    btnConfirm->GetNode().SetActive(false);
}

void TradeCharCell::ShowRemainingTime() {
    if (!ruvodata) return;
    constexpr int unitSize = 20;
    const int64_t left = (targetTimeStamp - Service<ServerTime>().Now()).ticks;
    if (left <= 0) {
        txtTime->SetText(LanguageMgr::getText("common/auction/expired"));
        txtPrice->SetText("---");
        return;
    }
    txtTime->SetText(LanguageMgr::GetTimeFormat(left / TimeSpan::ticksPerSecond, unitSize));
    txtPrice->SetText(LanguageMgr::GetNumberString(price));
}

}  // namespace ruvo
