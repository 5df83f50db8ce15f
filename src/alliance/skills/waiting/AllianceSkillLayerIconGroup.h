#pragma once

#include <array>
#include <functional>

#include "definitions/def/Social.h"
#include "host/ui/Image.h"
#include "ui/lists/LoopView.h"
#include "ui/lists/waiting/DropAreas.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// An infinite carousel of alliance skills. Three skills are visible at a time.
class AllianceSkillLayerIconGroup : public host::Component {
public:
    void OnCreated() override;
    void OnDestroyed() override { tween.Stop(); }

    /// Centres the carousel on a skill.
    void Init(Def::AllianceSkillType type);
    /// Scrolls to the previous (-1) or next (1) skill. Pass 0 to snap back to the current skill.
    void MoveIndex(int step);

    /// Called with the centred skill when a scroll animation ends.
    std::function<void(Def::AllianceSkillType)> onChangeDisplay;

private:
    void OnDragginIcon(Vector2 position, DragDropArea::EventType type);
    void MoveIcons(float distance);
    /// Moves an icon that has scrolled out of view to the opposite end of the carousel.
    void WrapIcon(int image);
    void RefreshIcons();

    host::Part<host::Node> iconGroup{this, "Icons"};
    host::Part<DragDropArea> scrollArea{this, "ScrollArea"};
    host::Part<UIButton> btnL{this, "BtnL"};
    host::Part<UIButton> btnR{this, "BtnR"};
    std::array<host::Ref<host::Image>, 3> icons;
    /// The 0-based index of the skill shown by each icon.
    std::array<int, 3> iconTypeIdx{};
    int midIconTypeIdx = 1;
    Vector2 startPos{0}, lastMove{0};
    float totalMovedPrecent = 0;
    host::TweenHandle tween;
};

class AllianceSkillLayerLoopViewItem : public LoopViewItem {
public:
    void SetIconSprite(host::SpritePtr sprite) { imgIcon->SetSprite(std::move(sprite)); }
    host::Image& GetIcon() const { return *imgIcon; }

private:
    host::Part<host::Image> imgIcon{this, "Image"};
};

/// A free-scrolling variant of the skill carousel.
class AllianceSkillLayerIconGroupv2 : public host::Component, public ILoopViewDelegate {
public:
    void OnCreated() override;

    void Init(Def::AllianceSkillType type);
    void MoveIndex(int step) { loopView->ScrollToIdx(loopView->MidIdx() - step); }

    void OnCellMove(LoopView&, LoopViewItem& cell) override;
    LoopViewItem& OnCellCreate(LoopView& view, int dataIdx) override;
    int GetTotalCell() override;
    void OnScrollEnd(LoopView& view) override;

    std::function<void(Def::AllianceSkillType)> onChangeDisplay;

private:
    host::Part<LoopView> loopView{this, ""};
};

}  // namespace ruvo
