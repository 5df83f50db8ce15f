#include "creatures/inventory/OnceRuvoLayer.h"

#include "base/Text.h"
#include "creatures/model/RuvoSnapshot.h"
#include "creatures/model/RuvoSortingManager.h"
#include "creatures/picker/SortingHUD.h"
#include "player/model/ProfileManager.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

void OnceRuvoLayer::OnCreated() {
    UIBaseView::OnCreated();
    Listen(btnSort->Clicked, [] { OpenPopup<SortingHUD>(); });
}

void OnceRuvoLayer::OnEnabled() {
    ListenWhileEnabled(Service<RuvoSortingManager>().CreateSortedEvent(),
                       [this](const RuvoList& sortedRuvos) { onSortingChanged(sortedRuvos); });
}

void OnceRuvoLayer::Show() {
    UIBaseView::Show();
    Service<RuvoSortingManager>().Sort(Me().OnceRuvos());
}

void OnceRuvoLayer::onSortingChanged(const RuvoList& sortedRuvos) {
    sortBtnDisplay->Refresh();
    ruvoPage->ChangeData(sortedRuvos);
    txtTotal->SetText(Format("{0}/{1}", Me().OnceRuvos().Count(), Me().MaxCoupleCapacity()));
    rectNoItem->SetActive(sortedRuvos.empty());
}

}  // namespace ruvo
