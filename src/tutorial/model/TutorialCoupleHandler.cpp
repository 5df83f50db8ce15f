#include "tutorial/model/TutorialCoupleHandler.h"

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Items.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

namespace {

/// Creates a creature from the reward whose ID is stored in the setting `gmKey`.
std::shared_ptr<Ruvo> CreateRuvo(const std::string& gmKey) {
    const auto& data = Service<StaticDataContainer>();
    const RewardData& row = data.Rewards()[Truncate(data.GetGMSetting(gmKey))];
    std::vector<int32_t> shifts = row.uv;
    shifts.resize(5);
    RuvoValues values;
    values.id = row.items.refId;
    values.firstOwnerAlias = Me().Alias();
    values.skillIds = row.skillIds;
    values.attributeShifts = {shifts[0], shifts[1], shifts[2], shifts[3], shifts[4]};
    values.lifePoint = values.maxLifePoint = row.maxLP;
    values.ClearHistory();
    return std::make_shared<Ruvo>(gmKey, std::move(values));
}

}  // namespace

const RuvoList& TutorialCoupleHandler::GetCoupleRuvoList() {
    if (ruvoList.empty()) {
        ruvoList = {CreateRuvo("TutorialCoupleRuvoL"), CreateRuvo("TutorialCoupleRuvoR")};
    }
    return ruvoList;
}

}  // namespace ruvo
