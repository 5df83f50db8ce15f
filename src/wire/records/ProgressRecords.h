#pragma once

#include "wire/WireTypes.h"

/// Record types for server messages about the player's progress in dungeons.
namespace ruvo {

/// The player's results for a range of dungeons with consecutive IDs. `offset` is the first ID.
struct MPDungeonFormat {
    int32_t offset = 0;
    NullableList<int32_t> dungeons;

    static constexpr auto fields = PositionalFields(Field("offset", &MPDungeonFormat::offset),
                                                    Field("dungeons", &MPDungeonFormat::dungeons));
};

/// A currently open group of event dungeons.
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
