#pragma once

#include <set>

#include "definitions/rows/Dungeons.h"
#include "ui/lists/VExpandGridView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The dungeon level selection screen. Lists the currently open chapters.
class DungeonSelectLayer : public UIBaseView, public VExpandGridViewDelegate {
public:
    /// Key for the ID of the chapter to expand when the screen opens.
    static constexpr DataKey<int32_t> kOpenDungeon{"kOpenDungeon"};

    void OnCreated() override;
    void OnEnabled() override;
    void SetHolder(UIHolder* holder) override;
    void SetData(const Dictionary& data) override;
    void Show() override;
    void OnViewDidShow() override;

    void OnClickExpandView(VExpandGridView&, int idx, int levelIndex) override;
    float ExpandViewInnerContentHeight(VExpandGridView&, int idx) override;
    int ExpandViewInnerContentCount(VExpandGridView&, int idx) override;
    int numberOfItems(VExpandGridView&) override { return static_cast<int>(chapters.size()); }
    VExpandableCell& ExepandViewDidCreateItem(VExpandGridView&, int idx) override;

private:
    /// Reloads the chapter list whenever a chapter opens or closes.
    host::Coroutine WatchChapterSchedule();
    void ReloadChapters();
    void ExpandSpacificDungeon();
    void OpenLevel(const DungeonChapterData& chapter, const DungeonLevelData& level);

    std::vector<const DungeonChapterData*> chapters;
    /// Indices of the chapters whose entrance animation has already played.
    std::set<int> showed;
    /// The ID of the chapter to expand, or -1 if none.
    int32_t openDungeonId = -1;

    Subscription back;
    host::Part<UIButton> btnBack{this, "BtnHome"};
    host::Part<VExpandGridView> list{this, "Border/UI_VerticalExpandView"};
};

}  // namespace ruvo
