#include "alliance/hatchery/AllianceHatchLayer.h"

#include "creatures/model/RuvoManager.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Social.h"
#include "economy/hatching/GameHatchScene.h"
#include "player/model/ProfileManager.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

void AllianceHatchLayer::OnCreated() {
    AlliancePage::OnCreated();
    imgLogo = &AllianceCoatObject::Create(*rectLogoLocator);
}

void AllianceHatchLayer::OnEnabled() {
    AlliancePage::OnEnabled();
    ListenWhileEnabled(Me().Ruvos().OnRuvoChanged,
                       [this](const RuvoList& changed) { OnRuvoChanged(changed); });
}

void AllianceHatchLayer::UpdateContent() {
    const auto& alliance = MyAlliance().CurrentAlliance();
    if (!alliance) return;
    const auto info = MyAlliance().GetFullInfo();
    imgLogo->SetView(alliance->icon, alliance->alias);
    if (const WufScene* const scene = SceneManager::Instance().getScene()) {
        hatchArea->SetHolder(&scene->GetUIHolder());
    }
    hatchArea->Init(info ? info->eggs : RuvoList(), alliance->GetLevelData().hatch);
}

void AllianceHatchLayer::OnAllianceInfoChanged(const AllianceManager::InfoChange& change) {
    const auto info = MyAlliance().GetFullInfo();
    if (change.status != AllianceManager::InfoUpdate::Egg || !info) return;
    hatchArea->RefreshData(info->eggs);
    const RuvoManager& ruvos = Me().Ruvos();
    // Skips eggs that have already been collected, since the server may report them again.
    const auto ownEgg = std::ranges::find_if(change.removedEggUids, [&](const std::string& uid) {
        const auto egg = ruvos.getRuvo(uid);
        return egg && egg->Status() == RuvoStatus::kLocateGuild;
    });
    if (ownEgg == change.removedEggUids.end()) return;
    tempUid = *ownEgg;
    tempEggRate = ruvos.getRuvo(tempUid)->FindEggRate();
}

void AllianceHatchLayer::OnRuvoChanged(const RuvoList& changed) {
    const auto hatchedRuvo = std::ranges::find(changed, tempUid, &Ruvo::UID);
    if (tempUid.empty() || hatchedRuvo == changed.end()) return;
    tempUid.clear();
    // Players who leave the alliance get their eggs back unhatched.
    if ((*hatchedRuvo)->Status() == RuvoStatus::kLocateEgg) return;
    const bool isNew = Me().Ruvos().IsNew((*hatchedRuvo)->SpeciesId());
    SceneManager::Instance().pushCutScene(Def::GameEggHatchScene,
                                          {{NewCreature::kEggGrade, tempEggRate},
                                           {NewCreature::kRuvo, *hatchedRuvo},
                                           {NewCreature::kIsNew, isNew}});
}

}  // namespace ruvo
