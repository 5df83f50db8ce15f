#include "app/model/EngineAnalyticsManager.h"

#include <fstream>

#include "app/model/AnalyticsRecords.h"
#include "app/model/Settings.h"
#include "base/Json.h"
#include "base/Log.h"
#include "core/DateTimeHelper.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "host/Application.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

namespace {

/// The events' names, indexed by `AnalyticsEvent`.
constexpr std::string_view eventNames[] = {
    "Test",         "Login", "PetInfo",        "PetExile",  "PetBreeding",
    "PetHatch",     "Shop",  "BreedingMarket", "Dungeon",   "PVP_Invasion",
    "PVP_Realtime", "Clan",  "Global",         "PVP_Rescue"};

std::string GetPlayerId() {
    const auto& profiles = Service<ProfileManager>();
    return profiles.IsSignedIn() ? profiles.Me().UniqueIdentitifer() : "";
}

/// Appends an event to the analytics file as a line of JSON. Returns false if that fails or
/// analytics are disabled.
bool Send(EngineAnalyticsManager::AnalyticsEvent kind, Json parameters) {
    const std::string& name = Service<Settings>().analyticsFile;
    if (name.empty()) return false;
    parameters["event"] = eventNames[static_cast<std::size_t>(kind)];
    const auto& folder = host::Application::Current().GetOptions().dataFolder;
    std::ofstream file(folder / name, std::ios::app);
    file << parameters.dump(-1, ' ', true, Json::error_handler_t::replace) << '\n';
    if (file.flush()) return true;
    Log::Warning("Can't write an analytics event");
    return false;
}

void LogResult(std::string_view payloadType, bool isSent) {
    Log::Info(std::string(payloadType) + (isSent ? ":True" : ":False"));
}

}  // namespace

void AnalyticsText::Append(std::string& text, const std::string& value) {
    text += Json(value).dump(-1, ' ', true, Json::error_handler_t::replace);
}

void AnalyticsText::Append(std::string& text, float value) {
    text += Json(value).dump();
}

BaseAnalyticsData::BaseAnalyticsData() : playerId(GetPlayerId()) {}

int64_t BaseAnalyticsData::GetRTime() const {
    if (timestamp == 0) timestamp = DateTimeHelper::UnixNow();
    return timestamp;
}

BaseDurationAnalyticsData::BaseDurationAnalyticsData() : enterTime(DateTimeHelper::UnixNow()) {}

void BaseDurationAnalyticsData::FillEmptyField() {
    if (exitTime == -1) exitTime = DateTimeHelper::UnixNow();
}

EngineAnalyticsManager::EngineAnalyticsManager() {
    screenSubscription = NotificationHelper::Instance().On(
        NotificationDef::kEventOnUIChanged,
        [this](const std::string& name) { GetRecordingEvent<GlobalAnalytics>().AddUiQ(name); });
    loginSubscription = Service<ProfileManager>().OnSignedIn.Subscribe(
        [](Player&, const NetProfile&) { PushAnalyticsEvent(LoginAnalytics()); });
}

bool EngineAnalyticsManager::BelongsToOtherPlayer(AnalyticsEvent kind) const {
    const auto open = recordingEvent.find(kind);
    return open != recordingEvent.end() && open->second.record->GetPlayerID() != GetPlayerId();
}

void EngineAnalyticsManager::PushRecordingEvent(AnalyticsEvent kind) {
    const auto open = recordingEvent.extract(kind);
    if (!open) return;
    const auto& [record, toJson] = open.mapped();
    record->FillEmptyField();
    PushAnalyticsEvent(kind, *record, toJson(*record));
}

void EngineAnalyticsManager::PushAllRecordingEvent() {
    while (!recordingEvent.empty()) PushRecordingEvent(recordingEvent.begin()->first);
}

void EngineAnalyticsManager::PushGlobalAnalytics() {
    constexpr std::size_t minSize = 300;
    const auto open = recordingEvent.find(AnalyticsEvent::Global);
    if (open == recordingEvent.end()) return;
    const auto& [record, toJson] = open->second;
    if (toJson(*record).size() > minSize) PushRecordingEvent(AnalyticsEvent::Global);
}

int32_t EngineAnalyticsManager::GetOverheadLength(std::string_view uuid, int64_t time) {
    constexpr std::size_t names = 20;
    return static_cast<int32_t>(uuid.size() + std::to_string(static_cast<int32_t>(time)).size() +
                                names);
}

void EngineAnalyticsManager::PushAnalyticsEvent(AnalyticsEvent kind,
                                                const BaseAnalyticsData& record,
                                                const std::string& json) {
    const std::string& player = record.GetPlayerID();
    if (player.empty() || Service<Settings>().analyticsFile.empty()) return;
    const int32_t limit = DATA_CHAR_LIMIT - GetOverheadLength(player, record.GetRTime());
    if (limit <= 0)
        return Log::Warning("Can't send an analytics record, because the player's ID is too long");
    const auto size = static_cast<std::size_t>(limit);
    for (std::size_t i = 0; i * size < json.size(); ++i) {
        Send(kind, {{"UUID", player},
                    {"RTime", record.GetRTime()},
                    {"idx", i},
                    {"json", json.substr(i * size, size)}});
    }
}

void EngineAnalyticsManager::PushAnalyticsEvent(AnalyticsEvent kind) {
    LogResult("normal", Send(kind, Json::object()));
}

void EngineAnalyticsManager::PushAnalyticsEvent(AnalyticsEvent kind, Vector3 position) {
    LogResult("Vector", Send(kind, {{"x", position.x}, {"y", position.y}, {"z", position.z}}));
}

void EngineAnalyticsManager::PushAnalyticsEvent(AnalyticsEvent kind,
                                                const std::map<std::string, Json>& data) {
    LogResult("Dictionary", Send(kind, data));
}

}  // namespace ruvo
