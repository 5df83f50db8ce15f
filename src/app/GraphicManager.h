#pragma once

#include "base/Services.h"

namespace ruvo {

/// A singleton that applies and persists the graphics quality level. Applies the stored level on
/// construction.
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
