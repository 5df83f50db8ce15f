#pragma once

#include <array>

#include "alliance/model/AllianceInfo.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/lists/GridViewItem.h"

namespace ruvo {

/// A page of selectable images for one layer of a coat of arms.
class AllianceCoatEditGridViewItem : public GridViewItem {
public:
    static constexpr int pageItemCount = 9;

    void OnCreated() override;

    /// Shows the images with the given names, at most `pageItemCount`. If `coat` isn't null, draws
    /// its background behind each image as a preview.
    void SetData(std::span<const std::string> names, std::optional<int> selected, host::Color tint,
                 const CoatOfArms* coat);
    /// Returns the index of the image at `point`, or `std::nullopt` if there is none. `point` is
    /// relative to the page's top-left corner, with the y-axis pointing down.
    std::optional<int> FindOptionAt(Vector2 point) const;

private:
    struct Option {
        host::RectTransform* rect = nullptr;
        host::Image *background = nullptr, *icon = nullptr;
    };

    std::array<Option, pageItemCount> items;
    host::Part<host::RectTransform> rectSelectObj{this, "Select"};
    host::Part<host::RectTransform> rectSelectLabel{this, "Label"};
    int visibleItemCount = 0;
};

}  // namespace ruvo
