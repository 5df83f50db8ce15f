#pragma once

#include <vector>

#include "base/Event.h"
#include "core/Sorting.h"
#include "creatures/model/Ruvo.h"
#include "definitions/def/Creatures.h"

namespace ruvo {

/// How all lists of creatures are sorted and filtered. It sorts the player's own creatures until a
/// screen names others. Option and order are remembered on the device. Exists once.
class RuvoSortingManager : public SortingManager<Ruvo> {
public:
    RuvoSortingManager();

    Def::SortingOptions LastOption() const { return lastOption; }
    bool LastIsDescending() const { return lastIsDescending; }
    /// None for every nature.
    const std::vector<Def::Nature>& LastNatureFilter() const { return lastNatureFilter; }

    /// Tells the listener the creatures in their new order.
    void SetSorting(Def::SortingOptions option, bool isDescending,
                    std::vector<Def::Nature> filterByNature = {});
    /// Tells the listener these creatures in the order that was chosen last, of every nature.
    void Sort(ISortingManagerDelegate<Ruvo>& ruvos);

    /// For the one screen that shows the result. Whoever listened before it hears nothing more.
    Event<const RuvoList&>& NewListener();

    void save() override;
    void load() override;

private:
    std::unique_ptr<Event<const RuvoList&>> listener = std::make_unique<Event<const RuvoList&>>();
    bool lastIsDescending = false;
    Def::SortingOptions lastOption{};
    std::vector<Def::Nature> lastNatureFilter = {Def::Nature::Fire, Def::Nature::Ground,
                                                 Def::Nature::Water, Def::Nature::Wood};
    Subscription signedIn;
};

}  // namespace ruvo
