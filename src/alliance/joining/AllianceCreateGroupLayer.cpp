#include "alliance/joining/AllianceCreateGroupLayer.h"

#include "alliance/AlliancePage.h"
#include "alliance/joining/AllianceDetailInputSubLayer.h"
#include "definitions/def/Screens.h"

namespace ruvo {

void AllianceCreateGroupLayer::SetData(const Dictionary& data) {
    auto info = std::make_shared<SimpleAllianceInfo>();
    info->icon = data.Get(kEditedCoat).value_or(info->icon);
    subUi->Push(Def::AllianceDetailInputSubLayer,
                {{AllianceDetailInputSubLayer::kSourceAllianceInfo, info}});
}

void AllianceCreateGroupLayer::Show() {
    UIBaseView::Show();
    NestHolder(*subUi, Holder());
}

}  // namespace ruvo
