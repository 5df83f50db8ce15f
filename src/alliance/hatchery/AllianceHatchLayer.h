#pragma once

#include "alliance/AlliancePage.h"
#include "alliance/coat/AllianceCoatObject.h"
#include "alliance/hatchery/AllianceHatchLayerTop.h"

namespace ruvo {

/// The alliance hatchery page. Shows all members' eggs, but players can only collect their own.
class AllianceHatchLayer : public AlliancePage {
public:
    AllianceHatchLayer() : AlliancePage("alliance/hatch/title") {}
    void OnCreated() override;
    void OnEnabled() override;

protected:
    void UpdateContent() override;
    void OnAllianceInfoChanged(const AllianceManager::InfoChange& change) override;

private:
    /// Plays the hatching cutscene if `changed` contains the creature that hatched from the
    /// player's most recently removed egg.
    void OnRuvoChanged(const RuvoList& changed);

    host::Part<AllianceHatchLayerTop> hatchArea{this, "Content/Top"};
    host::Part<host::RectTransform> rectLogoLocator{this, "Content/AllianceLogoLocator"};
    host::Ref<AllianceCoatObject> imgLogo;
    /// The UID and grade of the player's egg most recently removed from the hatchery.
    std::string tempUid;
    int32_t tempEggRate = 0;
};

}  // namespace ruvo
