#pragma once

#include "host/ui/Image.h"
#include "ui/env/waiting/EnvObjectUiLayer.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

class CastleLayer final : public EnvObjectUiLayer {};

/// The laboratory screen, with buttons for breeding and hatching.
class LaboratoryLayer final : public EnvObjectUiLayer {
public:
    void OnCreated() override;

private:
    host::Part<UIButton> btnCouple{this, "BtnCouple"};
    host::Part<UIButton> btnHatch{this, "BtnHatch"};
};

/// Displays the number of unread messages on the chat button.
class HomeBottomBar final : public host::Component {
public:
    void OnStarted() override;

private:
    void Refresh();

    host::Part<UIText> txtChat{this, "Bg/Buttons/BtnChating/Count"};
};

/// Displays a count as a row of filled and empty icons.
class HomePVPCount final : public host::Component {
public:
    void OnCreated() override;
    void SetCount(int32_t count);

private:
    host::Part<host::Node> starGroup{this, "PVPCount"};
    std::vector<host::Image*> imgStars;
    host::SpritePtr spriteFill, spriteEmpty;

public:
    static constexpr auto fields = Fields(Field("spriteFill", &HomePVPCount::spriteFill),
                                          Field("spriteEmpty", &HomePVPCount::spriteEmpty));
};

}  // namespace ruvo
