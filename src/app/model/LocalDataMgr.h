#pragma once

#include <concepts>
#include <memory>

#include "base/Services.h"
#include "definitions/Formulas.h"
#include "host/device/Preferences.h"

namespace ruvo {

class AllianceProfile;

/// A value stored on the device. Every change is saved immediately.
template <class T>
    requires(std::same_as<T, int32_t> || std::same_as<T, bool> || std::same_as<T, float>)
class LocalValue {
public:
    /// Whether to load the stored value or start with the default.
    enum class Start { Stored, Default };

    explicit LocalValue(const char* key, T defaultValue = {}, Start start = Start::Stored)
        : key(key), defaultValue(defaultValue), start(start) {
        Load();
    }
    LocalValue(const LocalValue&) = delete;

    void Load() {
        value = defaultValue;
        if (start == Start::Default) return;
        const auto& preferences = Service<host::Preferences>();
        if constexpr (std::same_as<T, float>) {
            value = preferences.GetFloat(key, defaultValue);
        } else if constexpr (std::same_as<T, bool>) {
            value = preferences.GetInt(key, defaultValue) > 0;
        } else {
            value = preferences.GetInt(key, defaultValue);
        }
    }

    operator T() const { return value; }
    LocalValue& operator=(T changed) {
        value = changed;
        auto& preferences = Service<host::Preferences>();
        if constexpr (std::same_as<T, float>) {
            preferences.SetFloat(key, value);
        } else {
            preferences.SetInt(key, value);
        }
        preferences.Save();
        return *this;
    }

private:
    const char* const key;
    const T defaultValue;
    const Start start;
    T value;
};

/// The player's settings and choices on this device. A singleton.
///
///     LocalDataMgr::Instance().BgmVolume = 0.5f;
class LocalDataMgr {
public:
    static LocalDataMgr& Instance() { return Service<LocalDataMgr>(); }

    using Int = LocalValue<int32_t>;
    using Bool = LocalValue<bool>;
    using Float = LocalValue<float>;

    Float BgmVolume{"BgmVolume", 1}, SfxVolume{"SfxVolume", 1};
    Int QualityLevel{"QualityLevel"};
    Bool Notification{"Notification", true};
    Bool IsGlobalInviteOn{"IsGlobalInviteOn", true};

    Int LastSelectedTeam{"LastSelectedTeam"}, BattleSelectTeamIdx{"BattleSelectTeamIdx"};
    Int LastSelectDungeonId{"LastSelectDungeonIdx"};
    Int TempAggressionBattleBg{"TempAggressionBattleBg", 6};
    Bool BattleAuto{"BattleAuto"}, ActiveBattleSpeedUp{"ActiveBattleSpeedUp"};
    Bool ActiveDoubleExp{"ActiveDoubleExp"}, ActiveDoubleCoin{"ActiveDoubleCoin"};
    Bool ActiveDoubleExpMoney{"ActiveDoubleExpMoney", false, Bool::Start::Default};
    Bool ActiveDoubleFever{"ActiveDoubleFever", false, Bool::Start::Default};
    Bool ActiveFriendlyCommand{"ActiveFriendlyCommand", false, Bool::Start::Default};

    Int PlayerSortKey{"PLAYER_SORT_KEY"}, PlayerSortOrder{"PLAYER_SORT_ORDER"};
    Int AuctionSortKey{"AUCTION_SORT_KEY"}, AuctionSortOrder{"AUCTION_SORT_ORDER"};

    /// The alliance member that the player is managing. Not stored.
    std::shared_ptr<AllianceProfile> TempSelectedAllianceMember;

    int32_t LastSelectedDungeonChapter() const {
        return isLastSelectedEvent ? eventChapter : storyChapter;
    }
    /// Only story chapters are stored on the device. Event chapters are forgotten when the game
    /// closes.
    void SetLastSelectedDungeonChapter(int32_t id) {
        isLastSelectedEvent = Def::IsEventChapter(id);
        if (isLastSelectedEvent) {
            eventChapter = id;
        } else {
            storyChapter = id;
        }
    }
    bool IsLastSelectedEvent() const { return isLastSelectedEvent; }

    /// Reloads the values that depend on the account, after `ProfileManager` has replaced the
    /// stored ones. Sound and graphics settings are kept.
    void ReloadAccountValues() {
        for (Int* const choice : {&LastSelectedTeam, &BattleSelectTeamIdx, &LastSelectDungeonId,
                                  &TempAggressionBattleBg, &storyChapter}) {
            choice->Load();
        }
        for (Bool* const boost : {&ActiveDoubleExp, &ActiveDoubleCoin, &ActiveDoubleExpMoney,
                                  &ActiveDoubleFever, &ActiveFriendlyCommand}) {
            boost->Load();
        }
        isLastSelectedEvent = false;
        TempSelectedAllianceMember = nullptr;
    }

private:
    Int storyChapter{"LastSelectDungeonChapter", 1};
    int32_t eventChapter = -1;
    bool isLastSelectedEvent = false;
};

}  // namespace ruvo
