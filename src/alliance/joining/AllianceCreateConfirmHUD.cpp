#include "alliance/joining/AllianceCreateConfirmHUD.h"

#include "base/Services.h"
#include "definitions/Formulas.h"
#include "definitions/Icons.h"

namespace ruvo {

void AllianceCreateConfirmHUD::OnCreated() {
    AllianceCommonHUD::OnCreated();
    coat = &AllianceCoatObject::Create(*rectLogoLocator);
    txtCoin->SetText(Format("{0}", Def::GetAllianceFoundingCost()));
    coinIcon->SetSprite(Def::GetCurrencyIcon(Def::CurrencyType::Coins));
}

void AllianceCreateConfirmHUD::setData(const Dictionary& data) {
    AllianceCommonHUD::setData(data);
    allianceName = data.Get(kAllianceName).value_or(allianceName);
    if (const auto badge = data.Get(kAllianceCoat)) {
        coat->SetView(*badge, allianceName);
    }
}

void AllianceCreateConfirmHUD::updateHUD() {
    AllianceCommonHUD::updateHUD();
    const bool isQuestion = Type() == HUDType::kTrueFalse;
    confirmContent->SetActive(isQuestion);
    txtDes->GetNode().SetActive(!isQuestion);
    txtBot->SetText(Format(LanguageMgr::getText("alliance/confirmCreate/bot"), allianceName));
    txtDes->SetText(Format(LanguageMgr::getText("alliance/createdPopup/disc"), allianceName));
    rectLogoLocator->SetAnchoredPosition({0, isQuestion ? 166.3f : 103});
    coat->RectTrans().SetSize(Vector2(isQuestion ? 324 : 490));
}

}  // namespace ruvo
