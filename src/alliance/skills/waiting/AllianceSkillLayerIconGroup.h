#pragma once

#include <array>
#include <functional>

#include "definitions/def/Social.h"
#include "host/ui/Image.h"
#include "ui/lists/LoopView.h"
#include "ui/lists/waiting/DropAreas.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A strip of the alliance's skills with no end, of which three pictures are seen. The one in the
/// middle is large. A finger moves it by one.
class AllianceSkillLayerIconGroup : public host::Component {
public:
    void OnCreated() override;
    void OnDestroyed() override { tween.Stop(); }

    /// Puts a skill into the middle.
    void Init(Def::AllianceSkillType type);
    /// Glides by some pictures, at most one.
    void MoveIndex(int c);

    /// Gets the skill in the middle after every glide.
    std::function<void(Def::AllianceSkillType)> onChangeDisplay;

private:
    void OnDragginIcon(Vector2 position, DragDropArea::EventType type);
    void MoveAll(float distance);
    /// Puts a picture that has left at one end back in at the other.
    void WrapAround(int image);
    void RefreshIcons();

    host::Part<host::Node> iconGroup{this, "Icons"};
    host::Part<DragDropArea> scrollArea{this, "ScrollArea"};
    host::Part<UIButton> btnL{this, "BtnL"};
    host::Part<UIButton> btnR{this, "BtnR"};
    std::array<host::Ref<host::Image>, 3> icons;
    /// Which skill each picture shows, counted from 0.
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

/// The same as an endless carousel, which a finger can spin.
class AllianceSkillLayerIconGroupv2 : public host::Component, public ILoopViewDelegate {
public:
    void OnCreated() override;

    void Init(Def::AllianceSkillType type);
    void MoveIndex(int c) { loopView->ScrollToIdx(loopView->MidIdx() - c); }

    void OnCellMove(LoopView&, LoopViewItem& cell) override;
    LoopViewItem& OnCellCreate(LoopView& view, int dataIdx) override;
    int GetTotalCell() override;
    void OnScrollEnd(LoopView& view) override;

    std::function<void(Def::AllianceSkillType)> onChangeDisplay;

private:
    host::Part<LoopView> loopView{this, ""};
};

}  // namespace ruvo
