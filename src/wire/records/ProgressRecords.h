#pragma once

#include "wire/WireTypes.h"

/// How far a player is in the dungeons.
namespace ruvo {

/// The results of dungeons with consecutive ids.
struct MPDungeonFormat {
    /// The id of the first.
    int32_t offset = 0;
    NullableList<int32_t> dungeons;

    static constexpr auto fields = Slots(Field("offset", &MPDungeonFormat::offset),
                                         Field("dungeons", &MPDungeonFormat::dungeons));
};

/// A group of event dungeons that is open.
struct MPConditionalDungeonData {
    int32_t eventGroupId = 0;
    float droprate = 0;
    NullableList<int32_t> openChapterIds, onceClearedChapterID;

    static constexpr auto fields =
        Fields(Field("eventId", &MPConditionalDungeonData::eventGroupId),
               Field("dropRate", &MPConditionalDungeonData::droprate),
               Field("openedChapterIds", &MPConditionalDungeonData::openChapterIds),
               Field("onceClearChapterIds", &MPConditionalDungeonData::onceClearedChapterID));
};

struct MPConditionalDungeonUpdateData {
    NullableList<MPConditionalDungeonData> update;

    static constexpr auto fields =
        Fields(Field("dungeon", &MPConditionalDungeonUpdateData::update));
};

using ProgressRecords =
    WireTypes<MPDungeonFormat, MPConditionalDungeonData, MPConditionalDungeonUpdateData>;

}  // namespace ruvo
