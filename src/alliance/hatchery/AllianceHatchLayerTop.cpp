#include "alliance/hatchery/AllianceHatchLayerTop.h"

#include <algorithm>

#include "alliance/AlliancePage.h"
#include "alliance/hatchery/AllianceHatchGridViewItem.h"
#include "app/model/AnalyticsRecords.h"
#include "base/Numbers.h"
#include "connection/model/ServerLink.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/ServerTime.h"
#include "player/model/ProfileManager.h"
#include "ui/model/PopupLink.h"
#include "ui/popups/SharedPopups.h"
#include "ui/resources/SoundManager.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {

namespace {

constexpr int perNestPage = AllianceHatchGridViewItem::eggCapacity;

const RuvoManager& OwnRuvos() {
    return Me().Ruvos();
}

/// The server has not answered yet whether an egg can be laid.
bool IsPlacing() {
    return Service<ServerLink>().underWay.Contains(C2SHatchEgg::TYPE);
}

void TellByKey(const std::string& key) {
    Tell(key + "/title", LanguageMgr::getText(key));
}

}  // namespace

void AllianceHatchLayerTop::OnCreated() {
    uiGridView->FillFrom(*this);
    uiGridView->setScrollViewDelegate(this);
    slideControl->SetControlDelegate(this);
}

void AllianceHatchLayerTop::Init(RuvoList eggs, int nests) {
    datasources = std::move(eggs);
    maxHatch = nests;
    const int pages = numberOfItems(*uiGridView);
    slideControl->InitSlideControl(pages);
    slideControl->GetNode().SetActive(pages > 1);
    company->SetActive(nests <= AllianceHatchGridViewItem::nestsInRow);
    uiGridView->reloadData(true);
    gridViewScrollEnd(*uiGridView);
}

void AllianceHatchLayerTop::RefreshData(RuvoList eggs) {
    datasources = std::move(eggs);
    uiGridView->reloadData(false);
}

int AllianceHatchLayerTop::numberOfItems(GridView&) {
    return (maxHatch + perNestPage - 1) / perNestPage;
}

GridViewItem& AllianceHatchLayerTop::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell = grid.TakeCell<AllianceHatchGridViewItem>("Prefab/Cell/AllianceHatchGridViewItem");
    const int before = idx * perNestPage;
    const std::span<const std::shared_ptr<Ruvo>> eggs = datasources;
    cell.SetData(eggs.subspan(std::min<std::size_t>(before, eggs.size())),
                 std::clamp(maxHatch - before, 0, perNestPage));
    return cell;
}

void AllianceHatchLayerTop::gridViewItemDidClick(GridView& grid, GridViewItem& cell, int idx,
                                                 Vector2 point) {
    const float start =
        cell.rectTransform().AnchoredPosition().x - cell.rectTransform().Width() / 2;
    const auto nest = dynamic_cast<AllianceHatchGridViewItem&>(cell).FindNest(
        {point.x - grid.ContentOffset().x - start, point.y});
    if (!nest) return;
    const auto place = static_cast<std::size_t>(idx * perNestPage + *nest);
    place < datasources.size() ? OnClickEgg(*datasources[place]) : ChooseEgg();
}

void AllianceHatchLayerTop::OnClickEgg(const Ruvo& egg) const {
    if (!OwnRuvos().hasRuvo(egg.UID())) return TellByKey("alliance/hatch/notyour");
    if (egg.HatchTimeStamp() <= Service<ServerTime>().NowTicks()) {
        MyAlliance().GetHatchRuvo(egg.UID());
    }
}

void AllianceHatchLayerTop::ChooseEgg() {
    if (IsPlacing()) return;
    const auto isEgg = [](const Ruvo& ruvo) { return ruvo.Status() == RuvoStatus::kLocateEgg; };
    if (OwnRuvos().GetAllRuvo(isEgg).empty()) return TellByKey("popup/hatch/noEgg");
    using enum RuvoSelectHUD::DisplayMode;
    if (auto* const picker = Def::PushRuvoSelectHUD({}, "", Egg, {Egg})) {
        picker->OnRuvoSelectChangedCallback = this;
    }
}

void AllianceHatchLayerTop::OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& egg) {
    if (!egg || IsPlacing()) return;
    EngineAnalyticsManager::Instance().GetRecordingEvent<PetHatchAnalytics>().AddHatchEgg(*egg);
    Service<ServerLink>().send(C2SHatchEgg::Build(egg->UID(), Def::HatchNestType::Guild));
    SoundManager::Instance().PlaySoundEffect(Def::SoundID::EggIcubate);
}

void AllianceHatchLayerTop::OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) {
    if (holder) Def::PushCharacterInfoLayer(*holder, ruvo, {}, false);
}

void AllianceHatchLayerTop::gridViewScrollEnd(GridView& grid) {
    const float width = grid.getViewSize().x, scrolled = -grid.ContentOffset().x;
    btnL->SetActive(scrolled > 0);
    btnR->SetActive(scrolled < grid.MaxinumContentSize().x - width - 1);
    slideControl->SetDotEnable(RoundHalfEven(scrolled / width), true);
}

}  // namespace ruvo
