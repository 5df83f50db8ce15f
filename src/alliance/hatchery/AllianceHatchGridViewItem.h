#pragma once

#include <array>
#include <optional>

#include "creatures/model/Ruvo.h"
#include "economy/hatching/HatchEggSlot.h"
#include "host/objects/Part.h"
#include "ui/lists/GridViewItem.h"

namespace ruvo {

/// A page of the alliance's nests.
class AllianceHatchGridViewItem : public GridViewItem {
public:
    static constexpr int eggCapacity = 4, nestsInRow = 2;

    void OnCreated() override;

    /// Nests beyond `nests` are not there, and one alone in its row stands in the middle. The eggs
    /// fill them from the first one on.
    void SetData(std::span<const std::shared_ptr<Ruvo>> eggs, int nests);

    /// The nest at a point of the page, measured from its top left corner with y growing downwards.
    std::optional<int> FindNest(Vector2 point) const;

private:
    bool IsAlone(int nest) const { return nest % nestsInRow == 0 && nest + 1 == nestCount; }

    int nestCount = 0;
    std::array<host::Part<host::RectTransform>, eggCapacity> locators{
        {{this, "Locator0"}, {this, "Locator1"}, {this, "Locator2"}, {this, "Locator3"}}};
    std::array<host::Ref<HatchEggSlot>, eggCapacity> eggSlotList;
};

}  // namespace ruvo
