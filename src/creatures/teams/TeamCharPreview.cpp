#include "creatures/teams/TeamCharPreview.h"

#include "base/Text.h"
#include "definitions/Icons.h"
#include "definitions/LanguageMgr.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

namespace {

constexpr float fadedOpacity = 0.5f;

}  // namespace

void TeamCharPreview::OnCreated() {
    GetNode().SetName("CharPreview");
    canvasGroupIcon->SetAlpha(1);
}

void TeamCharPreview::setRuvo(const Ruvo& ruvo) {
    const RuvoData& species = ruvo.RuvoData();
    ChangeView(species.nature, ruvo.Level());
    imgIcon->SetRuvo(ruvo.SpeciesId());
    imgIcon->SetLayout(species.teamEditDisplay);
    SetNoLpChar(ruvo.LP() < 1);
    lockIcon->SetActive(ruvo.Status() == RuvoStatus::kKidnapped);
}

void TeamCharPreview::ChangeView(Def::Nature nature, int32_t lv) {
    ChangeLv(lv);
    imgNature->SetSprite(Def::GetNatureIcon(nature));
    skewRawImage->SetColor(Def::GetNatureColor(nature, false));
}

void TeamCharPreview::ChangeLv(int32_t lv) {
    txtLv->SetText(Format("{0} {1}", LanguageMgr::getText("common/level"), lv));
}

void TeamCharPreview::ShowWarning(std::string_view textKey, host::Color color) {
    txtWarning->GetNode().SetActive(true);
    txtWarning->SetText(LanguageMgr::getText(textKey));
    txtWarning->SetColor(color);
    canvasGroupIcon->SetAlpha(fadedOpacity);
}

void TeamCharPreview::SetNoLpChar(bool hasNoLp) {
    if (hasNoLp) return ShowWarning("teamedit/warning/notEnoughLp", Def::warningColor);
    txtWarning->GetNode().SetActive(false);
    canvasGroupIcon->SetAlpha(1);
}

void TeamCharPreview::SetActive(bool active) {
    emptySlotBackground->SetActive(!active);
    levelBackground->SetActive(active);
    imgNature->GetNode().SetActive(active);
    imgIcon->GetNode().SetActive(active);
    lockIcon->SetActive(false);
    if (active) return txtWarning->GetNode().SetActive(false);
    ShowWarning("teamedit/warning/emptySlot", host::white);
    skewRawImage->SetColor(host::white);
}

}  // namespace ruvo
