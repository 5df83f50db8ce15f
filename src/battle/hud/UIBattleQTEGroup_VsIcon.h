#pragma once

#include "creatures/GameCharacterBigIcon.h"
#include "host/objects/Part.h"

namespace ruvo {

/// One side's portrait in `UIBattleQTEGroup`.
class UIBattleQTEGroup_VsIcon final : public host::Component {
public:
    void OnCreated() override;

    void SetIcon(int32_t speciesId);
    void ActiveShake(bool isActive);
    /// Moves the portrait to its original position if `isOrigin` is true, otherwise slides it to
    /// `iconEndPos`.
    void UpdateIconPosition(bool isOrigin);

    host::RectTransform& rectTransform() const { return *rect; }

private:
    Vector2 iconEndPos{0};
    Vector2 iconOriginalPos{0};
    /// The portrait's original transform, before species-specific adjustments.
    RuvoUiDisplay originalIcon;

    host::Part<host::RectTransform> rect{this, ""};
    host::Part<host::RectTransform> content{this, "Content_Shake"};
    host::Part<host::RectTransform> iconLocator{this, "Content_Shake/Mask/IconLocator"};
    host::Part<GameCharacterBigIcon> icon{this, "Content_Shake/Mask/IconLocator/imgIcon"};

public:
    static constexpr auto fields =
        Fields(Field("iconEndPos", &UIBattleQTEGroup_VsIcon::iconEndPos));
};

}  // namespace ruvo
