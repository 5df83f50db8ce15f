#include "creatures/model/RuvoSortingManager.h"

#include "app/model/LocalDataMgr.h"
#include "base/Services.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/rows/Creatures.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

RuvoSortingManager::RuvoSortingManager() {
    auto& profiles = Service<ProfileManager>();
    signInSubscription = profiles.OnSignedIn.Subscribe(
        [this](Player& player, const NetProfile&) { setSortInterface(&player.Ruvos()); });
    if (profiles.IsSignedIn()) setSortInterface(&profiles.Me().Ruvos());
    RuvoSortingManager::load();
}

void RuvoSortingManager::SetSorting(Def::SortingOptions option, bool isDescending,
                                    std::vector<Def::Nature> natureFilter) {
    lastOption = option;
    lastIsDescending = isDescending;
    lastNatureFilter = std::move(natureFilter);

    RuvoList sorted;
    if (delegates) sorted = delegates->sort(static_cast<int32_t>(option), isDescending);
    if (!lastNatureFilter.empty()) {
        std::erase_if(sorted, [&](const auto& ruvo) {
            return std::ranges::count(lastNatureFilter, ruvo->RuvoData().nature) == 0;
        });
    }
    (*listener)(sorted);
    save();
}

void RuvoSortingManager::Sort(ISortingManagerDelegate<Ruvo>& ruvos) {
    setSortInterface(&ruvos);
    SetSorting(lastOption, lastIsDescending);
}

Event<const RuvoList&>& RuvoSortingManager::CreateSortedEvent() {
    listener = std::make_unique<Event<const RuvoList&>>();
    return *listener;
}

void RuvoSortingManager::save() {
    auto& settings = LocalDataMgr::Instance();
    settings.PlayerSortKey = static_cast<int32_t>(lastOption);
    settings.PlayerSortOrder = lastIsDescending ? 1 : 0;
}

void RuvoSortingManager::load() {
    const auto& settings = LocalDataMgr::Instance();
    lastOption = static_cast<Def::SortingOptions>(int32_t{settings.PlayerSortKey});
    lastIsDescending = settings.PlayerSortOrder != 0;
}

}  // namespace ruvo
