#include "creatures/picker/SortingHUD.h"

#include <algorithm>

#include "base/Services.h"
#include "creatures/model/RuvoSortingManager.h"
#include "economy/model/AuctionSortingManager.h"

namespace ruvo {

void SortingHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnApply->Clicked, [this] {
        currentMode == Mode::Trade ? ApplySortingAuctionSeller() : ApplyRuvoSorting();
        Dismiss();
    });
    // Selecting "newest" also selects descending order.
    for (const OptionToggle& optionToggle : options) {
        if (optionToggle.option != Def::SortingOptions::Time) continue;
        Listen(optionToggle.toggle->ValueChanged, [this](bool isOn) {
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
    const auto& visibleNatures = Service<RuvoSortingManager>().LastNatureFilter();
    for (const auto& [toggle, nature] : natureToggles) {
        toggle->SetIsOn(visibleNatures.empty() || std::ranges::count(visibleNatures, nature) > 0);
    }
}

void SortingHUD::InitTradeSorting(Def::SortingOptions option, bool isDescending) {
    using enum Def::SortingOptions;
    Init(option, isDescending, {HP, AD, AP, AR, MR});
    natureFilterGroup->SetActive(false);
}

void SortingHUD::Init(Def::SortingOptions option, bool isDescending,
                      std::initializer_list<Def::SortingOptions> availableOptions) {
    const auto isAvailable = [&](Def::SortingOptions candidate) {
        return std::ranges::count(availableOptions, candidate) > 0;
    };
    const Def::SortingOptions selectedOption =
        isAvailable(option) ? option : *availableOptions.begin();
    for (const auto& row : optionGroup) row->SetActive(false);
    for (const OptionToggle& optionToggle : options) {
        host::Node& node = optionToggle.toggle->GetNode();
        node.SetActive(isAvailable(optionToggle.option));
        if (isAvailable(optionToggle.option)) node.Parent()->SetActive(true);
        if (optionToggle.option == selectedOption) optionToggle.toggle->SetIsOn(true);
    }
    (isDescending ? descending : ascendingToggle)->SetIsOn(true);
}

void SortingHUD::ApplyRuvoSorting() const {
    std::vector<Def::Nature> visibleNatures;
    for (const auto& [toggle, nature] : natureToggles) {
        if (toggle->IsOn()) visibleNatures.push_back(nature);
    }
    auto& manager = Service<RuvoSortingManager>();
    manager.SetSorting(GetSelectedOption(manager.LastOption()), descending->IsOn(),
                       std::move(visibleNatures));
}

void SortingHUD::ApplySortingAuctionSeller() const {
    auto& manager = Service<AuctionSortingManager>();
    manager.SetSorting(GetSelectedOption(manager.LastOption()), descending->IsOn());
}

Def::SortingOptions SortingHUD::GetSelectedOption(Def::SortingOptions last) const {
    const auto isOn = [](const OptionToggle& optionToggle) { return optionToggle.toggle->IsOn(); };
    const auto selectedToggle = std::ranges::find_if(options, isOn);
    return selectedToggle == options.end() ? last : selectedToggle->option;
}

}  // namespace ruvo
