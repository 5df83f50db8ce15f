#pragma once

#include <vector>

#include "base/Event.h"
#include "core/Sorting.h"
#include "creatures/model/Ruvo.h"
#include "definitions/def/Creatures.h"

namespace ruvo {

/// A singleton that sorts and filters creature lists, by default the player's own creatures. The
/// sort option and direction are saved on the device.
class RuvoSortingManager : public SortingManager<Ruvo> {
public:
    RuvoSortingManager();

    Def::SortingOptions LastOption() const { return lastOption; }
    bool LastIsDescending() const { return lastIsDescending; }
    /// Returns the natures to filter by. Empty if no filter is set.
    const std::vector<Def::Nature>& LastNatureFilter() const { return lastNatureFilter; }

    /// Sets the sort order and the filter, then passes the resulting list to the listener.
    void SetSorting(Def::SortingOptions option, bool isDescending,
                    std::vector<Def::Nature> natureFilter = {});
    /// Switches to another list of creatures and clears the filter. Sorts the list by the current
    /// option, then passes it to the listener.
    void Sort(ISortingManagerDelegate<Ruvo>& ruvos);

    /// Returns a new event that is raised whenever the creatures are sorted. Destroys the event
    /// returned by the previous call, because only one screen listens at a time.
    Event<const RuvoList&>& CreateSortedEvent();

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
