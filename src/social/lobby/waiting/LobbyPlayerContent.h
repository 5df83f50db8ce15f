#pragma once

#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// A line of text about a player in the lobby.
class LobbyPlayerContent : public UIBaseView {
public:
    void setContent(std::string_view text) { txt->SetText(text); }

private:
    host::Part<UIText> txt{this, "Text"};
};

}  // namespace ruvo
