#pragma once

#include "creatures/GameCharacterBigIcon.h"
#include "host/objects/Part.h"

namespace ruvo {

/// The portrait of one side in `UIBattleQTEGroup`.
class UIBattleQTEGroup_VsIcon final : public host::Component {
public:
    void OnCreated() override;

    void SetIcon(int32_t pid);
    void ActiveShake(bool b);
    /// Moves the portrait to its original position if `isOrigin` is true. Otherwise, slides it to
    /// `iconEndPos`.
    void SetIconPos(bool isOrigin);

    host::RectTransform& rectTransform() const { return *rect; }

private:
    Vector2 iconEndPos{0};
    Vector2 iconOriginalPos{0};
    /// The portrait's original transform. Each species applies its own adjustments to it.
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
