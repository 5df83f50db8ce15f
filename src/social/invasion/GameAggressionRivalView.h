#pragma once

#include "creatures/GameCharacterGridViewItemCell.h"
#include "host/ui/EventSystem.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

struct AggressiveData;

/// A clickable marker for an opponent on the invasion map.
class GameAggressionRivalView : public UIBaseView,
                                public host::PointerDownHandler,
                                public host::PointerUpHandler {
public:
    using Requires = std::tuple<host::RectTransform, host::CanvasGroup, UIButton>;

    void OnCreated() override;
    void OnPointerDown(const host::PointerPtr& pointer) override { Pressed(pointer); }
    void OnPointerUp(const host::PointerPtr& pointer) override { Released(pointer); }

    void SetContent(const AggressiveData& data);
    UIButton& Button() const { return *GetNode().Get<UIButton>(); }

    Event<const host::PointerPtr&> Pressed, Released;

private:
    void ResizeToFitNames();

    host::Ref<GameCharacterGridViewItemCell> playerIcon;
    host::Part<UIText> txtName{this, "ContentBg/Content/Top/Image/Text"};
    host::Part<UIText> txtGuildName{this, "ContentBg/Content/Bottom/Image/Text"};
    host::Part<UIText> txtTrophies{this, "Trophies/UIText"};
    host::Part<host::Image> trophyIcon{this, "Trophies/icon"};
    host::Part<host::RectTransform> rectIconLocator{this, "IconLocator"};
};

}  // namespace ruvo
