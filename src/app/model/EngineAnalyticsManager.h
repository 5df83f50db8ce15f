#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "app/model/AnalyticsText.h"
#include "base/Event.h"
#include "base/Json.h"
#include "base/Services.h"
#include "base/Vectors.h"

namespace ruvo {

/// Base class for analytics records. Times are Unix timestamps in seconds.
class BaseAnalyticsData {
public:
    /// Associates the record with the signed-in player, if any.
    BaseAnalyticsData();
    virtual ~BaseAnalyticsData() = default;

    const std::string& GetPlayerID() const { return playerId; }
    /// Returns the record's timestamp, which is set to the current time on first use.
    int64_t GetRTime() const;
    virtual void FillEmptyField() {}

private:
    std::string playerId;
    mutable int64_t timestamp = 0;
};

/// Base class for records of activities with a duration, such as a visit to the shop.
class BaseDurationAnalyticsData : public BaseAnalyticsData {
public:
    BaseDurationAnalyticsData();
    void FillEmptyField() override;

    int64_t enterTime;
    int64_t exitTime = -1;

    static constexpr auto fields = Fields(Field("EnterTime", &BaseDurationAnalyticsData::enterTime),
                                          Field("ExitTime", &BaseDurationAnalyticsData::exitTime));
};

/// A singleton that collects analytics events and writes them to `Settings::analyticsFile`, if set.
///
///     auto& analytics = EngineAnalyticsManager::Instance();
///     analytics.GetRecordingEvent<ShopAnalytics>().AddBuyItem(id, 1);
///     analytics.PushRecordingEvent<ShopAnalytics>();  // when the player leaves
class EngineAnalyticsManager {
public:
    enum class AnalyticsEvent : int32_t {
        Test = 0,
        Login = 1,
        PetInfo = 2,
        PetExile = 3,
        PetBreeding = 4,
        PetHatch = 5,
        Shop = 6,
        BreedingMarket = 7,
        Dungeon = 8,
        PVP_Invasion = 9,
        PVP_Realtime = 10,
        Clan = 11,
        Global = 12,
        PVP_Rescue = 13
    };
    /// The maximum length of the parameters of a record's event, in characters.
    static constexpr int32_t DATA_CHAR_LIMIT = 500;

    static EngineAnalyticsManager& Instance() { return Service<EngineAnalyticsManager>(); }
    /// Starts recording logins and screen changes.
    EngineAnalyticsManager();

    /// Returns the open record of type `Record`, creating it if necessary.
    template <std::derived_from<BaseAnalyticsData> Record>
    Record& GetRecordingEvent();
    /// Submits and closes the open record of type `Record`, if any.
    template <std::derived_from<BaseAnalyticsData> Record>
    void PushRecordingEvent() {
        PushRecordingEvent(Record::kind);
    }
    void PushRecordingEvent(AnalyticsEvent kind);
    void PushAllRecordingEvent();
    /// Submits the open `GlobalAnalytics` record if its JSON exceeds a minimum length.
    void PushGlobalAnalytics();

    /// Submits a record created by the caller instead of by `GetRecordingEvent`.
    template <std::derived_from<BaseAnalyticsData> Record>
    static void PushAnalyticsEvent(const Record& record) {
        PushAnalyticsEvent(Record::kind, record, ToJsonString(record));
    }
    template <class Record>
    static std::string ToJsonString(const Record& record) {
        std::string text;
        AnalyticsText::Append(text, record);
        return text;
    }
    /// Submits a standalone event, optionally with a position or custom data.
    static void PushAnalyticsEvent(AnalyticsEvent kind);
    static void PushAnalyticsEvent(AnalyticsEvent kind, Vector3 position);
    static void PushAnalyticsEvent(AnalyticsEvent kind, const std::map<std::string, Json>& data);
    /// Returns the length of an event's parameters in characters, excluding the record's JSON.
    static int32_t GetOverheadLength(std::string_view uuid, int64_t time);

private:
    struct Open {
        std::unique_ptr<BaseAnalyticsData> record;
        std::string (*toJson)(const BaseAnalyticsData&);
    };

    /// Submits the record's JSON, split into as many events as `DATA_CHAR_LIMIT` requires.
    static void PushAnalyticsEvent(AnalyticsEvent kind, const BaseAnalyticsData& record,
                                   const std::string& json);
    /// Returns true if `kind` has an open record that belongs to another player.
    bool BelongsToOtherPlayer(AnalyticsEvent kind) const;

    std::map<AnalyticsEvent, Open> recordingEvent;
    Subscription screenSubscription, loginSubscription;
};

template <std::derived_from<BaseAnalyticsData> Record>
Record& EngineAnalyticsManager::GetRecordingEvent() {
    if (BelongsToOtherPlayer(Record::kind)) PushRecordingEvent(Record::kind);
    Open& open = recordingEvent[Record::kind];
    if (!open.record) {
        open = {std::make_unique<Record>(), [](const BaseAnalyticsData& record) {
                    return ToJsonString(static_cast<const Record&>(record));
                }};
    }
    return static_cast<Record&>(*open.record);
}

}  // namespace ruvo
