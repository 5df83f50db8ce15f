#pragma once

#include "alliance/AlliancePage.h"
#include "alliance/coat/AllianceCoatObject.h"
#include "ui/effects/ExpBar.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The alliance overview page, with buttons for the other alliance pages.
class AllianceHomeLayer : public AlliancePage {
public:
    AllianceHomeLayer() : AlliancePage("alliance/home/title") {}
    void OnCreated() override;
    void OnEnabled() override;

protected:
    void UpdateContent() override;
    void OnAllianceInfoChanged(const AllianceManager::InfoChange&) override { UpdateContent(); }

private:
    void ShowRank(int32_t rank);
    void OpenDetailsPopup();

    host::Part<UIText> txtLv{this, "Content/Info/AllianceLv/TxtValue"};
    host::Part<UIText> txtExp{this, "Content/Info/AllianceExp/txtExp"};
    host::Part<ExpBar> imgExp{this, "Content/Info/AllianceExp/bar"};
    host::Part<UIText> txtHostName{this, "Content/Info/AllianceHost/playerName"};
    host::Part<UIText> txtTrophy{this, "Content/Info/AllianceTrophy/Count"};
    host::Part<UIText> txtMemberCount{this, "Content/Buttons/BtnMember/txtValue"};
    host::Part<UIText> txtEggCount{this, "Content/Buttons/BtnHatch/txtValue"};
    host::Part<UIText> txtRanking{this, "Content/Buttons/BtnRanking/txtValue"};
    host::Part<host::RectTransform> txtRankingLabel{this, "Content/Buttons/BtnRanking/Label"};
    host::Part<UIButton> btnMember{this, "Content/Buttons/BtnMember"};
    host::Part<UIButton> rankingButton{this, "Content/Buttons/BtnRanking"};
    host::Part<UIButton> skillsButton{this, "Content/Buttons/BtnSkill"};
    host::Part<UIButton> btnHatch{this, "Content/Buttons/BtnHatch"};
    host::Part<UIButton> noticeBoardButton{this, "Content/Buttons/BtnAnnounce"};
    host::Part<host::Node> applicationBadge{this, "Content/Buttons/BtnMember/ExclamationMark"};
    host::Part<host::Node> commentBadge{this, "Content/Buttons/BtnAnnounce/ExclamationMark"};
    host::Part<host::RectTransform> rectLogoLocator{this, "Content/AllianceLogoLocator"};
    host::Part<UIButton> btnEdit{this, "Content/AllianceLogoLocator"};
    host::Ref<AllianceCoatObject> imgLogo;
};

}  // namespace ruvo
