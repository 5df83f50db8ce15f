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

void AllianceHatchLayer::Redraw() {
    const auto& alliance = MyAlliance().CurrentAlliance();
    if (!alliance) return;
    const auto info = MyAlliance().FullInfo();
    imgLogo->SetView(alliance->icon, alliance->alias);
    if (const WufScene* const scene = SceneManager::Instance().getScene()) {
        hatchArea->SetHolder(&scene->GetUIHolder());
    }
    hatchArea->Init(info ? info->eggs : RuvoList(), alliance->LevelData().hatch);
}

void AllianceHatchLayer::OnAllianceInfoChanged(const AllianceManager::InfoChange& change) {
    const auto info = MyAlliance().FullInfo();
    if (change.status != AllianceManager::InfoUpdate::Egg || !info) return;
    hatchArea->RefreshData(info->eggs);
    const RuvoManager& own = Me().Ruvos();
    // Skips eggs that have already been collected, since the server may report them again.
    const auto mine = std::ranges::find_if(change.removedEggUids, [&](const std::string& uid) {
        const auto egg = own.getRuvo(uid);
        return egg && egg->Status() == RuvoStatus::kLocateGuild;
    });
    if (mine == change.removedEggUids.end()) return;
    tempUid = *mine;
    tempEggRate = own.getRuvo(tempUid)->FindEggRate();
}

void AllianceHatchLayer::OnRuvoChanged(const RuvoList& changed) {
    const auto hatched = std::ranges::find(changed, tempUid, &Ruvo::UID);
    if (tempUid.empty() || hatched == changed.end()) return;
    tempUid.clear();
    // Players who leave the alliance get their eggs back unhatched.
    if ((*hatched)->Status() == RuvoStatus::kLocateEgg) return;
    const bool isNew = Me().Ruvos().IsNew((*hatched)->PID());
    SceneManager::Instance().pushCutScene(Def::GameEggHatchScene,
                                          {{NewCreature::kEggRarity, tempEggRate},
                                           {NewCreature::kRuvo, *hatched},
                                           {NewCreature::kIsNew, isNew}});
}

}  // namespace ruvo
