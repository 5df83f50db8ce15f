#pragma once

#include "host/ui/Image.h"
#include "host/ui/Selectable.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A building's screen with nothing but the way back, which the scene knows.
class HomeBuildingLayer final : public UIBaseView {
private:
    host::Part<UIButton> btnClose{this, "BtnClose"};
};

/// Lets pictures and texts change with the toggle on its object.
class AdditionToggle final : public host::Component {
public:
    struct ToggleData {
        host::Ref<host::Graphic> targetGraphic;
        /// While it is off, and while it is on.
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
    /// Seen only while it is on.
    host::Ref<host::Node> effect;
    std::vector<ToggleData> data;

public:
    static constexpr auto fields =
        Fields(Field("effect", &AdditionToggle::effect), Field("data", &AdditionToggle::data));
};

}  // namespace ruvo
