#pragma once

#include <functional>

#include "host/motion/Animator.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// Counts down before balls can be tapped. What it shows is its clip's doing.
class BattleUIReadyCounter final : public host::Component {
public:
    void OnCreated() override { Hide(); }
    void OnMessage(std::string_view message, const std::any& argument) override;

    void Show();
    void Hide() { GetNode().SetActive(false); }
    /// Whether the battle behind it is darkened.
    void ActiveBG(bool active);
    /// Sent by the clip.
    void OnAnimationEnd();

    std::function<void()> OnEndAnimation;

private:
    host::Part<host::Image> bg{this, ""};
    host::Part<host::Animator> animator{this, ""};
};

}  // namespace ruvo
