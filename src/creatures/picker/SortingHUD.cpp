#include "creatures/picker/SortingHUD.h"

#include <algorithm>

#include "base/Services.h"
#include "creatures/model/RuvoSortingManager.h"
#include "economy/model/AuctionSortingManager.h"

namespace ruvo {

void SortingHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnApply->Clicked, [this] {
        currentMode == Mode::Trade ? ApplySortingAuctionSeller() : ApplySortingRuvo();
        Dismiss();
    });
    // Selecting "newest" also selects descending order.
    for (const OptionToggle& one : options) {
        if (one.option != Def::SortingOptions::Time) continue;
        Listen(one.toggle->ValueChanged, [this](bool isOn) {
            if (isOn) descending->SetIsOn(true);
        });
    }
}

void SortingHUD::setData(const Dictionary& data) {
    currentMode = data.Get(kMode).value_or(currentMode);
}

void SortingHUD::Show() {
    HUD::Show();
    if (currentMode == Mode::Trade) {
        const auto& manager = Service<AuctionSortingManager>();
        InitTradeSorting(manager.LastOption(), manager.LastIsDescending());
    } else {
        const auto& manager = Service<RuvoSortingManager>();
        InitTeamSorting(manager.LastOption(), manager.LastIsDescending());
    }
}

void SortingHUD::InitTeamSorting(Def::SortingOptions option, bool isDescending) {
    using enum Def::SortingOptions;
    Init(option, isDescending, {Level, Time, HP, AD, AP, AR, MR, LP});
    const auto& shown = Service<RuvoSortingManager>().LastNatureFilter();
    for (const auto& [toggle, nature] : natures) {
        toggle->SetIsOn(shown.empty() || std::ranges::count(shown, nature) > 0);
    }
}

void SortingHUD::InitTradeSorting(Def::SortingOptions option, bool isDescending) {
    using enum Def::SortingOptions;
    Init(option, isDescending, {HP, AD, AP, AR, MR});
    natureFilterGroup->SetActive(false);
}

void SortingHUD::Init(Def::SortingOptions option, bool isDescending,
                      std::initializer_list<Def::SortingOptions> offered) {
    const auto isOffered = [&](Def::SortingOptions one) {
        return std::ranges::count(offered, one) > 0;
    };
    const Def::SortingOptions chosen = isOffered(option) ? option : *offered.begin();
    for (const auto& row : optionGroup) row->SetActive(false);
    for (const OptionToggle& one : options) {
        host::Node& node = one.toggle->GetNode();
        node.SetActive(isOffered(one.option));
        if (isOffered(one.option)) node.Parent()->SetActive(true);
        if (one.option == chosen) one.toggle->SetIsOn(true);
    }
    (isDescending ? descending : ascending)->SetIsOn(true);
}

void SortingHUD::ApplySortingRuvo() const {
    std::vector<Def::Nature> shown;
    for (const auto& [toggle, nature] : natures) {
        if (toggle->IsOn()) shown.push_back(nature);
    }
    auto& manager = Service<RuvoSortingManager>();
    manager.SetSorting(GetSelectedOption(manager.LastOption()), descending->IsOn(),
                       std::move(shown));
}

void SortingHUD::ApplySortingAuctionSeller() const {
    auto& manager = Service<AuctionSortingManager>();
    manager.SetSorting(GetSelectedOption(manager.LastOption()), descending->IsOn());
}

Def::SortingOptions SortingHUD::GetSelectedOption(Def::SortingOptions last) const {
    const auto isOn = [](const OptionToggle& one) { return one.toggle->IsOn(); };
    const auto chosen = std::ranges::find_if(options, isOn);
    return chosen == options.end() ? last : chosen->option;
}

}  // namespace ruvo
