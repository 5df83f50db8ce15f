#pragma once

#include "ui/screens/UIButton.h"

namespace ruvo {

/// Makes its button wait for a battle with the next player who wants one, too.
class DuelButton final : public host::Component {
public:
    void OnCreated() override;

private:
    void WaitForRival(bool value);

    host::Part<UIButton> button{this, ""};
    bool isWaitingForRival = false;
};

}  // namespace ruvo
