#pragma once

#include "alliance/AlliancePage.h"
#include "alliance/coat/AllianceCoatObject.h"
#include "alliance/hatchery/AllianceHatchLayerTop.h"

namespace ruvo {

/// The alliance hatchery. It shows the eggs of all members, but players can only collect their own.
class AllianceHatchLayer : public AlliancePage {
public:
    AllianceHatchLayer() : AlliancePage("alliance/hatch/title") {}
    void OnCreated() override;
    void OnEnabled() override;

protected:
    void Redraw() override;
    void OnAllianceInfoChanged(const AllianceManager::InfoChange& change) override;

private:
    /// Plays the hatching cutscene when the server sends the hatched creature. The server reports
    /// the removal of the egg first.
    void OnRuvoChanged(const RuvoList& changed);

    host::Part<AllianceHatchLayerTop> hatchArea{this, "Content/Top"};
    host::Part<host::RectTransform> rectLogoLocator{this, "Content/AllianceLogoLocator"};
    host::Ref<AllianceCoatObject> imgLogo;
    /// The player's egg that has just left its nest.
    std::string tempUid;
    int32_t tempEggRate = 0;
};

}  // namespace ruvo
