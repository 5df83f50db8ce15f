#include "creatures/picker/SortingHUD.h"

#include <algorithm>

#include "creatures/model/RuvoSortingManager.h"

namespace ruvo {

void SortingHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnClose->Clicked, [this] { Dismiss(); });
    Listen(btnApply->Clicked, [this] {
        Apply();
        Dismiss();
    });
}

void SortingHUD::Show() {
    HUD::Show();
    const auto& manager = Service<RuvoSortingManager>();
    InitTeamSorting(manager.LastOption(), manager.LastIsDescending());
}

void SortingHUD::InitTeamSorting(Def::SortingOptions option, bool isDescending) {
    const auto offered = std::ranges::find(options, option, &OptionToggle::option);
    (offered == options.end() ? options.front() : *offered).toggle->SetIsOn(true);
    (isDescending ? descending : ascending)->SetIsOn(true);
    const auto& shown = Service<RuvoSortingManager>().LastNatureFilter();
    for (const auto& [toggle, nature] : natures) {
        toggle->SetIsOn(shown.empty() || std::ranges::count(shown, nature) > 0);
    }
}

void SortingHUD::Apply() {
    std::vector<Def::Nature> shown;
    for (const auto& [toggle, nature] : natures) {
        if (toggle->IsOn()) shown.push_back(nature);
    }
    auto& manager = Service<RuvoSortingManager>();
    const auto isOn = [](const OptionToggle& one) { return one.toggle->IsOn(); };
    const auto chosen = std::ranges::find_if(options, isOn);
    manager.SetSorting(chosen == options.end() ? manager.LastOption() : chosen->option,
                       descending->IsOn(), std::move(shown));
}

}  // namespace ruvo
