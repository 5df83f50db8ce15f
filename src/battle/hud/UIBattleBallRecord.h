#pragma once

#include <vector>

#include "host/motion/Particles.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// A slot for one ball of the current command.
class UIBattleBallRecordSlot final : public host::Component {
public:
    void SetCross(bool isVisible) { cross->SetActive(isVisible); }
    void ActiveIcon(bool isVisible);
    /// Sets the ball's icon and animates it dropping into the slot.
    void SetIcon(host::SpritePtr sprite);

private:
    host::Part<host::Image> icon{this, "icon"};
    host::Part<host::Node> cross{this, "imgCross"};
    host::Part<host::Particles> particle{this, "RippleEffect"};
};

/// Displays the command being entered.
class UIBattleBallRecord final : public host::Component {
public:
    /// Sets the maximum number of balls per command and crosses out the slots beyond it.
    void SetSlotActive(int32_t count);
    void AddBall(int32_t index, int32_t ballId);
    void ClearCommand();

private:
    std::vector<UIBattleBallRecordSlot*> GetSlots() const;
};

}  // namespace ruvo
