#pragma once

#include "host/ui/Image.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// The parts of a list's row that tell the place in a ranking.
struct RankRow {
    UIText& place;
    host::Image &plate, &crown;
    host::Image &ground, &front;

    /// 0 is no place. The player's own row stands out.
    void Show(int32_t rank, bool isMe) const;
};

}  // namespace ruvo
