#include "dungeons/chapters/DungeonSelectLayer.h"

#include <algorithm>
#include <limits>

#include "app/model/LocalDataMgr.h"
#include "base/Services.h"
#include "definitions/ServerTime.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "dungeons/chapters/DungeonGridViewItem.h"
#include "dungeons/chapters/TeamSelectLayer.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "player/model/Player.h"
#include "player/model/ProfileManager.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

namespace {

std::vector<const DungeonChapterData*> FindOpenChapters() {
    const auto& data = Service<StaticDataContainer>();
    const CompleteDungeonMgr& progress = Me().CompleteDungeon();
    std::vector<const DungeonChapterData*> open;
    for (const auto& [id, chapter] : data.GetDungeonChapterData()) {
        const int32_t group = data.GetEventGroupByChapter(id);
        const bool isUnlocked = group < 1 || progress.IsEventChapterOpen(group, id);
        if (isUnlocked && data.DungeonFilter(*chapter)) open.push_back(chapter);
    }
    return open;
}

/// Returns the server time at which the next chapter starts or ends, in Unix seconds.
int64_t FindNextChapterChange() {
    const int64_t now = Service<ServerTime>().NowTicks();
    int64_t next = std::numeric_limits<int64_t>::max();
    for (const auto& [id, chapter] : Service<StaticDataContainer>().GetDungeonChapterData()) {
        for (const int64_t change : {chapter->startTime, chapter->endTime}) {
            if (change > now) next = std::min(next, change);
        }
    }
    return next;
}

}  // namespace

void DungeonSelectLayer::OnCreated() {
    UIBaseView::OnCreated();
    list->SetDelegate(this);
}

void DungeonSelectLayer::OnEnabled() {
    Start(WatchChapterSchedule());
}

host::Coroutine DungeonSelectLayer::WatchChapterSchedule() {
    while (true) {
        const int64_t nextChange = FindNextChapterChange();
        co_await host::Until(
            [nextChange] { return Service<ServerTime>().NowTicks() >= nextChange; });
        if (FindOpenChapters() == chapters) continue;
        // Keeps the expanded chapter open, since the player may be about to choose a level.
        const DungeonChapterData* open = nullptr;
        for (int i = 0; i < std::ssize(chapters); ++i) {
            if (list->IsExpanded(i)) open = chapters[static_cast<std::size_t>(i)];
        }
        ReloadChapters();
        if (std::ranges::count(chapters, open) == 0) continue;
        openDungeonId = open->chapterId;
        ExpandSpacificDungeon();
    }
}

void DungeonSelectLayer::SetHolder(UIHolder* holder) {
    UIBaseView::SetHolder(holder);
    // The bottom screen of the stack has a home button instead of a back button. `GameHomeScene`
    // finds the button by its name.
    const bool isFirst = !holder || holder->isLast();
    btnBack->GetNode().SetName(isFirst ? "BtnHome" : "BtnCloseLayer");
    back = {};
    if (!isFirst) {
        back = btnBack->Clicked.Subscribe([this] { Holder()->Back(); });
    }
}

void DungeonSelectLayer::SetData(const Dictionary& data) {
    openDungeonId = data.Get(kOpenDungeon).value_or(-1);
    // Scrolls to the top, unless a chapter is about to be expanded.
    if (openDungeonId == -1) list->ScrollToIdx(0);
}

void DungeonSelectLayer::Show() {
    UIBaseView::Show();
    ReloadChapters();
}

void DungeonSelectLayer::ReloadChapters() {
    chapters = FindOpenChapters();
    showed.clear();
    list->ReloadData(true);
}

void DungeonSelectLayer::OnViewDidShow() {
    if (!Service<TutorialMgr>().IsFinish()) {
        Start([]() -> host::Coroutine {
            co_await host::EndOfFrame();
            Service<TutorialMgr>().ResumeTutorial(TutorialMgr::FinishBattleResult);
        }());
    }
    if (openDungeonId != -1) ExpandSpacificDungeon();
}

void DungeonSelectLayer::ExpandSpacificDungeon() {
    if (chapters.empty()) return;
    const auto found = std::ranges::find(chapters, openDungeonId, &DungeonChapterData::chapterId);
    const int idx = found == chapters.end() ? 0 : static_cast<int>(found - chapters.begin());
    openDungeonId = -1;
    list->ScrollToIdx(idx);
    Start([](VExpandGridView& list, int idx) -> host::Coroutine {
        // Cells outside the visible area don't exist until the list has scrolled to them.
        co_await host::Until([&list, idx] { return list.GetCell(idx) != nullptr; });
        if (!list.IsExpanded(idx)) list.OnClickExpandable(*list.GetCell(idx), idx, -1);
    }(*list, idx));
}

void DungeonSelectLayer::OnClickExpandView(VExpandGridView&, int idx, int levelIndex) {
    if (levelIndex == -1) return list->ScrollToIdx(idx);
    const DungeonChapterData& chapter = *chapters.at(static_cast<std::size_t>(idx));
    OpenLevel(chapter, chapter.levels.at(static_cast<std::size_t>(levelIndex)));
}

float DungeonSelectLayer::ExpandViewInnerContentHeight(VExpandGridView&, int idx) {
    return DungeonGridViewItem::GetContentHeight(*chapters.at(static_cast<std::size_t>(idx)));
}

int DungeonSelectLayer::ExpandViewInnerContentCount(VExpandGridView&, int idx) {
    return static_cast<int>(chapters.at(static_cast<std::size_t>(idx))->levels.size());
}

VExpandableCell& DungeonSelectLayer::ExepandViewDidCreateItem(VExpandGridView&, int idx) {
    auto& cell = list->AcquireCell<DungeonGridViewItem>("Prefab/Cell/DungeonGridViewItem");
    if (idx >= numberOfItems(*list)) return cell;
    cell.setData(*chapters[static_cast<std::size_t>(idx)]);
    if (showed.insert(idx).second) cell.OnShow(static_cast<float>(idx % 6) * 0.1f + 0.3f);
    return cell;
}

void DungeonSelectLayer::OpenLevel(const DungeonChapterData& chapter,
                                   const DungeonLevelData& level) {
    if (Def::GetLevelState(chapter, level) == SubDungeonGridViewItem::State::Lock) return;
    auto& local = LocalDataMgr::Instance();
    local.SetLastSelectedDungeonChapter(level.chapter);
    local.LastSelectDungeonId = level.id;
    Holder()->Push(Def::TeamSelectLayer, {{TeamSelectLayer::kSelectedLevel, &level}});
}

}  // namespace ruvo
