#include "creatures/model/RuvoSnapshot.h"

#include <charconv>
#include <ranges>

#include "base/Log.h"
#include "base/Services.h"
#include "core/ShortCut.h"
#include "host/device/Preferences.h"

namespace ruvo {

namespace {

RuvoValues WithoutState(RuvoValues values) {
    values.ClearHistory();
    values.status = RuvoStatus::kLocateUnknown;
    values.viewed = false;
    return values;
}

}  // namespace

RuvoSnapshot::RuvoSnapshot(std::string uid, RuvoValues values)
    : Ruvo(std::move(uid), WithoutState(std::move(values))) {}

void RuvoHistory::save() {
    auto& preferences = Service<host::Preferences>();
    preferences.SetString("RuvoHistory", ShortCut::ToElementsString(cachesList, ":"));
    preferences.Save();
}

void RuvoHistory::load() {
    const std::string text = Service<host::Preferences>().GetString("RuvoHistory");
    if (text.empty()) return;
    for (const auto& part : text | std::views::split(':')) {
        const std::string_view digits(part.begin(), part.end());
        int32_t species = 0;
        const auto [end, error] = std::from_chars(digits.begin(), digits.end(), species);
        if (error == std::errc() && end == digits.end()) {
            addHistory(species);
        } else {
            Log::Warning("Ignoring an invalid species ID in the preferences");
        }
    }
}

}  // namespace ruvo
