#pragma once

#include <vector>

#include "ui/screens/UIHolder.h"

namespace ruvo {

/// A scene's holders, indexed by level.
struct LevelUIHolder {
    std::vector<host::Ref<UIHolder>> holders;

    UIHolder* GetLevelHolder(int idx) const { return holders.at(idx).Get(); }
    void setLevelHolder(int idx, UIHolder* holder) { holders.at(idx) = holder; }
};

}  // namespace ruvo
