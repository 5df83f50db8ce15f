#include "creatures/inventory/ExileRuvoConfirmHUD.h"

#include "app/model/AnalyticsRecords.h"
#include "connection/model/ServerLink.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/Formulas.h"
#include "definitions/def/Screens.h"
#include "player/model/ProfileManager.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {

namespace {

constexpr std::size_t cellsPerRow = 4;

}  // namespace

void ExileRuvoConfirmHUD::OnCreated() {
    HUD::OnCreated();
    for (const auto& row : ruvoGroup) {
        for (std::size_t i = 0; i < cellsPerRow; ++i) {
            auto& cell = Def::CreateGameCharacterGridViewItemCell(*row);
            cell.rectTransform().SetSize(Vector2(row->Height()));
            ruvoIcons.emplace_back(&cell);
        }
    }
    btnYes->OverrideClickSound(Def::SoundID::UI_Sell);
    Listen(btnNo->Clicked, [this] { Dismiss(); });
    Listen(btnYes->Clicked, [this] {
        SendReleaseRequest(currentRuvoUID);
        Dismiss();
    });
}

void ExileRuvoConfirmHUD::setData(const Dictionary& datas) {
    currentRuvoUID = datas.Get(kRuvo).value_or(currentRuvoUID);
}

void ExileRuvoConfirmHUD::Show() {
    HUD::Show();
    const RuvoManager& owned = Me().Ruvos();
    for (std::size_t i = 0; i < ruvoIcons.size(); ++i) {
        const auto ruvo = i < currentRuvoUID.size() ? owned.getRuvo(currentRuvoUID[i]) : nullptr;
        GameCharacterGridViewItemCell& cell = *ruvoIcons[i];
        cell.GetNode().SetActive(ruvo != nullptr);
        if (!ruvo) continue;
        if (ruvo->Status() == RuvoStatus::kLocateEgg) {
            cell.SetEggData(ruvo.get());
        } else {
            cell.setData(ruvo, Def::SortingOptions::Level, false);
            cell.ShowEggGrade();
        }
    }
    for (std::size_t i = 0; i < ruvoGroup.size(); ++i) {
        ruvoGroup[i]->GetNode().SetActive(currentRuvoUID.size() > i * cellsPerRow);
    }
    txtCoin->SetText(LanguageMgr::GetNumberString(GetTotalReleaseValue(currentRuvoUID)));
}

int32_t GetTotalReleaseValue(const std::vector<std::string>& uids) {
    const RuvoManager& owned = Me().Ruvos();
    int32_t total = 0;
    for (const std::string& uid : uids) {
        if (const auto ruvo = owned.getRuvo(uid)) total += Def::GetReleaseValue(ruvo->Level());
    }
    return total;
}

void SendReleaseRequest(const std::vector<std::string>& uids) {
    auto& analytics = EngineAnalyticsManager::Instance();
    analytics.GetRecordingEvent<PetExileAnalytics>().AddData(uids);
    analytics.PushRecordingEvent<PetExileAnalytics>();
    Service<ServerLink>().send(C2SRuvoSellRequest::Build({uids.begin(), uids.end()}));
}

}  // namespace ruvo
