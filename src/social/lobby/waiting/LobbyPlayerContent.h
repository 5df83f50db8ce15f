#pragma once

#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// Displays a line of text about a player in the lobby.
class LobbyPlayerContent : public UIBaseView {
public:
    void setContent(std::string_view text) { contentText->SetText(text); }

private:
    host::Part<UIText> contentText{this, "Text"};
};

}  // namespace ruvo
