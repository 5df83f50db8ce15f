#pragma once

#include "host/ui/Image.h"
#include "host/ui/Selectable.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A building screen whose only control is a close button.
class HomeBuildingLayer final : public UIBaseView {
private:
    host::Part<UIButton> btnClose{this, "BtnClose"};
};

/// Sets the colours and sprites of other graphics based on the state of its toggle.
class AdditionToggle final : public host::Component {
public:
    struct ToggleData {
        host::Ref<host::Graphic> targetGraphic;
        /// The colours and sprites to apply while the toggle is off (`normalCol`, `normalSpr`) or
        /// on (`activeColor`, `activeSprite`).
        host::Color normalCol, activeColor;
        host::SpritePtr normalSpr, activeSprite;

        static constexpr auto fields = Fields(
            Field("targetGraphic", &ToggleData::targetGraphic),
            Field("normalCol", &ToggleData::normalCol), Field("col", &ToggleData::activeColor),
            Field("normalSpr", &ToggleData::normalSpr), Field("spr", &ToggleData::activeSprite));
    };

    void OnCreated() override;
    void OnStarted() override { UpdateView(tg->IsOn()); }
    void UpdateView(bool isOn);

private:
    host::Part<host::Toggle> tg{this, ""};
    /// An optional object that is only visible while the toggle is on.
    host::Ref<host::Node> effect;
    std::vector<ToggleData> data;

public:
    static constexpr auto fields =
        Fields(Field("effect", &AdditionToggle::effect), Field("data", &AdditionToggle::data));
};

}  // namespace ruvo
