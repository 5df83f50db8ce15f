#pragma once

#include "creatures/GameCharacterBigIcon.h"
#include "creatures/model/Ruvo.h"
#include "host/objects/Part.h"
#include "host/ui/Canvas.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A card that shows a team member's portrait, level and nature.
class TeamCharPreview : public host::Component {
public:
    void OnCreated() override;

    void setRuvo(const Ruvo& ruvo);
    void ChangeView(Def::Nature nature, int32_t lv);
    void ChangeLv(int32_t lv);
    /// Shows or hides the warning that the creature has no life points left.
    void SetNoLpChar(bool hasNoLp);
    /// Shows the team member if `active` is true, or an empty slot if it is false.
    void SetActive(bool active);
    /// Sets whether the portrait is unloaded when the card is disabled.
    void SetClearOnDisable(bool value) { imgIcon->SetClearOnDisable(value); }

    UIButton& BtnChange() const { return *btnChange; }

private:
    void ShowWarning(std::string_view textKey, host::Color color);

    host::Part<UIButton> btnChange{this, ""};
    host::Part<UIText> txtWarning{this, "Border/TxtWarning"};
    host::Part<host::Node> emptySlotBackground{this, "Border/Free"};
    host::Part<host::Node> lockIcon{this, "Border/Lock"};
    host::Part<host::Node> levelBackground{this, "LvBg"};
    host::Part<UIText> txtLv{this, "LvBg/TxtLv"};
    host::Part<host::Image> imgNature{this, "Border/NatureBg/Icon"};
    host::Part<GameCharacterBigIcon> imgIcon{this, "Border/Thumbnail/Icon"};
    host::Part<host::Graphic> skewRawImage{this, "Border/Thumbnail"};
    host::Part<host::CanvasGroup> canvasGroupIcon{this, "Border/Thumbnail"};
};

}  // namespace ruvo
