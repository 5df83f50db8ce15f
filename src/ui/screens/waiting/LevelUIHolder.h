#pragma once

#include <vector>

#include "ui/screens/UIHolder.h"

namespace ruvo {

/// A scene's `UIHolder` objects, indexed by level.
struct LevelUIHolder {
    std::vector<host::Ref<UIHolder>> holders;

    UIHolder* GetLevelHolder(int index) const { return holders.at(index).Get(); }
    void setLevelHolder(int index, UIHolder* holder) { holders.at(index) = holder; }
};

}  // namespace ruvo
