#pragma once

#include <vector>

#include "host/motion/Particles.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// A slot for a ball in the current command.
class UIBattleBallRecordSlot final : public host::Component {
public:
    void SetCross(bool on) { cross->SetActive(on); }
    void ActiveIcon(bool on);
    /// Sets the ball's icon, and drops it into the slot.
    void SetIcon(host::SpritePtr spr);

private:
    host::Part<host::Image> icon{this, "icon"};
    host::Part<host::Node> cross{this, "imgCross"};
    host::Part<host::Particles> particle{this, "RippleEffect"};
};

/// The display of the command that is being entered.
class UIBattleBallRecord final : public host::Component {
public:
    /// Sets the number of balls in a command. The remaining slots are crossed out.
    void SetSlotActive(int32_t count);
    void Add(int32_t idx, int32_t ballid);
    void ClearCommand();

private:
    std::vector<UIBattleBallRecordSlot*> Slots() const;
};

}  // namespace ruvo
