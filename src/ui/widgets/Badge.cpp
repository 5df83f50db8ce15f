#include "ui/widgets/Badge.h"

#include "host/motion/Animator.h"

namespace ruvo {

void SetBadgeVisible(const host::Part<host::Node>& badge, bool isOn) {
    if (!badge) return;
    badge->SetActive(isOn);
    if (!isOn) return;
    if (auto* const animator = badge->Get<host::Animator>()) animator->SetParameter("Count", 1);
}

}  // namespace ruvo
