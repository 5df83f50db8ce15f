#pragma once

#include <functional>

#include "host/motion/Animator.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// The countdown before ball input is enabled.
class BattleUIReadyCounter final : public host::Component {
public:
    void OnCreated() override { Hide(); }
    void OnMessage(std::string_view message, const std::any& argument) override;

    void Show();
    void Hide() { GetNode().SetActive(false); }
    /// Shows or hides the overlay that dims the battle behind the countdown.
    void ActiveBG(bool active);
    /// Called by an animation event when the countdown ends.
    void OnAnimationEnd();

    std::function<void()> OnEndAnimation;

private:
    host::Part<host::Image> bg{this, ""};
    host::Part<host::Animator> animator{this, ""};
};

}  // namespace ruvo
