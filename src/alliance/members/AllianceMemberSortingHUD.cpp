#include "alliance/members/AllianceMemberSortingHUD.h"

#include <array>

#include "alliance/model/AllianceMemberManager.h"
#include "base/Services.h"

namespace ruvo {

void AllianceMemberSortBtnDisplay::Refresh(Def::AllianceMemeberSortingOptions sort,
                                           bool isDescending) {
    constexpr std::array keys = {"common/player/lv", "alliance/sorting/job",
                                 "common/lastlogin/title", "common/battleValue",
                                 "alliance/member/Donation"};
    const auto option = static_cast<std::size_t>(sort);
    if (option < keys.size()) txtSort->SetLangKey(keys[option]);
    imgOrder->transform.SetScale({1, isDescending ? -1 : 1, 1});
}

void AllianceMemberSortingHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnApply->Clicked, [this] { Apply(); });
}

void AllianceMemberSortingHUD::Show() {
    HUD::Show();
    const auto& sorter = Service<AllianceMemberManager>();
    const auto last = static_cast<std::size_t>(sorter.LastOption());
    const auto toggles = OptionToggles();
    if (last < toggles.size()) toggles[last]->SetIsOn(true);
    (sorter.LastIsDescending() ? tgDescending : tgAscending)->SetIsOn(true);
}

void AllianceMemberSortingHUD::Apply() {
    const auto toggles = OptionToggles();
    const auto chosen = std::ranges::find_if(toggles, &host::Toggle::IsOn);
    if (chosen != toggles.end()) {
        Service<AllianceMemberManager>().SetSorting(
            Def::AllianceMemeberSortingOptions{static_cast<int32_t>(chosen - toggles.begin())},
            tgDescending->IsOn());
    }
    Dismiss();
}

}  // namespace ruvo
