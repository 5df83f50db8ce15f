#pragma once

#include "creatures/GameCharacterBigIcon.h"
#include "creatures/model/Ruvo.h"
#include "host/objects/Part.h"
#include "host/ui/Canvas.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A team member's card, with a portrait, the level and the nature.
class TeamCharPreview : public host::Component {
public:
    void OnCreated() override;

    void setRuvo(const Ruvo& ruvo);
    void ChangeView(Def::Nature nature, int32_t lv);
    void ChangeLv(int32_t lv);
    /// If true, shows a warning that the creature has no life points.
    void SetNoLpChar(bool b);
    /// If false, shows a free slot.
    void SetActive(bool active);
    /// See `GameCharacterBigIcon::ClearOnDisable`.
    void SetClearOnDisable(bool b) { imgIcon->SetClearOnDisable(b); }

    UIButton& BtnChange() const { return *btnChange; }

private:
    void ShowWarning(std::string_view key, host::Color color);

    host::Part<UIButton> btnChange{this, ""};
    host::Part<UIText> txtWarning{this, "Border/TxtWarning"};
    /// The background of a free slot.
    host::Part<host::Node> freeSlot{this, "Border/Free"};
    host::Part<host::Node> lock{this, "Border/Lock"};
    host::Part<host::Node> lvBg{this, "LvBg"};
    host::Part<UIText> txtLv{this, "LvBg/TxtLv"};
    host::Part<host::Image> imgNature{this, "Border/NatureBg/Icon"};
    host::Part<GameCharacterBigIcon> imgIcon{this, "Border/Thumbnail/Icon"};
    host::Part<host::Graphic> skewRawImage{this, "Border/Thumbnail"};
    host::Part<host::CanvasGroup> canvasGroupIcon{this, "Border/Thumbnail"};
};

}  // namespace ruvo
