#pragma once

#include "alliance/AlliancePage.h"
#include "alliance/coat/AllianceCoatObject.h"
#include "alliance/hatchery/AllianceHatchLayerTop.h"

namespace ruvo {

/// The alliance's hatchery: all see all eggs, and everybody fetches their own.
class AllianceHatchLayer : public AlliancePage {
public:
    AllianceHatchLayer() : AlliancePage("alliance/hatch/title") {}
    void OnCreated() override;
    void OnEnabled() override;

protected:
    void Redraw() override;
    void OnAllianceInfoChanged(const AllianceManager::InfoChange& change) override;

private:
    /// The server tells first that an egg has left its nest, and then what has become of it.
    void OnRuvoChanged(const RuvoList& changed);

    host::Part<AllianceHatchLayerTop> hatchArea{this, "Content/Top"};
    host::Part<host::RectTransform> rectLogoLocator{this, "Content/AllianceLogoLocator"};
    host::Ref<AllianceCoatObject> imgLogo;
    /// The own egg that has just left.
    std::string tempUid;
    int32_t tempEggRate = 0;
};

}  // namespace ruvo
