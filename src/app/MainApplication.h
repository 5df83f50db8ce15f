#pragma once

#include "core/SingletonBehaviour.h"

namespace ruvo {

/// The root of the game. It prepares what every scene needs, and outlives them all.
class MainApplication : public SingletonBehaviour<MainApplication> {
public:
    void OnInstanceCreated() override;
};

}  // namespace ruvo
