#pragma once

#include <set>

#include "definitions/rows/Dungeons.h"
#include "ui/lists/VExpandGridView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The chapters that are open now, and their levels, which lead to the choice of a team.
class DungeonSelectLayer : public UIBaseView, public VExpandGridViewDelegate {
public:
    /// The chapter to begin with.
    static constexpr DataKey<int32_t> kOpenDungeon{"kOpenDungeon"};

    void OnCreated() override;
    void OnEnabled() override;
    void SetHolder(UIHolder* holder) override;
    void SetData(const Dictionary& data) override;
    void Show() override;
    void OnViewDidShow() override;

    void OnClickExpandView(VExpandGridView&, int idx, int inneridx) override;
    float ExpandViewInnerContentHeight(VExpandGridView&, int idx) override;
    int ExpandViewInnerContentCount(VExpandGridView&, int idx) override;
    int numberOfItems(VExpandGridView&) override { return static_cast<int>(chapters.size()); }
    VExpandableCell& ExepandViewDidCreateItem(VExpandGridView&, int idx) override;

private:
    /// Lists the chapters anew whenever an event begins or ends.
    host::Routine FollowEvents();
    void ListChapters();
    void ExpandSpacificDungeon();
    void Enter(const DungeonChapterData& chapter, const DungeonLevelData& level);

    std::vector<const DungeonChapterData*> chapters;
    /// Chapters that have come in since the list was made.
    std::set<int> showed;
    /// The chapter to open, or -1.
    int32_t openDungeonId = -1;

    Subscription back;
    host::Part<UIButton> btnBack{this, "BtnHome"};
    host::Part<VExpandGridView> list{this, "Border/UI_VerticalExpandView"};
};

}  // namespace ruvo
