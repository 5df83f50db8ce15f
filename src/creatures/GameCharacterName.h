#pragma once

#include "creatures/model/Ruvo.h"
#include "host/ui/Image.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// Displays a creature's nature, name and album number.
class GameCharacterName : public UIBaseView {
public:
    void setRuvo(const Ruvo& ruvo, bool showNum);

private:
    host::Part<UIText> txtName{this, "txtName"};
    host::Part<UIText> txtNumber{this, "txtNum"};
    host::Part<host::Image> imgNature{this, "Image"};
};

}  // namespace ruvo
