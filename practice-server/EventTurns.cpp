#include "practice-server/EventTurns.h"

#include <vector>

#include "base/Json.h"
#include "definitions/Formulas.h"

namespace ruvo::practice {

namespace {

constexpr int64_t week = 7 * 24 * 3600;

/// Whether a news page leads to the chapter. It names it behind the screen.
bool IsAbout(const Json& page, const Json& chapter) {
    const Json extras = page.value(Json::json_pointer("/executeEvent/extras"), Json::array());
    return extras.size() > 1 && extras[1] == std::to_string(chapter["ChapterID"].get<int32_t>());
}

/// Shows the news pages about a chapter while that is open.
void Announce(Json& tables, const Json& chapter) {
    const auto pages = tables.find("newsData");
    if (pages == tables.end()) return;
    for (Json& page : *pages) {
        if (!IsAbout(page, chapter)) continue;
        page["startDate"] = chapter["startTime"];
        // That second is part of the time, but not of the chapter's.
        page["endDate"] = chapter["endTime"].get<int64_t>() - 1;
    }
}

}  // namespace

int64_t EventTurn(int64_t now) {
    return now / week;
}

int64_t NextEventTurn(int64_t now) {
    return (EventTurn(now) + 1) * week;
}

std::string WithEventTurns(std::string_view tables, int64_t now) {
    Json json = ParseJson(tables, "data.json~");
    if (!json.contains("dungeonChapterData")) return std::string(tables);
    std::vector<Json*> events;
    for (Json& chapter : json["dungeonChapterData"]) {
        if (Def::IsEventChapter(chapter.value("ChapterID", 0))) events.push_back(&chapter);
    }
    const auto count = static_cast<int64_t>(events.size());
    const int64_t thisWeek = EventTurn(now);
    for (int64_t i = 0; i < count; ++i) {
        const int64_t wait = (i + count - thisWeek % count) % count;
        Json& chapter = *events[static_cast<std::size_t>(i)];
        chapter["startTime"] = (thisWeek + wait) * week;
        chapter["endTime"] = (thisWeek + wait + 1) * week;
        chapter["uiShowTime"] = true;
        Announce(json, chapter);
    }
    return json.dump();
}

}  // namespace ruvo::practice
