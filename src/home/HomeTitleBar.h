#pragma once

#include "alliance/coat/AllianceCoatObject.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// The title bar with the player's name and title, and the alliance's coat of arms.
class HomeTitleBar final : public host::Component, public host::SizeHandler {
public:
    void OnCreated() override;
    void OnStarted() override { refreshProfile(); }
    void OnSizeChanged() override { FitName(); }

    void refreshProfile();

private:
    void FitName();

    host::Part<host::RectTransform> playerGroup{this, "PlayerGroup"};
    host::Part<host::RectTransform> balances{this, "CommonCurrencyGroup"};
    host::Part<UIText> txtPlayerTitle{this, "PlayerGroup/TitleBg/txtPlayerTitle"};
    host::Part<UIText> txtName{this, "PlayerGroup/TitleBg/NameBg/txtName"};
    host::Part<host::Node> defaultPlayerIcon{this, "PlayerGroup/Image"};
    host::Part<host::RectTransform> alliancePlayerIcon{this, "PlayerGroup/AllianceCoat"};
    host::Ref<AllianceCoatObject> coat;
};

}  // namespace ruvo
