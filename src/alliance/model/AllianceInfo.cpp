#include "alliance/model/AllianceInfo.h"

#include <algorithm>

namespace ruvo {

std::shared_ptr<Ruvo> AllianceInfo::GetEgg(std::string_view eggUid) const {
    const auto found =
        std::ranges::find_if(eggs, [&](const auto& egg) { return egg->UID() == eggUid; });
    return found == eggs.end() ? nullptr : *found;
}

}  // namespace ruvo
