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
    const auto optionIndex = static_cast<std::size_t>(sort);
    if (optionIndex < keys.size()) txtSort->SetTextKey(keys[optionIndex]);
    imgOrder->transform.SetScale({1, isDescending ? -1 : 1, 1});
}

void AllianceMemberSortingHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnApply->Clicked, [this] { Apply(); });
}

void AllianceMemberSortingHUD::Show() {
    HUD::Show();
    const auto& memberManager = Service<AllianceMemberManager>();
    const auto last = static_cast<std::size_t>(memberManager.LastOption());
    const auto toggles = GetOptionToggles();
    if (last < toggles.size()) toggles[last]->SetIsOn(true);
    (memberManager.LastIsDescending() ? tgDescending : tgAscending)->SetIsOn(true);
}

void AllianceMemberSortingHUD::Apply() {
    const auto toggles = GetOptionToggles();
    const auto selectedToggle = std::ranges::find_if(toggles, &host::Toggle::IsOn);
    if (selectedToggle != toggles.end()) {
        Service<AllianceMemberManager>().SetSorting(
            Def::AllianceMemeberSortingOptions{
                static_cast<int32_t>(selectedToggle - toggles.begin())},
            tgDescending->IsOn());
    }
    Dismiss();
}

}  // namespace ruvo
