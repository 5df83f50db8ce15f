#pragma once

#include <vector>

#include "base/Event.h"
#include "core/Sorting.h"
#include "creatures/model/Ruvo.h"
#include "definitions/def/Creatures.h"

namespace ruvo {

/// A singleton that sorts and filters creatures for all screens. Defaults to the player's own
/// creatures. The selected option and order are saved on the device.
class RuvoSortingManager : public SortingManager<Ruvo> {
public:
    RuvoSortingManager();

    Def::SortingOptions LastOption() const { return lastOption; }
    bool LastIsDescending() const { return lastIsDescending; }
    /// Returns the natures to show. Empty if there is no filter.
    const std::vector<Def::Nature>& LastNatureFilter() const { return lastNatureFilter; }

    /// Sorts and filters the creatures, and passes them to the listener.
    void SetSorting(Def::SortingOptions option, bool isDescending,
                    std::vector<Def::Nature> filterByNature = {});
    /// Sorts other creatures by the last selected option, without a filter, and passes them to the
    /// listener.
    void Sort(ISortingManagerDelegate<Ruvo>& ruvos);

    /// Returns a new event that is raised with the sorted creatures. Destroys the previously
    /// returned event.
    Event<const RuvoList&>& NewListener();

    void save() override;
    void load() override;

private:
    std::unique_ptr<Event<const RuvoList&>> listener = std::make_unique<Event<const RuvoList&>>();
    bool lastIsDescending = false;
    Def::SortingOptions lastOption{};
    std::vector<Def::Nature> lastNatureFilter = {Def::Nature::Fire, Def::Nature::Ground,
                                                 Def::Nature::Water, Def::Nature::Wood};
    Subscription signInSubscription;
};

}  // namespace ruvo
