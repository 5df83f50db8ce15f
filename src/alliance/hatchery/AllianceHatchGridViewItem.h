#pragma once

#include <array>
#include <optional>

#include "creatures/model/Ruvo.h"
#include "economy/hatching/HatchEggSlot.h"
#include "ui/lists/GridViewItem.h"

namespace ruvo {

/// A page of the alliance's nests.
class AllianceHatchGridViewItem : public GridViewItem {
public:
    static constexpr int eggCapacity = 4;

    void OnCreated() override;

    /// Nests beyond `nests` are not there. The eggs fill the others from the first one on.
    void SetData(std::span<const std::shared_ptr<Ruvo>> eggs, int nests);

    /// The nest at a point of the page, measured from its top left corner with y growing downwards.
    std::optional<int> FindNest(Vector2 point) const;

private:
    std::array<host::Ref<HatchEggSlot>, eggCapacity> eggSlotList;
};

}  // namespace ruvo
