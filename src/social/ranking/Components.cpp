#include "ui/Components.h"

#include "base/Services.h"
#include "host/objects/ComponentRegistry.h"
#include "social/ranking/PlayerRankingLayer.h"
#include "social/ranking/SpRankingLayer.h"

namespace ruvo {

void RegisterRankingComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        PlayerRankingLayer,
        PlayerRankGridViewItem,
        SpRankingLayer,
        SpRankingGridViewItem,
        SpRankingRewardGridViewItem,
        SpRankingRewardGridPreview,
        SpRankingRewardSubItem
    >();
    // clang-format on
}

}  // namespace ruvo
