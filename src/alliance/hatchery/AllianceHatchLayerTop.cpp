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
#include "ui/model/PopupPresenter.h"
#include "ui/popups/SharedPopups.h"
#include "ui/resources/SoundManager.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {

namespace {

constexpr int nestsPerPage = AllianceHatchGridViewItem::eggCapacity;

const RuvoManager& MyRuvos() {
    return Me().Ruvos();
}

/// True while a request to place an egg is pending.
bool IsPlacingEgg() {
    return Service<ServerLink>().pendingRequests.Contains(C2SHatchEgg::TYPE);
}

void ShowMessageByKey(const std::string& key) {
    ShowMessage(key + "/title", LanguageMgr::getText(key));
}

}  // namespace

void AllianceHatchLayerTop::OnCreated() {
    uiGridView->SetDelegates(*this);
    uiGridView->setScrollViewDelegate(this);
    slideControl->SetControlDelegate(this);
}

void AllianceHatchLayerTop::Init(RuvoList eggs, int nestCount) {
    datasources = std::move(eggs);
    maxHatch = nestCount;
    const int pages = numberOfItems(*uiGridView);
    slideControl->InitSlideControl(pages);
    slideControl->GetNode().SetActive(pages > 1);
    secondRowPlaceholder->SetActive(nestCount <= AllianceHatchGridViewItem::nestsPerRow);
    uiGridView->reloadData(true);
    gridViewScrollEnd(*uiGridView);
}

void AllianceHatchLayerTop::RefreshData(RuvoList eggs) {
    datasources = std::move(eggs);
    uiGridView->reloadData(false);
}

int AllianceHatchLayerTop::numberOfItems(GridView&) {
    return (maxHatch + nestsPerPage - 1) / nestsPerPage;
}

GridViewItem& AllianceHatchLayerTop::gridViewDidCreateItem(GridView& grid, int pageIndex) {
    auto& cell =
        grid.AcquireCell<AllianceHatchGridViewItem>("Prefab/Cell/AllianceHatchGridViewItem");
    const int firstNest = pageIndex * nestsPerPage;
    const std::span<const std::shared_ptr<Ruvo>> eggs = datasources;
    cell.SetData(eggs.subspan(std::min<std::size_t>(firstNest, eggs.size())),
                 std::clamp(maxHatch - firstNest, 0, nestsPerPage));
    return cell;
}

void AllianceHatchLayerTop::gridViewItemDidClick(GridView& grid, GridViewItem& cell, int pageIndex,
                                                 Vector2 point) {
    const float start =
        cell.rectTransform().AnchoredPosition().x - cell.rectTransform().Width() / 2;
    const auto nest = dynamic_cast<AllianceHatchGridViewItem&>(cell).FindNestAt(
        {point.x - grid.ContentOffset().x - start, point.y});
    if (!nest) return;
    const auto index = static_cast<std::size_t>(pageIndex * nestsPerPage + *nest);
    index < datasources.size() ? OnClickEgg(*datasources[index]) : OpenEggPicker();
}

void AllianceHatchLayerTop::OnClickEgg(const Ruvo& egg) const {
    if (!MyRuvos().hasRuvo(egg.UID())) return ShowMessageByKey("alliance/hatch/notyour");
    if (egg.HatchTimeStamp() <= Service<ServerTime>().NowTicks()) {
        MyAlliance().GetHatchRuvo(egg.UID());
    }
}

void AllianceHatchLayerTop::OpenEggPicker() {
    if (IsPlacingEgg()) return;
    const auto isEgg = [](const Ruvo& ruvo) { return ruvo.Status() == RuvoStatus::kLocateEgg; };
    if (MyRuvos().GetAllRuvo(isEgg).empty()) return ShowMessageByKey("popup/hatch/noEgg");
    using enum RuvoSelectHUD::DisplayMode;
    if (auto* const picker = Def::PushRuvoSelectHUD({}, "", Egg, {Egg})) {
        picker->OnRuvoSelectChangedCallback = this;
    }
}

void AllianceHatchLayerTop::OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& egg) {
    if (!egg || IsPlacingEgg()) return;
    EngineAnalyticsManager::Instance().GetRecordingEvent<PetHatchAnalytics>().AddHatchEgg(*egg);
    Service<ServerLink>().send(C2SHatchEgg::Build(egg->UID(), Def::HatchNestType::Guild));
    SoundManager::Instance().PlaySoundEffect(Def::SoundID::EggIcubate);
}

void AllianceHatchLayerTop::OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) {
    if (holder) Def::PushCharacterInfoLayer(*holder, ruvo, {}, false);
}

void AllianceHatchLayerTop::gridViewScrollEnd(GridView& grid) {
    const float width = grid.getViewSize().x, scrollOffset = -grid.ContentOffset().x;
    btnL->SetActive(scrollOffset > 0);
    btnR->SetActive(scrollOffset < grid.MaxinumContentSize().x - width - 1);
    slideControl->SetDotEnable(RoundHalfEven(scrollOffset / width), true);
}

}  // namespace ruvo
