#include "economy/market/TradeSell.h"

#include <algorithm>
#include <utility>

#include "app/model/AnalyticsRecords.h"
#include "base/Numbers.h"
#include "base/Services.h"
#include "base/Text.h"
#include "definitions/Formulas.h"
#include "definitions/Icons.h"
#include "definitions/LanguageMgr.h"
#include "definitions/Names.h"
#include "definitions/ServerTime.h"
#include "definitions/rows/Creatures.h"
#include "economy/Purchases.h"
#include "economy/model/AuctionManager.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

namespace {

/// Returns false and shows the reason if the creature can't be put on the market now.
bool EnsureCanBePosted(const Ruvo& ruvo) {
    const TimeSpan remainingCooldown =
        ruvo.GetPostingCooldownTimeStamp() - Service<ServerTime>().Now();
    if (remainingCooldown.ticks > 0) {
        const int64_t seconds = remainingCooldown.ticks / TimeSpan::ticksPerSecond;
        ShowMessage("trade/sell/cooldown/title",
                    Format(LanguageMgr::getText("trade/sell/cooldown/disc"), seconds / 3600,
                           seconds / 60 % 60, seconds % 60));
        return false;
    }
    const int32_t maxOffers = Def::GetMaxPostings();
    if (static_cast<int32_t>(Service<AuctionManager>().GetMySellList().Count()) >= maxOffers) {
        ShowMessage("trade/sell/capacity/title",
                    Format(LanguageMgr::getText("trade/sell/capacity/disc"), maxOffers));
        return false;
    }
    return true;
}

}  // namespace

// The creature

void TradeSellCurrentChar::SetRuvo(const std::shared_ptr<Ruvo>& ruvo) {
    invitation->SetActive(!ruvo);
    for (host::Node* const one : {&imgRuvo->GetNode(), &characterAttribute->GetNode(), &*skills}) {
        one->SetActive(ruvo != nullptr);
    }
    if (!ruvo) return;
    SetSkillGroup(ruvo->SkillList());
    characterAttribute->setRuvo(ruvo);
    imgRuvo->SetRuvo(ruvo->SpeciesId());
    imgRuvo->SetLayout(ruvo->RuvoData().coupleDisplay);
}

void TradeSellCurrentChar::SetSkillGroup(std::vector<int32_t> skills) {
    std::ranges::sort(skills);
    for (std::size_t i = 0; i < skillGroup.size(); ++i) {
        skillGroup[i]->SetSprite(i < skills.size() ? Def::GetSkillIcon(skills[i])
                                                   : Def::GetSkillIcon(nullptr));
    }
}

// The price

void TradeSellSetPrice::OnCreated() {
    Listen(input->EditEnded, [this](const std::string& text) {
        const auto enteredPrice = ParseInteger(text);
        price = enteredPrice && std::in_range<int32_t>(*enteredPrice)
                    ? static_cast<int32_t>(*enteredPrice)
                    : 0;
    });
    Listen(btnSell->Clicked, [this] { SubmitPrice(); });
}

void TradeSellSetPrice::ResetAll(bool activeSell) {
    txtCost->SetText(
        Format("{0} {1}", Def::GetPostingFee(), LanguageMgr::getText("trade/sell/serviceFee")));
    input->SetText("");
    price = 0;
    btnSell->SetInteractable(activeSell);
}

void TradeSellSetPrice::SubmitPrice() {
    if (price > 0) return OnClickSellBtn(price);
    ShowMessage("trade/sell/wrongPriceTitle", LanguageMgr::getText("trade/sell/wrongPriceDisc"));
}

// The page

void TradeSell::OnCreated() {
    Listen(currentCharView->SelectRuvoButton().Clicked, [this] { OpenRuvoPicker(); });
    Listen(setPrice->OnClickSellBtn, [this](int32_t price) { OnSell(price); });
}

void TradeSell::OnShow(UIHolder* uiHolder) {
    holder = uiHolder;
    SetCurrentRuvo(nullptr);
}

void TradeSell::OpenRuvoPicker() {
    using enum RuvoSelectHUD::DisplayMode;
    RuvoSelectHUD* const picker = Def::PushRuvoSelectHUD(
        {}, currentRuvo ? currentRuvo->UID() : std::string(), Ruvo, {Ruvo}, false);
    if (picker) picker->OnRuvoSelectChangedCallback = this;
}

void TradeSell::OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& selectedRuvo) {
    if (!selectedRuvo) return SetCurrentRuvo(nullptr);
    if (selectedRuvo != currentRuvo && EnsureCanBePosted(*selectedRuvo))
        SetCurrentRuvo(selectedRuvo);
}

void TradeSell::OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) {
    if (holder) Def::PushCharacterInfoLayer(*holder, ruvo, {}, false);
}

void TradeSell::SetCurrentRuvo(const std::shared_ptr<Ruvo>& ruvo) {
    currentRuvo = ruvo;
    currentCharView->SetRuvo(ruvo);
    setPrice->ResetAll(ruvo != nullptr);
}

void TradeSell::OnSell(int32_t price) {
    if (!Def::CanPay(Def::CurrencyType::Coins, Def::GetPostingFee()) || !currentRuvo) return;
    ShowConfirmation(
        "trade/sell/confirmTitle",
        Format(LanguageMgr::getText("trade/sell/confirmDisc"), LanguageMgr::GetNumberString(price),
               Def::GetCurrencyName(Def::CurrencyType::Coins)),
        [page = host::Ref<TradeSell>(this), uid = currentRuvo->UID(), price] {
            EngineAnalyticsManager::Instance()
                .GetRecordingEvent<BreedingMarketAnalytics>()
                .AddSellData(uid, price);
            Service<AuctionManager>().Sell({uid, price});
            if (page) page->SetCurrentRuvo(nullptr);
        });
}

}  // namespace ruvo
