#include "definitions/UIExtraData.h"

#include <algorithm>
#include <array>

#include "base/Json.h"
#include "base/Log.h"

namespace ruvo {

namespace {

/// Indexed by `Def::UiColorCode`.
constexpr std::array<std::string_view, 17> colorNames = {
    "com_light_back",      "com_light_front",   "com_dark_back",       "com_dark_front",
    "com_rank_1",          "com_rank_2",        "com_rank_3",          "com_nature_fire",
    "com_nature_fire_l",   "com_nature_ground", "com_nature_ground_l", "com_nature_water",
    "com_nature_water_l",  "com_nature_wood",   "com_nature_wood_l",   "com_nature_unknown",
    "com_nature_unknown_1"};

constexpr host::Color grey{0.5f, 0.5f, 0.5f};

}  // namespace

void UIExtraData::Load(const Json& json, std::string_view source) {
    Tables newTables;
    ReadJson(json, newTables, JsonPath(source));
    tables = std::move(newTables);
    colorsByCode.clear();
    for (const auto& [key, text] : tables.uiColorCode) {
        const auto color = host::ParseColor(text);
        if (!color) Log::Warning("The colour " + key + " has an invalid value: " + text);
        colorsByCode.emplace(ParseStringToUiColorCode(key), color.value_or(grey));
    }
}

const std::vector<std::string>& UIExtraData::GetCoatData(Def::CoatType type) const {
    static const std::vector<std::string> none;
    switch (type) {
        case Def::CoatType::BG:
            return tables.coatData.bg;
        case Def::CoatType::Pattern:
            return tables.coatData.pattern;
        case Def::CoatType::Icon:
            return tables.coatData.icon;
        case Def::CoatType::Total:
            break;
    }
    return none;
}

std::string UIExtraData::GetScene3DNameByUI(std::string_view ui) const {
    const auto found =
        std::ranges::find_if(tables.uiScene3DPair, [&](const UiBackgroundPair& pair) {
            return std::ranges::find(pair.uiName, ui) != pair.uiName.end();
        });
    return found == tables.uiScene3DPair.end() ? "" : found->bgName;
}

std::string UIExtraData::GetUiNameByScene3D(std::string_view building, int32_t index) const {
    const auto i = static_cast<std::size_t>(index);
    const auto found =
        std::ranges::find_if(tables.uiScene3DPair, [&](const UiBackgroundPair& pair) {
            return pair.bgName == building && i < pair.uiName.size();
        });
    return found == tables.uiScene3DPair.end() ? "" : found->uiName[i];
}

host::Color UIExtraData::GetUiColorCode(Def::UiColorCode code) const {
    const auto found = colorsByCode.find(code);
    return found == colorsByCode.end() ? grey : found->second;
}

Def::UiColorCode UIExtraData::ParseStringToUiColorCode(std::string_view name) {
    const auto found = std::ranges::find(colorNames, name);
    if (found == colorNames.end()) return Def::UiColorCode::commonLightFront;
    return static_cast<Def::UiColorCode>(found - colorNames.begin());
}

}  // namespace ruvo
