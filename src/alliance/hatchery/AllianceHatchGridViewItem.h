#pragma once

#include <array>
#include <optional>

#include "creatures/model/Ruvo.h"
#include "economy/hatching/HatchEggSlot.h"
#include "host/objects/Part.h"
#include "ui/lists/GridViewItem.h"

namespace ruvo {

/// A page of nests in the alliance hatchery.
class AllianceHatchGridViewItem : public GridViewItem {
public:
    static constexpr int eggCapacity = 4, nestsPerRow = 2;

    void OnCreated() override;

    /// Shows the given number of nests and fills them with `eggs` in order.
    void SetData(std::span<const std::shared_ptr<Ruvo>> eggs, int newNestCount);

    /// Returns the index of the nest at `point`, or `std::nullopt` if there is none. `point` is
    /// relative to the page's top-left corner, with the y-axis pointing down.
    std::optional<int> FindNestAt(Vector2 point) const;

private:
    bool IsAloneInRow(int nest) const { return nest % nestsPerRow == 0 && nest + 1 == nestCount; }

    int nestCount = 0;
    std::array<host::Part<host::RectTransform>, eggCapacity> nestAnchors{
        {{this, "Locator0"}, {this, "Locator1"}, {this, "Locator2"}, {this, "Locator3"}}};
    std::array<host::Ref<HatchEggSlot>, eggCapacity> eggSlotList;
};

}  // namespace ruvo
