#pragma once

#include "host/ui/Image.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// The parts of a list row that show a rank.
struct RankRow {
    UIText& position;
    host::Image &plate, &crown;
    host::Image &background, &front;

    /// Shows a rank, or "--" if it is below 1. The player's own row is highlighted.
    void Show(int32_t rank, bool isMe) const;
};

}  // namespace ruvo
