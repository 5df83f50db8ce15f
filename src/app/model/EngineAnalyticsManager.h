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

/// What has been noted about one kind of activity. The times are Unix seconds.
class BaseAnalyticsData {
public:
    /// Belongs to the player who is signed in, if any.
    BaseAnalyticsData();
    virtual ~BaseAnalyticsData() = default;

    const std::string& GetPlayerID() const { return playerID; }
    /// When it was first asked for.
    int64_t GetRTime() const;
    virtual void FillEmptyField() {}

private:
    std::string playerID;
    mutable int64_t rTime = 0;
};

/// An activity that lasts, such as a visit to the shop.
class BaseDurationAnalyticsData : public BaseAnalyticsData {
public:
    BaseDurationAnalyticsData();
    void FillEmptyField() override;

    int64_t enterTime;
    int64_t exitTime = -1;

    static constexpr auto fields = Fields(Field("EnterTime", &BaseDurationAnalyticsData::enterTime),
                                          Field("ExitTime", &BaseDurationAnalyticsData::exitTime));
};

/// Collects what players do and reports it, if the settings name a file for it. Exists once.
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
    /// How much an event may carry.
    static constexpr int32_t DATA_CHAR_LIMIT = 500;

    static EngineAnalyticsManager& Instance() { return Service<EngineAnalyticsManager>(); }
    /// From now on it notes logins and the way from screen to screen.
    EngineAnalyticsManager();

    /// The open record of a kind; a new one when there is none.
    template <std::derived_from<BaseAnalyticsData> Record>
    Record& GetRecordingEvent();
    /// Reports the open record of a kind, if there is one, and forgets it.
    template <std::derived_from<BaseAnalyticsData> Record>
    void PushRecordingEvent() {
        PushRecordingEvent(Record::kind);
    }
    void PushRecordingEvent(AnalyticsEvent kind);
    void PushAllRecordingEvent();
    /// Reports the screens and counts of this run once there are enough of them.
    void PushGlobalAnalytics();

    /// Reports a record that was never open.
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
    /// An event that needs no record: alone, with a place, or with values of its own.
    static void PushAnalyticsEvent(AnalyticsEvent kind);
    static void PushAnalyticsEvent(AnalyticsEvent kind, Vector3 position);
    static void PushAnalyticsEvent(AnalyticsEvent kind, const std::map<std::string, Json>& data);
    /// How much of an event its other parameters take.
    static int32_t GetMarkLength(std::string_view uuid, int64_t time);

private:
    struct Open {
        std::unique_ptr<BaseAnalyticsData> record;
        std::string (*toJson)(const BaseAnalyticsData&);
    };

    /// In parts that an event can carry.
    static void PushAnalyticsEvent(AnalyticsEvent kind, const BaseAnalyticsData& record,
                                   const std::string& json);
    /// Whether the open record, if any, belongs to somebody else than the present player.
    bool IsForeign(AnalyticsEvent kind) const;

    std::map<AnalyticsEvent, Open> recordingEvent;
    Subscription screens, logins;
};

template <std::derived_from<BaseAnalyticsData> Record>
Record& EngineAnalyticsManager::GetRecordingEvent() {
    if (IsForeign(Record::kind)) PushRecordingEvent(Record::kind);
    Open& open = recordingEvent[Record::kind];
    if (!open.record) {
        open = {std::make_unique<Record>(), [](const BaseAnalyticsData& record) {
                    return ToJsonString(static_cast<const Record&>(record));
                }};
    }
    return static_cast<Record&>(*open.record);
}

}  // namespace ruvo
