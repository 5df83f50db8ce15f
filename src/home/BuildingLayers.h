#pragma once

#include "host/ui/Image.h"
#include "ui/env/EnvObjectUiLayer.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A building's screen with nothing but the way back, which the scene knows.
class HomeBuildingLayer final : public UIBaseView {
private:
    host::Part<UIButton> btnClose{this, "BtnClose"};
};

class CastleLayer final : public EnvObjectUiLayer {};

/// Leads to breeding and to the nests.
class LaboratoryLayer final : public EnvObjectUiLayer {
public:
    void OnCreated() override;

private:
    host::Part<UIButton> btnCouple{this, "BtnCouple"};
    host::Part<UIButton> btnHatch{this, "BtnHatch"};
};

/// The way to the chat, with the number of unread lines.
class HomeBottomBar final : public host::Component {
public:
    void OnStarted() override;

private:
    void Refresh();

    host::Part<UIText> txtChat{this, "Bg/Buttons/BtnChating/Count"};
};

/// Shows a count as full and empty places.
class HomePVPCount final : public host::Component {
public:
    void OnCreated() override;
    void SetCount(int32_t count);

private:
    host::Part<host::Node> places{this, "PVPCount"};
    std::vector<host::Image*> imgStars;
    host::SpritePtr spriteFill, spriteEmpty;

public:
    static constexpr auto fields = Fields(Field("spriteFill", &HomePVPCount::spriteFill),
                                          Field("spriteEmpty", &HomePVPCount::spriteEmpty));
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
