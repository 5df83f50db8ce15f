#include "creatures/Attributes.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/Icons.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

int32_t Def::GetAttribute(const Ruvo& ruvo, RuvoAttributeType type) {
    switch (type) {
        case RuvoAttributeType::HP:
            return ruvo.HP();
        case RuvoAttributeType::AD:
            return ruvo.Attack();
        case RuvoAttributeType::AP:
            return ruvo.AbilityAttack();
        case RuvoAttributeType::PR:
            return ruvo.Defense();
        case RuvoAttributeType::MR:
            return ruvo.AbilityDefense();
    }
    return 0;
}

namespace {

constexpr host::Color standColor{1, 1, 1, 157 / 255.0f};
constexpr host::Color outstandColor{251 / 255.0f, 1, 0, 157 / 255.0f};

/// The value that reaches the chart's edge; none without the setting.
std::optional<float> FindLargestValue(Def::RuvoAttributeType type) {
    const auto setting = [](std::string_view key) {
        return Service<StaticDataContainer>().FindGMDivisor(key);
    };
    switch (type) {
        case Def::RuvoAttributeType::HP:
            return setting("max_attr_value_hp");
        case Def::RuvoAttributeType::AD:
            return setting("max_attr_value_ad");
        case Def::RuvoAttributeType::AP:
            return setting("max_attr_value_ap");
        case Def::RuvoAttributeType::PR:
            return setting("max_attr_value_pr");
        case Def::RuvoAttributeType::MR:
            return setting("max_attr_value_mr");
    }
    return std::nullopt;
}

}  // namespace

void ShowAttributeChart(host::Polygon& best, host::Polygon& present, const RuvoData& species,
                        const std::function<int32_t(Def::RuvoAttributeType)>& valueOf) {
    std::vector<float> bestCorners, presentCorners;
    for (const Def::RuvoAttributeType type : AttributeOrder::Chart) {
        const auto largest = FindLargestValue(type);
        const auto share = [&](int32_t value) {
            return largest ? std::min(static_cast<float>(value) / *largest, 1.0f) : 0;
        };
        bestCorners.push_back(share(species.GetMaxAttr(type, species.GetRankAttr(type))));
        presentCorners.push_back(share(valueOf(type)));
    }
    best.SetCorners(std::move(bestCorners));
    best.SetColor(standColor);
    present.SetCorners(std::move(presentCorners));
    present.SetColor(outstandColor);
    host::Node& above = present.GetNode();
    above.SetSiblingIndex(above.Parent()->ChildCount() - 1);
}

void ShowCrown(host::Image& image, int32_t shift, int32_t largestShift) {
    const int32_t least = Truncate(Service<StaticDataContainer>().GetGMSetting("UVGrade_2"));
    const host::SpritePtr crown = Def::GetAttributeCrown(shift, largestShift);
    image.GetNode().SetActive(crown && shift >= least);
    if (crown) image.SetSprite(crown);
}

}  // namespace ruvo
