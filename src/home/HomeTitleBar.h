#pragma once

#include "alliance/coat/AllianceCoatObject.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// Displays the player's name, title and alliance coat of arms.
class HomeTitleBar final : public host::Component, public host::ResizeHandler {
public:
    void OnCreated() override;
    void OnStarted() override { refreshProfile(); }
    void OnSizeChanged() override { UpdateNameWidth(); }

    void refreshProfile();

private:
    void UpdateNameWidth();

    host::Part<host::RectTransform> playerGroup{this, "PlayerGroup"};
    host::Part<host::RectTransform> currencyGroup{this, "CommonCurrencyGroup"};
    host::Part<UIText> txtPlayerTitle{this, "PlayerGroup/TitleBg/txtPlayerTitle"};
    host::Part<UIText> txtName{this, "PlayerGroup/TitleBg/NameBg/txtName"};
    host::Part<host::Node> defaultPlayerIcon{this, "PlayerGroup/Image"};
    host::Part<host::RectTransform> alliancePlayerIcon{this, "PlayerGroup/AllianceCoat"};
    host::Ref<AllianceCoatObject> coat;
};

}  // namespace ruvo
