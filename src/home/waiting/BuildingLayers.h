#pragma once

#include "host/ui/Image.h"
#include "ui/env/waiting/EnvObjectUiLayer.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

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

}  // namespace ruvo
