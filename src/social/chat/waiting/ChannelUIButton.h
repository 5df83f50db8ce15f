#pragma once

#include "host/ui/Image.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// An icon button for a chat channel.
class ChannelUIButton : public UIButton {
public:
    void SetSelected(bool value) { SelectImage().GetNode().SetActive(value); }

    host::Image& MainImage() const { return *mainImage; }
    host::Image& SelectImage() const { return *selectionImage; }

private:
    host::Part<host::Image> mainImage{this, "Bg/IconContainer/Image"};
    host::Part<host::Image> selectionImage{this, "Bg/IconContainer/Image/Selected"};
};

}  // namespace ruvo
