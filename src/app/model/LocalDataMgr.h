#pragma once

#include <concepts>
#include <memory>

#include "base/Services.h"
#include "definitions/Formulas.h"
#include "host/device/Preferences.h"

namespace ruvo {

class AllianceProfile;

/// A value that the device keeps. Every change is saved at once.
template <class T>
    requires(std::same_as<T, int32_t> || std::same_as<T, bool> || std::same_as<T, float>)
class LocalValue {
public:
    /// Whether the value of the last run counts.
    enum class Start { Stored, Afresh };

    explicit LocalValue(const char* key, T missing = {}, Start start = Start::Stored)
        : key(key), missing(missing), start(start) {
        Load();
    }
    LocalValue(const LocalValue&) = delete;

    void Load() {
        value = missing;
        if (start == Start::Afresh) return;
        const auto& stored = Service<host::Preferences>();
        if constexpr (std::same_as<T, float>) {
            value = stored.GetFloat(key, missing);
        } else if constexpr (std::same_as<T, bool>) {
            value = stored.GetInt(key, missing) > 0;
        } else {
            value = stored.GetInt(key, missing);
        }
    }

    operator T() const { return value; }
    LocalValue& operator=(T changed) {
        value = changed;
        auto& stored = Service<host::Preferences>();
        if constexpr (std::same_as<T, float>) {
            stored.SetFloat(key, value);
        } else {
            stored.SetInt(key, value);
        }
        stored.Save();
        return *this;
    }

private:
    const char* const key;
    const T missing;
    const Start start;
    T value;
};

/// What the player has chosen on this device. Exists once.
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
    Bool ActiveDoubleExpMoney{"ActiveDoubleExpMoney", false, Bool::Start::Afresh};
    Bool ActiveDoubleFever{"ActiveDoubleFever", false, Bool::Start::Afresh};
    Bool ActiveFriendlyCommand{"ActiveFriendlyCommand", false, Bool::Start::Afresh};

    Int PlayerSortKey{"PLAYER_SORT_KEY"}, PlayerSortOrder{"PLAYER_SORT_ORDER"};
    Int AuctionSortKey{"AUCTION_SORT_KEY"}, AuctionSortOrder{"AUCTION_SORT_ORDER"};

    /// The member that the player manages. Only until the program ends.
    std::shared_ptr<AllianceProfile> TempSelectedAllianceMember;

    int32_t LastSelectedDungeonChapter() const {
        return isLastSelectedEvent ? eventChapter : storyChapter;
    }
    /// Chapters of events are only remembered until the program ends.
    void SetLastSelectedDungeonChapter(int32_t id) {
        isLastSelectedEvent = Def::IsEventChapter(id);
        if (isLastSelectedEvent) {
            eventChapter = id;
        } else {
            storyChapter = id;
        }
    }
    bool IsLastSelectedEvent() const { return isLastSelectedEvent; }

    /// Another account's choices count, once `ProfileManager` has exchanged what is stored. How the
    /// device sounds and looks stays.
    void LoadAccount() {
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
