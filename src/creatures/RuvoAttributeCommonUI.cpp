#include "creatures/RuvoAttributeCommonUI.h"

#include <algorithm>

#include "base/Text.h"
#include "creatures/Attributes.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

void RuvoAttributeCommonUICell::SetData(std::string_view value, int32_t delta, int32_t maxShift,
                                        bool showDetail) {
    ShowCrown(*imgCrown, delta, maxShift);
    txtValue->SetText(showDetail ? value : "?");
}

void RuvoAttributeCommonUI::OnCreated() {
    for (auto* cell : layoutGroup->GetNode().GetAllInChildren<RuvoAttributeCommonUICell>()) {
        cells.emplace_back(cell);
    }
}

void RuvoAttributeCommonUI::setAttribute(const Ruvo* ruvo) {
    for (std::size_t i = 0; i < std::min(cells.size(), AttributeOrder::Common.size()); ++i) {
        const auto type = AttributeOrder::Common[i];
        RuvoAttributeCommonUICell& cell = *cells[i];
        if (!ruvo) {
            cell.SetData("?", 0, defaultMaxShift, true);
        } else if (!type) {
            cell.SetData(Format("{0}/{1}", ruvo->LP(), ruvo->MaxLP()), 0, defaultMaxShift, true);
        } else {
            cell.SetData(std::to_string(Def::GetAttribute(*ruvo, *type)), ruvo->GetUVvalue(*type),
                         ruvo->RuvoData().GetRankAttr(*type), !ruvo->IsHideDetail());
        }
    }
}

}  // namespace ruvo
