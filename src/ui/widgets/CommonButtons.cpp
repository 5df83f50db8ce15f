#include "ui/widgets/CommonButtons.h"

#include <array>

#include "base/Services.h"
#include "battle/rules/ai/AIUtils.h"
#include "creatures/model/RuvoSortingManager.h"
#include "definitions/Icons.h"

namespace ruvo {

void CommonHelpBtn::OnCreated() {
    Listen(GetNode().Get<UIButton>()->Clicked, [this] { Def::PushTipPopup(type); });
}

void CommonSortButtonDisplay::OnCreated() {
    if (!imgOrder) {
        const host::Node* const arrow = GetNode().Find("Image");
        imgOrder = arrow ? arrow->Get<host::Image>() : nullptr;
    }
    if (!txtSort) txtSort = GetNode().GetInChildren<UIText>();
}

void CommonSortButtonDisplay::Refresh(Def::SortingOptions sort, bool isDescending) {
    constexpr std::array<std::string_view, 9> keys = {
        "common/sorting/level", "common/sorting/new", "common/sorting/hp",
        "common/sorting/atk",   "common/sorting/ap",  "common/sorting/ar",
        "common/sorting/mr",    "common/sorting/lp",  "pvp/aggression/teamPower"};
    const auto option = static_cast<std::size_t>(sort);
    if (txtSort && option < keys.size()) txtSort->SetText(LanguageMgr::getText(keys[option]));
    if (imgOrder) {
        imgOrder->GetNode().SetActive(true);
        imgOrder->GetNode().transform.SetScale({1, isDescending ? -1 : 1, 1});
    }
}

void CommonSortButtonDisplay::Refresh() {
    const auto& manager = Service<RuvoSortingManager>();
    Refresh(manager.LastOption(), manager.LastIsDescending());
}

void CommonBestCommandUI::OnCreated() {
    constexpr std::size_t maxBallCount = 4;
    commands = container->GetAllInChildren<host::Image>();
    if (commands.size() > maxBallCount) commands.resize(maxBallCount);
}

void CommonBestCommandUI::updateBestCommand(const RuvoList& list) {
    if (list.empty()) return;
    const auto best = AIUtils::findBestCombination(list);
    for (std::size_t i = 0; i < commands.size(); ++i) {
        const bool isShown = !best.empty() && i < best.front().value.size();
        commands[i]->GetNode().SetActive(isShown);
        if (isShown) {
            const auto ball = static_cast<Def::Command>(best.front().value[i]);
            commands[i]->SetSprite(Def::GetQuellarIcon(ball, false));
        }
    }
}

}  // namespace ruvo
