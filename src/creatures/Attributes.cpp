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

constexpr host::Color bestPolygonColor{1, 1, 1, 157 / 255.0f};
constexpr host::Color currentColor{251 / 255.0f, 1, 0, 157 / 255.0f};

/// Returns the attribute value at the edge of the chart, or `std::nullopt` if the setting is
/// missing or invalid.
std::optional<float> FindChartMaximum(Def::RuvoAttributeType type) {
    const auto setting = [](std::string_view key) {
        return Service<StaticDataContainer>().FindPositiveGMSetting(key);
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

void ShowAttributeChart(host::Polygon& best, host::Polygon& current, const RuvoData& species,
                        const std::function<int32_t(Def::RuvoAttributeType)>& getValue) {
    std::vector<float> bestCorners, currentCorners;
    for (const Def::RuvoAttributeType type : AttributeOrder::Chart) {
        const auto maxValue = FindChartMaximum(type);
        const auto fraction = [&](int32_t value) {
            return maxValue ? std::min(static_cast<float>(value) / *maxValue, 1.0f) : 0;
        };
        bestCorners.push_back(fraction(species.GetMaxAttr(type, species.GetRankAttr(type))));
        currentCorners.push_back(fraction(getValue(type)));
    }
    best.SetCornerDistances(std::move(bestCorners));
    best.SetColor(bestPolygonColor);
    current.SetCornerDistances(std::move(currentCorners));
    current.SetColor(currentColor);
    host::Node& currentNode = current.GetNode();
    currentNode.SetSiblingIndex(currentNode.Parent()->ChildCount() - 1);
}

void ShowCrown(host::Image& image, int32_t shift, int32_t maxShift) {
    const int32_t minShift = Truncate(Service<StaticDataContainer>().GetGMSetting("UVGrade_2"));
    const host::SpritePtr crown = Def::GetAttributeCrown(shift, maxShift);
    image.GetNode().SetActive(crown && shift >= minShift);
    if (crown) image.SetSprite(crown);
}

}  // namespace ruvo
