#pragma once

#include "host/ui/Image.h"
#include "host/ui/Selectable.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A building screen with only a close button.
class HomeBuildingLayer final : public UIBaseView {
private:
    host::Part<UIButton> btnClose{this, "BtnClose"};
};

/// A component that updates the colours and sprites of other graphics when its toggle changes.
class AdditionToggle final : public host::Component {
public:
    struct ToggleData {
        host::Ref<host::Graphic> targetGraphic;
        /// `normalCol` and `normalSpr` apply while the toggle is off, `col` and `spr` while it is
        /// on.
        host::Color normalCol, col;
        host::SpritePtr normalSpr, spr;

        static constexpr auto fields =
            Fields(Field("targetGraphic", &ToggleData::targetGraphic),
                   Field("normalCol", &ToggleData::normalCol), Field("col", &ToggleData::col),
                   Field("normalSpr", &ToggleData::normalSpr), Field("spr", &ToggleData::spr));
    };

    void OnCreated() override;
    void OnStarted() override { UpdateView(tg->IsOn()); }
    void UpdateView(bool on);

private:
    host::Part<host::Toggle> tg{this, ""};
    /// Only visible while the toggle is on.
    host::Ref<host::Node> effect;
    std::vector<ToggleData> data;

public:
    static constexpr auto fields =
        Fields(Field("effect", &AdditionToggle::effect), Field("data", &AdditionToggle::data));
};

}  // namespace ruvo
