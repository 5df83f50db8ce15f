#include "definitions/Formulas.h"

#include <array>

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/StaticDataContainer.h"

namespace ruvo::Def {

int32_t ConvertToServerAttr(RuvoAttributeType attribute) {
    constexpr std::array<int32_t, 5> order = {0, 1, 3, 2, 4};
    const auto place = static_cast<std::size_t>(attribute);
    return place < order.size() ? order[place] : 0;
}

RuvoAttributeType ConvertToClientAttr(int32_t attribute) {
    return RuvoAttributeType{ConvertToServerAttr(RuvoAttributeType{attribute})};
}

RuvoCrownLv GetAttributeCrownLv(int32_t shift, int32_t largestShift) {
    const auto& data = Service<StaticDataContainer>();
    const auto reaches = [&](std::string_view setting) {
        return shift >= Ceil(static_cast<float>(largestShift) * data.GetGMSetting(setting));
    };
    if (reaches("UVGrade_4")) return RuvoCrownLv::Gold;
    if (reaches("UVGrade_3")) return RuvoCrownLv::Silver;
    if (reaches("UVGrade_2")) return RuvoCrownLv::Bronze;
    return RuvoCrownLv::None;
}

int32_t FindEggRate(std::span<const int32_t> shifts, int32_t species) {
    const RuvoData* data = Service<StaticDataContainer>().GetRuvoData().Find(species);
    if (!data || shifts.size() != 5) return 1;
    int gold = 0, silver = 0;
    for (int32_t i = 0; i < 5; ++i) {
        const int32_t largest = data->GetRankAttr(RuvoAttributeType{i});
        const RuvoCrownLv crown = GetAttributeCrownLv(shifts[static_cast<std::size_t>(i)], largest);
        gold += crown == RuvoCrownLv::Gold;
        silver += crown == RuvoCrownLv::Silver;
    }
    if (gold == 5) return 5;
    if (gold >= 3) return 4;
    if (gold >= 1) return 3;
    return silver >= 2 ? 2 : 1;
}

}  // namespace ruvo::Def
