#pragma once

#include "base/Services.h"

namespace ruvo {

/// How well the device draws. Exists once; the first use applies what the player has chosen.
class GraphicManager {
public:
    enum class QualityLevel : int32_t { LOW = 0, MID = 1, HIGH = 2 };

    static GraphicManager& Instance() { return Service<GraphicManager>(); }
    GraphicManager() { Load(); }

    void Load() const;
    void SetQualityLevel(QualityLevel lv) const;
    void Save() const;
    QualityLevel GetCurrentQualityLevel() const;
};

}  // namespace ruvo
