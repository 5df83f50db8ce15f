#pragma once

#include "alliance/model/AllianceInfo.h"
#include "host/objects/Part.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// The page for creating an alliance, with a form and a coat of arms editor.
class AllianceCreateGroupLayer : public UIBaseView {
public:
    static constexpr DataKey<CoatOfArms> kEditedCoat{"kEditedCoat"};

    void SetData(const Dictionary& data) override;
    void Show() override;

private:
    host::Part<UIHolder> subUi{this, "SubUI"};
};

}  // namespace ruvo
