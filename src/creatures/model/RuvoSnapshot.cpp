#include "creatures/model/RuvoSnapshot.h"

#include <charconv>
#include <ranges>

#include "base/Log.h"
#include "base/Services.h"
#include "core/ShortCut.h"
#include "host/device/Preferences.h"

namespace ruvo {

namespace {

RuvoValues ResetState(RuvoValues values) {
    values.ClearHistory();
    values.status = RuvoStatus::kLocateUnknown;
    values.viewed = false;
    return values;
}

}  // namespace

RuvoSnapshot::RuvoSnapshot(std::string uid, RuvoValues values)
    : Ruvo(std::move(uid), ResetState(std::move(values))) {}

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
        int32_t speciesId = 0;
        const auto [end, error] = std::from_chars(digits.begin(), digits.end(), speciesId);
        if (error == std::errc() && end == digits.end()) {
            addHistory(speciesId);
        } else {
            Log::Warning("Ignoring an invalid species ID in the preferences");
        }
    }
}

}  // namespace ruvo
