#pragma once

#include "host/ui/Image.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// The UI elements that show a player's rank in a list.
struct RankRow {
    UIText& position;
    host::Image &rankPlate, &medalIcon;
    host::Image &background, &foreground;

    /// Shows a rank, or "--" if `rank` is less than 1. Highlights the row if `isMe` is true.
    void Show(int32_t rank, bool isMe) const;
};

}  // namespace ruvo
