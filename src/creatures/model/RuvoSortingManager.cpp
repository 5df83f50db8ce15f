#include "creatures/model/RuvoSortingManager.h"

#include "base/Services.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/rows/Creatures.h"
#include "host/device/Preferences.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

namespace {

constexpr std::string_view optionKey = "PLAYER_SORT_KEY";
constexpr std::string_view orderKey = "PLAYER_SORT_ORDER";

}  // namespace

RuvoSortingManager::RuvoSortingManager() {
    auto& profiles = Service<ProfileManager>();
    signedIn = profiles.OnSignedIn.Subscribe(
        [this](Player& player, const NetProfile&) { setSortInterface(&player.Ruvos()); });
    if (profiles.IsSignedIn()) setSortInterface(&profiles.Me().Ruvos());
    RuvoSortingManager::load();
}

void RuvoSortingManager::SetSorting(Def::SortingOptions option, bool isDescending,
                                    std::vector<Def::Nature> filterByNature) {
    lastOption = option;
    lastIsDescending = isDescending;
    lastNatureFilter = std::move(filterByNature);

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

Event<const RuvoList&>& RuvoSortingManager::NewListener() {
    listener = std::make_unique<Event<const RuvoList&>>();
    return *listener;
}

void RuvoSortingManager::save() {
    auto& preferences = Service<host::Preferences>();
    preferences.SetInt(optionKey, static_cast<int32_t>(lastOption));
    preferences.SetInt(orderKey, lastIsDescending ? 1 : 0);
    preferences.Save();
}

void RuvoSortingManager::load() {
    const auto& preferences = Service<host::Preferences>();
    lastOption = Def::SortingOptions{preferences.GetInt(optionKey)};
    lastIsDescending = preferences.GetInt(orderKey) != 0;
}

}  // namespace ruvo
