#pragma once

#include <array>

#include "alliance/model/AllianceInfo.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/lists/GridViewItem.h"

namespace ruvo {

/// A page of pictures for a part of a coat of arms.
class AllianceCoatEditGridViewItem : public GridViewItem {
public:
    static constexpr int pageItemCount = 9;

    void OnCreated() override;

    /// One of the pictures may be the chosen one. With a coat they lie on its background.
    void SetData(std::span<const std::string> names, std::optional<int> selected, host::Color tint,
                 const AllianceBadge* coat);
    /// The picture at a point, measured from the top left corner with y growing downwards.
    std::optional<int> FindOption(Vector2 point) const;

private:
    struct Option {
        host::RectTransform* rect = nullptr;
        host::Image *background = nullptr, *icon = nullptr;
    };

    std::array<Option, pageItemCount> items;
    host::Part<host::RectTransform> rectSelectObj{this, "Select"};
    host::Part<host::RectTransform> rectSelectLabel{this, "Label"};
    int shownItems = 0;
};

}  // namespace ruvo
