#include "practice-server/EventSchedule.h"

#include <vector>

#include "base/Json.h"
#include "definitions/Formulas.h"

namespace ruvo::practice {

namespace {

constexpr int64_t secondsPerWeek = 7 * 24 * 3600;

/// Returns whether a news page links to the chapter. The second element of the link's `extras` is
/// the chapter ID.
bool LinksToChapter(const Json& page, const Json& chapter) {
    const Json extras = page.value(Json::json_pointer("/executeEvent/extras"), Json::array());
    return extras.size() > 1 && extras[1] == std::to_string(chapter["ChapterID"].get<int32_t>());
}

/// Schedules the chapter's news pages for the time when the chapter is open.
void ScheduleNews(Json& tables, const Json& chapter) {
    const auto pages = tables.find("newsData");
    if (pages == tables.end()) return;
    for (Json& page : *pages) {
        if (!LinksToChapter(page, chapter)) continue;
        page["startDate"] = chapter["startTime"];
        // `endDate` is inclusive, `endTime` is exclusive.
        page["endDate"] = chapter["endTime"].get<int64_t>() - 1;
    }
}

}  // namespace

int64_t GetEventWeek(int64_t now) {
    return now / secondsPerWeek;
}

int64_t GetNextEventStart(int64_t now) {
    return (GetEventWeek(now) + 1) * secondsPerWeek;
}

std::string AddEventSchedule(std::string_view tablesJson, int64_t now) {
    Json json = ParseJson(tablesJson, "data.json~");
    if (!json.contains("dungeonChapterData")) return std::string(tablesJson);
    std::vector<Json*> events;
    for (Json& chapter : json["dungeonChapterData"]) {
        if (Def::IsEventChapter(chapter.value("ChapterID", 0))) events.push_back(&chapter);
    }
    const auto count = static_cast<int64_t>(events.size());
    const int64_t thisWeek = GetEventWeek(now);
    for (int64_t i = 0; i < count; ++i) {
        const int64_t weeksUntilStart = (i + count - thisWeek % count) % count;
        Json& chapter = *events[static_cast<std::size_t>(i)];
        chapter["startTime"] = (thisWeek + weeksUntilStart) * secondsPerWeek;
        chapter["endTime"] = (thisWeek + weeksUntilStart + 1) * secondsPerWeek;
        chapter["uiShowTime"] = true;
        ScheduleNews(json, chapter);
    }
    return json.dump();
}

}  // namespace ruvo::practice
