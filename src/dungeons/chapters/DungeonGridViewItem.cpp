#include "dungeons/chapters/DungeonGridViewItem.h"

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/CCSpriteController.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/TimeTexts.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "host/objects/Templates.h"
#include "host/ui/Tweens.h"
#include "player/model/Player.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

namespace {

using State = SubDungeonGridViewItem::State;
constexpr auto story = Def::DungeonType::kDungeonStory;

constexpr float levelSpacing = 95, firstLevelOffset = 14;
/// The levels' x positions before they slide in, and after they have slid out.
constexpr float slideInStart = 1000, slideOutEnd = 1200;

const CompleteDungeonMgr& Progress() {
    return Me().CompleteDungeon();
}

/// Returns the level's title, with the drop rate for unlocked event levels that can drop an egg.
std::string GetLevelTitle(const DungeonLevelData& level, int levelIndex, State state) {
    const auto* const event = Service<StaticDataContainer>().GetDungeonEventData(level.chapter);
    if (event && state != State::Lock && event->type == Def::DungeonEventType::Collect) {
        const auto* const group = Progress().GetUnlockEventData(event->eventgroup);
        const bool isRewarded = std::ranges::any_of(
            event->rewards, [&](const auto& reward) { return reward.dungeonId == level.id; });
        if (group && isRewarded) {
            return Format(LanguageMgr::getText("mission/dungeonTitle/type/0"),
                          group->droprate * 100, levelIndex + 1);
        }
    }
    return Format(LanguageMgr::getText(Format("dungeon/level/type/{0}", level.nameType)),
                  levelIndex + 1);
}

}  // namespace

State Def::GetLevelState(const DungeonChapterData& chapter, const DungeonLevelData& level) {
    const CompleteDungeonMgr& progress = Progress();
    const auto& data = Service<StaticDataContainer>();
    const int32_t group = data.GetEventGroupByChapter(chapter.chapterId);
    if (group > 0 && !progress.IsEventChapterOpen(group, chapter.chapterId)) {
        return progress.WasEventChapterCompleted(group, chapter.chapterId) ? State::onceClear
                                                                           : State::Lock;
    }
    if (progress.Contain(story, level.id)) return State::Clear;
    const bool isNext = level.id == progress.LastDungeonId(story, level.chapter) + 1 ||
                        level.id == chapter.levels.front().id;
    return isNext ? State::Unclear : State::Lock;
}

void SubDungeonGridViewItem::SetData(std::string_view title, State state, int32_t mask) {
    txtNumber->SetText(Format("{0}.", index + 1));
    txtTitle->SetText(title);
    const bool isLocked = state == State::Lock;
    clear->SetActive(state == State::Clear || state == State::onceClear);
    imgLock->GetNode().SetActive(isLocked);
    const auto show = [&](host::Node& star, Def::RewardMask flag) {
        star.SetActive(!isLocked && HasFlag(static_cast<Def::RewardMask>(mask), flag));
    };
    show(*star1, Def::RewardMask::kFirstMissionClear);
    show(*star2, Def::RewardMask::kSecondRewardClear);
    show(*star3, Def::RewardMask::kThirdRewardClear);
    const bool isOpen = state == State::Unclear || state == State::Clear;
    background->SetSprite(Service<CCSpriteController>().getSpriteByName(
        isOpen ? "UI_DungeonSelect_Bar_Yellow" : "UI_DungeonSelect_Bar_Gray"));
}

float DungeonGridViewItem::GetContentHeight(const DungeonChapterData& chapter) {
    return static_cast<float>(chapter.levels.size()) * levelSpacing + firstLevelOffset;
}

void DungeonGridViewItem::OnFrame() {
    if (targetTimeStamp > 0) {
        txtTimeRemain->SetText(Def::GetTimeRemainLongFormat(targetTimeStamp, 2));
    }
}

void DungeonGridViewItem::reset() {
    ResetLevelPositions();
    VExpandableCell::reset();
}

SubDungeonGridViewItem& DungeonGridViewItem::Level(int levelIndex) {
    if (levelIndex < std::ssize(levelItems)) return *levelItems[levelIndex];
    auto& level =
        *host::CreateFromTemplate("Prefab/Cell/SubDungeonGridViewItem", &levelContainer->GetNode())
             .Get<SubDungeonGridViewItem>();
    level.GetNode().SetName(Format("SubDungeonGridViewItem{0}", levelIndex));
    level.SetIndex(levelIndex);
    Listen(level.Button().Clicked, [this, levelIndex] {
        if (Controller()) Controller()->OnClickExpandable(*this, GetIndex(), levelIndex);
    });
    levelItems.push_back(&level);
    return level;
}

void DungeonGridViewItem::setData(const DungeonChapterData& chapter) {
    textTitle->SetText(LanguageMgr::getText(Format("dungeon/chapter/{0}", chapter.chapterId)));
    rectTimeRemain->SetActive(chapter.uiShowTime);
    targetTimeStamp = chapter.uiShowTime ? chapter.endTime : -1;
    if (!chapter.levels.empty()) {
        const DungeonLevelData& firstLevel = chapter.levels.front();
        const auto sprite = Service<CCSpriteController>().getSpriteByName(
            Format("UI_DungeonSelect_D_{0}_{1}", firstLevel.backgroundId, firstLevel.bgImgIdx));
        if (sprite) imgBg->SetSprite(sprite);
    }

    count = static_cast<int>(chapter.levels.size());
    for (int i = 0; i < count; ++i) {
        const DungeonLevelData& data = chapter.levels[i];
        SubDungeonGridViewItem& level = Level(i);
        const State state = Def::GetLevelState(chapter, data);
        level.SetData(GetLevelTitle(data, i, state), state, Progress().GetResult(story, data.id));
        level.GetNode().SetActive(true);
    }
    for (int i = count; i < std::ssize(levelItems); ++i) levelItems[i]->GetNode().SetActive(false);
    levelLayout->SetPreferredHeight(GetContentHeight(chapter));
    levelContainer->SetSizeDelta({levelContainer->SizeDelta().x, GetContentHeight(chapter)});
    ResetLevelPositions();
}

void DungeonGridViewItem::OnShow(float delay) {
    for (host::Node* const part : {&*border, &*content}) {
        StopTweens(*part);
        part->transform.SetScale(Vector3(0));
        Play(host::Pause(*part, delay), ScaleTo(*part, Vector3(1), 0.3f));
    }
}

void DungeonGridViewItem::ResetLevelPositions() {
    for (int i = 0; i < count; ++i) {
        host::RectTransform& rect = levelItems[i]->Trans2D();
        StopTweens(rect);
        rect.SetAnchoredPosition(
            {slideInStart, -static_cast<float>(i) * levelSpacing - firstLevelOffset});
    }
}

void DungeonGridViewItem::Open() {
    ResetLevelPositions();
    VExpandableCell::Open();
}

void DungeonGridViewItem::OnContentOpenComplete() {
    // The animation of the last level invokes the callback. Without levels, it has to be called
    // here.
    if (count == 0) return OnContentOpenCompleteCallback();
    for (int i = 0; i < count; ++i) {
        host::RectTransform& rect = levelItems[i]->Trans2D();
        host::Tween slide = MoveX(rect, 0, static_cast<float>(i) * 0.1f + 0.1f);
        if (i + 1 == count) slide.Then([this] { OnContentOpenCompleteCallback(); });
        Play(host::Pause(rect, 0.05f).InRealTime(), slide.InRealTime());
    }
}

void DungeonGridViewItem::OnContentCloseStart() {
    for (int i = 0; i < count; ++i) {
        host::RectTransform& rect = levelItems[i]->Trans2D();
        StopTweens(rect);
        Play(MoveX(rect, slideOutEnd, static_cast<float>(count - i) * 0.1f + 0.1f).InRealTime());
    }
}

}  // namespace ruvo
