#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// An icon in the action queue.
class BattleUIActionQCharIcon final : public host::Component {
public:
    void SetIsEnemy(bool isEnemy) { border->SetColor(isEnemy ? enemyCol : playerCol); }
    void SetRuvo(int32_t speciesId);
    void UseFeverIcon();
    void ScaleChange(float scale) { GetNode().transform.SetScale(Vector3(scale)); }

    host::RectTransform& rectTran() const { return *rect; }

private:
    host::Color playerCol, enemyCol;

    host::Part<host::RectTransform> rect{this, ""};
    host::Part<host::Image> border{this, "BG"};
    host::Part<host::Node> mask{this, "mask"};
    host::Part<host::Image> icon{this, "mask/Image"};
    host::Part<host::Image> iconFever{this, "imgFever"};

public:
    static constexpr auto fields = Fields(Field("playerCol", &BattleUIActionQCharIcon::playerCol),
                                          Field("enemyCol", &BattleUIActionQCharIcon::enemyCol));
};

}  // namespace ruvo
