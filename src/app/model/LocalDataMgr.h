#pragma once

#include <concepts>
#include <memory>

#include "base/Services.h"
#include "definitions/Formulas.h"
#include "host/device/Preferences.h"

namespace ruvo {

class AllianceProfile;

/// A value persisted in the preferences. Every change is saved immediately.
template <class T>
    requires(std::same_as<T, int32_t> || std::same_as<T, bool> || std::same_as<T, float>)
class PersistentValue {
public:
    /// The source of the initial value: the stored preference or the default.
    enum class Start { Stored, Default };

    explicit PersistentValue(const char* key, T defaultValue = {}, Start start = Start::Stored)
        : key(key), defaultValue(defaultValue), start(start) {
        Load();
    }
    PersistentValue(const PersistentValue&) = delete;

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
    PersistentValue& operator=(T changed) {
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

/// A singleton that persists the player's settings and selections on this device.
///
///     LocalDataMgr::Instance().BgmVolume = 0.5f;
class LocalDataMgr {
public:
    static LocalDataMgr& Instance() { return Service<LocalDataMgr>(); }

    using PersistentInt = PersistentValue<int32_t>;
    using PersistentBool = PersistentValue<bool>;
    using PersistentFloat = PersistentValue<float>;

    PersistentFloat BgmVolume{"BgmVolume", 1}, SfxVolume{"SfxVolume", 1};
    PersistentInt QualityLevel{"QualityLevel"};
    PersistentBool Notification{"Notification", true};
    PersistentBool IsGlobalInviteOn{"IsGlobalInviteOn", true};

    PersistentInt LastSelectedTeam{"LastSelectedTeam"}, BattleSelectTeamIdx{"BattleSelectTeamIdx"};
    PersistentInt LastSelectDungeonId{"LastSelectDungeonIdx"};
    PersistentInt TempAggressionBattleBg{"TempAggressionBattleBg", 6};
    PersistentBool BattleAuto{"BattleAuto"}, ActiveBattleSpeedUp{"ActiveBattleSpeedUp"};
    PersistentBool ActiveDoubleExp{"ActiveDoubleExp"}, ActiveDoubleCoin{"ActiveDoubleCoin"};
    PersistentBool ActiveDoubleExpMoney{"ActiveDoubleExpMoney", false,
                                        PersistentBool::Start::Default};
    PersistentBool ActiveDoubleFever{"ActiveDoubleFever", false, PersistentBool::Start::Default};
    PersistentBool ActiveFriendlyCommand{"ActiveFriendlyCommand", false,
                                         PersistentBool::Start::Default};

    PersistentInt PlayerSortKey{"PLAYER_SORT_KEY"}, PlayerSortOrder{"PLAYER_SORT_ORDER"};
    PersistentInt AuctionSortKey{"AUCTION_SORT_KEY"}, AuctionSortOrder{"AUCTION_SORT_ORDER"};

    /// The alliance member that the player is currently managing. Not persisted.
    std::shared_ptr<AllianceProfile> TempSelectedAllianceMember;

    int32_t LastSelectedDungeonChapter() const {
        return isEventChapterSelected ? eventChapter : storyChapter;
    }
    /// Sets the last selected chapter. Only story chapters are persisted.
    void SetLastSelectedDungeonChapter(int32_t id) {
        isEventChapterSelected = Def::IsEventChapter(id);
        if (isEventChapterSelected) {
            eventChapter = id;
        } else {
            storyChapter = id;
        }
    }
    bool IsLastSelectedEvent() const { return isEventChapterSelected; }

    /// Reloads the account-specific values, leaving sound and graphics settings unchanged. Must be
    /// called after `ProfileManager` has replaced the stored values.
    void ReloadAccountValues() {
        for (PersistentInt* const choice :
             {&LastSelectedTeam, &BattleSelectTeamIdx, &LastSelectDungeonId,
              &TempAggressionBattleBg, &storyChapter}) {
            choice->Load();
        }
        for (PersistentBool* const boost :
             {&ActiveDoubleExp, &ActiveDoubleCoin, &ActiveDoubleExpMoney, &ActiveDoubleFever,
              &ActiveFriendlyCommand}) {
            boost->Load();
        }
        isEventChapterSelected = false;
        TempSelectedAllianceMember = nullptr;
    }

private:
    PersistentInt storyChapter{"LastSelectDungeonChapter", 1};
    int32_t eventChapter = -1;
    bool isEventChapterSelected = false;
};

}  // namespace ruvo
