#include "tools/gallery/Tour.h"

#include "base/Text.h"
#include "creatures/GameCharacterGridViewItemCell.h"
#include "creatures/items/GotItemHUD.h"
#include "creatures/model/BattleCharacters.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/rows/Creatures.h"
#include "host/device/Input.h"
#include "host/objects/ComponentRegistry.h"
#include "host/objects/Scenes.h"
#include "host/time/Clock.h"
#include "host/ui/InputField.h"
#include "host/ui/Tweens.h"
#include "tests/ui/GameData.h"
#include "ui/effects/ExpBar.h"
#include "ui/lists/LoopView.h"
#include "ui/lists/RefreshableGridview.h"
#include "ui/lists/VExpandGridView.h"
#include "ui/lists/waiting/DragDropGridView.h"
#include "ui/lists/waiting/GridViewSize.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/RequirmentChecker.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/WufScene.h"
#include "ui/touch/RaycastColliderCamera.h"
#include "ui/widgets/CommonButtons.h"

namespace ruvo {

namespace {

constexpr std::string_view cellTemplate = "Prefab/Cell/CharacterGridViewItem";

/// The tour's scene. Contains the gift box, and handles the back button.
class TourScene : public WufScene {
public:
    void OnCreated() override {
        WufScene::OnCreated();
        camera->RegisterTarget(*this, *boxCollider, [this](const auto&, int32_t, TouchState state) {
            // Touches that start on the UI aren't received here.
            if (state == TouchState::EndTouch) OpenBox();
            return TouchHandledState::Handled;
        });
    }
    void OnStarted() override { GetUIHolder().Push("TourCamp", {}, UIManagerTransition::kAniNone); }
    void OnFrame() override {
        if (Service<host::Input>().WasKeyPressed(host::Key::Back) && !OnBackPressed()) GoBack();
    }
    void IUIButtonClicked(host::Component& sender, const AnyRef&) override {
        if (sender.GetNode().Name() == "BtnClose") GoBack();
    }

    std::function<void()> onExit;

private:
    void GoBack() {
        if (!GetUIHolder().isLast()) {
            GetUIHolder().Back();
        } else if (onExit) {
            onExit();
        }
    }

    void OpenBox() {
        using enum Def::ItemCategory;
        const auto egg = CreateRuvo("gift", 1 + openedCount % 12, RuvoStatus::kLocateEgg);
        const ItemList gifts[] = {
            {{3, Egg, 1, egg}},
            {{1, Coins, 250}, {62, LpPotion, 1}, {1, Coins, 90}, {139, DoubleExpMoney, 2}},
            {{140, DoubleFever, 1}}};
        Def::PushGotItemHUD(gifts[openedCount++ % std::size(gifts)], {}, "common/received");
        host::Node& node = boxCollider->GetNode();
        Play(ScaleTo(node, {1.2f, 0.85f, 1}, 0.1f),
             ScaleTo(node, Vector3(1), 0.5f).Ease(host::Ease::OutBounce));
    }

    host::Part<RaycastColliderCamera> camera{this, "Eye"};
    host::Part<host::BoxCollider> boxCollider{this, "World/Box"};
    std::size_t openedCount = 0;
};

/// A screen for training and naming a creature.
class TourCamp : public UIBaseView {
public:
    void OnCreated() override {
        UIBaseView::OnCreated();
        Listen(trainButton->Clicked, [this] { Train(); });
        Listen(name->EditEnded, [this](const std::string& text) { SetName(text); });
        Listen(list->Clicked, [this] { Holder()->Push("TourRuvo"); });
        Listen(nest->Clicked, [this] { Holder()->Push("TourNest"); });
        ruvo = CreateRuvo("friend", 6);
        SetName(Def::GetRuvoName(ruvo->SpeciesId()));
        expBar->SetData(ruvo->Exp(), ruvo->Exp(), ruvo->RuvoData().expType);
        ShowLevel();
    }

private:
    void Train() {
        if (expBar->IsAnimating()) return;
        const int32_t previousExp = ruvo->Exp();
        ruvo->LevelUp(previousExp + 60 * ruvo->Level());
        expBar->SetData(previousExp, ruvo->Exp(), ruvo->RuvoData().expType, {},
                        [this](bool) { ShowLevel(); });
        expBar->PlayAnimation();
    }
    void ShowLevel() { level->SetText(Format("Lv {0}", ruvo->Level())); }

    void SetName(const std::string& text) {
        if (!RequirmentChecker::Check(text, RequirmentCheckerSetting::REQ_BOUNDSIZE, 2, 12)) {
            name->SetText(validName);
            return;
        }
        validName = text;
        name->SetText(validName);
        title->SetText(validName + "'s camp");
    }

    host::Part<UIText> title{this, "AnimatedTitle/Title"};
    host::Part<host::InputField> name{this, "Card/Name"};
    host::Part<UIText> level{this, "Card/Level"};
    host::Part<ExpBar> expBar{this, "Card/Exp"};
    host::Part<UIButton> trainButton{this, "Card/Train"};
    host::Part<UIButton> list{this, "Dock/Buttons/List"};
    host::Part<UIButton> nest{this, "Dock/Buttons/Nest"};
    std::shared_ptr<Ruvo> ruvo;
    std::string validName;
};

/// A screen with five hundred creatures to choose from.
class TourRuvo : public UIBaseView,
                 public IGridViewDataSourceDelegate,
                 public IGridViewDelegate,
                 public IRefreshGridView {
public:
    void OnCreated() override {
        UIBaseView::OnCreated();
        constexpr int32_t count = 500;
        for (int32_t i = 0; i < count; ++i) {
            const auto status = i % 31 == 30 ? RuvoStatus::kKidnapped : RuvoStatus::kLocateUnknown;
            ruvos.push_back(CreateRuvo(std::to_string(i), 1 + i * 7 % 12, status, i * 7919 % 9000));
        }
        grid->SetDelegates(*this);
        grid->setRefreshGridViewDelegate(this);
        Def::SetGridViewSizeX(*grid, Trans2D().Width(), grid->CellSize(), grid->paddingSize);
        Listen(sort->Clicked, [this] {
            Sort(order == Level ? Power : order == Power ? HP : Level);
        });
        Sort(Level);
    }
    void OnFrame() override { pullHint->SetActive(grid->ContentOffset().y < -20); }

    int numberOfItems(GridView&) override { return static_cast<int>(ruvos.size()); }
    GridViewItem& gridViewDidCreateItem(GridView&, int idx) override {
        auto& cell = grid->AcquireCell<GameCharacterGridViewItemCell>(cellTemplate);
        Fill(cell, idx);
        return cell;
    }
    void gridViewItemDidClick(GridView&, GridViewItem&, int idx, Vector2) override {
        const auto& ruvo = ruvos.at(static_cast<std::size_t>(idx));
        if (ruvo->Status() != RuvoStatus::kLocateUnknown) return;
        if (std::erase(selectedRuvos, ruvo) == 0) selectedRuvos.push_back(ruvo);
        count->SetText(Format("{0} chosen", selectedRuvos.size()));
    }
    void gridViewDidUpdateCell(GridView&, GridViewItem& cell, int idx, Vector2) override {
        Fill(dynamic_cast<GameCharacterGridViewItemCell&>(cell), idx);
    }
    /// Pulling down the list reverses its order.
    void OnRefresh(RefreshableGridview&) override {
        isDescending = !isDescending;
        Sort(order);
    }

private:
    using enum Def::SortingOptions;

    void Sort(Def::SortingOptions option) {
        order = option;
        std::ranges::stable_sort(ruvos, {}, [&](const auto& ruvo) {
            const int32_t value = option == Level ? ruvo->Exp()
                                  : option == HP  ? ruvo->HP()
                                                  : Def::GetBattleValue(*ruvo);
            return isDescending ? -value : value;
        });
        sortDisplay->Refresh(option, isDescending);
        grid->reloadData(true);
    }
    void Fill(GameCharacterGridViewItemCell& cell, int idx) {
        if (idx >= numberOfItems(*grid)) return;
        const auto& ruvo = ruvos[static_cast<std::size_t>(idx)];
        cell.setData(ruvo, order, false);
        const auto position = std::ranges::find(selectedRuvos, ruvo);
        cell.SetSelected(position != selectedRuvos.end(),
                         static_cast<int32_t>(position - selectedRuvos.begin()) + 1);
    }

    host::Part<RefreshableGridview> grid{this, "List"};
    host::Part<UIButton> sort{this, "Dock/Buttons/Sort"};
    host::Part<CommonSortButtonDisplay> sortDisplay{this, "Dock/Buttons/Sort"};
    host::Part<UIText> count{this, "Dock/Buttons/Count"};
    host::Part<host::Node> pullHint{this, "Pull"};
    RuvoList ruvos, selectedRuvos;
    Def::SortingOptions order = Level;
    bool isDescending = true;
};

/// A screen with a nest to which creatures can be dragged, an egg carousel, and a list of tips.
class TourNest : public UIBaseView,
                 public IGridViewDataSourceDelegate,
                 public IGridViewDelegate,
                 public IDragDropGridViewDelegate,
                 public ILoopViewDelegate,
                 public VExpandGridViewDelegate {
public:
    void OnCreated() override {
        UIBaseView::OnCreated();
        for (int32_t speciesId = 1; speciesId <= 12; ++speciesId) {
            ruvos.push_back(CreateRuvo("n" + std::to_string(speciesId), speciesId));
        }
        draggedCell = &Def::CreateGameCharacterGridViewItemCell(*hand);
        draggedCell->ActiveRaycasts(false);
        hand->GetNode().SetActive(false);

        eggs->SetDelegate(this);
        eggs->ReloadData(true);
        OnScrollEnd(*eggs);
        tips->SetDelegate(this);
        tips->ReloadData(true);

        ruvoStrip->SetDelegates(*this);
        ruvoStrip->SetDropDelegate(this);
        ruvoStrip->reloadData(true);
    }

    // Creatures

    int numberOfItems(GridView&) override { return static_cast<int>(ruvos.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override {
        auto& cell = grid.AcquireCell<GameCharacterGridViewItemCell>(cellTemplate);
        cell.setData(ruvos.at(static_cast<std::size_t>(idx)), Def::SortingOptions::Level, false);
        cell.SetOnTeam(cell.GetCachRuvo() == sleepingRuvo);
        return cell;
    }
    void OnDragOutItem(DragDropGridView& grid, GridViewItem& cell) override {
        const auto& ruvo = dynamic_cast<GameCharacterGridViewItemCell&>(cell).GetCachRuvo();
        if (ruvo == sleepingRuvo) return grid.CancelDrag();
        draggedCell->setData(ruvo, Def::SortingOptions::Level, false);
        hand->GetNode().SetActive(true);
    }
    void OnDragingItem(DragDropGridView&, const host::PointerPtr& pointer) override {
        hand->SetAnchoredPosition(Trans2D().ScreenToLocal(pointer->position));
    }
    void OnPointEnterArea(DragDropGridView&, OnDropArea& area) override { ScaleArea(area, 1.08f); }
    void OnPointExitArea(DragDropGridView&, OnDropArea& area) override { ScaleArea(area, 1); }
    void OnDropedItem(DragDropGridView&, GridViewItem&, OnDropArea* area) override {
        hand->GetNode().SetActive(false);
        if (area) Invite(draggedCell->GetCachRuvo());
    }

    // Eggs

    LoopViewItem& OnCellCreate(LoopView& view, int dataIdx) override {
        auto& cell = view.AcquireCell<LoopViewItem>("Gallery/TourEgg");
        cell.GetNode().Find("Icon")->Get<host::Image>()->SetSprite(Def::GetEggIcon(dataIdx + 1));
        return cell;
    }
    int GetTotalCell() override { return 5; }
    void OnCellMove(LoopView& view, LoopViewItem& cell) override {
        const float center = host::RectTransform::Of(&view.GetNode())->LocalToScreen().x;
        const float relativeDistance = std::abs(cell.RectTran().LocalToScreen().x - center) / 260;
        cell.GetNode().transform.SetScale(Vector3(std::max(1 - relativeDistance * 0.4f, 0.5f)));
    }
    void OnScrollEnd(LoopView& view) override {
        eggNameText->SetText(Def::GetEggName(view.DataMidIdx() + 1));
    }

    // Tips

    int numberOfItems(VExpandGridView&) override { return static_cast<int>(std::size(tipTexts)); }
    float ExpandViewInnerContentHeight(VExpandGridView&, int) override { return 110; }
    VExpandableCell& ExepandViewDidCreateItem(VExpandGridView& list, int idx) override {
        auto& row = list.AcquireCell<VExpandableCell>("Gallery/TourTip");
        const auto& [question, answer] = tipTexts[idx];
        row.GetNode().Find("Name")->Get<UIText>()->SetText(question);
        row.GetNode().Find("Inner/Text")->Get<UIText>()->SetText(answer);
        return row;
    }

private:
    static constexpr std::pair<const char*, const char*> tipTexts[] = {
        {"Who may sleep here?", "Every Ruvo that you carry to the nest. It has room for one."},
        {"What is in the eggs?", "Nobody knows! But the brighter an egg, the rarer its Ruvo."},
        {"Can I wake my Ruvo?", "Carry another one to the nest, and it makes room."}};

    static void ScaleArea(OnDropArea& area, float scale) {
        Play(ScaleTo(area.GetNode(), Vector3(scale), 0.15f));
    }

    void Invite(std::shared_ptr<Ruvo> ruvo) {
        const std::string name = Def::GetRuvoName(ruvo->SpeciesId());
        HUD* const hud = HUDController::createHUD(
            "Good night?", Format("Shall {0} sleep in the nest?", name), HUD::HUDType::kTrueFalse);
        Listen(hud->push(true).OnAlertButtonDidClickEvent, [=, this](HUD&, int32_t button) {
            if (button != HUD::kBtnTrue) return;
            sleepingRuvo = ruvo;
            sleeperImage->SetSprite(Def::GetBattleRuvoIcon(ruvo->SpeciesId()));
            sleeperImage->GetNode().SetActive(true);
            hintText->SetText(name + " is fast asleep.");
            ruvoStrip->reloadData(false);
        });
    }

    host::Part<LoopView> eggs{this, "Eggs"};
    host::Part<UIText> eggNameText{this, "EggName"};
    host::Part<host::Image> sleeperImage{this, "Nest/Sleeper"};
    host::Part<UIText> hintText{this, "Nest/Hint"};
    host::Part<VExpandGridView> tips{this, "Tips"};
    host::Part<DragDropGridView> ruvoStrip{this, "Dock/Strip"};
    host::Part<host::RectTransform> hand{this, "Hand"};
    host::Ref<GameCharacterGridViewItemCell> draggedCell;
    RuvoList ruvos;
    std::shared_ptr<Ruvo> sleepingRuvo;
};

/// Gives the camp an empty background, so that the 3D world is visible.
void AddEmptyBackground() {
    const std::string file = "assets/bundles/staticdata/UIExtraData.json~";
    Json data = ParseJson(host::ReadFile(file).value(), file);
    data["uiBgdata"].push_back({{"bgName", "EmptyBg"}, {"uiName", {"TourCamp"}}});
    Service<UIExtraData>().Load(data, file);
}

}  // namespace

void ShowTour(std::function<void()> onExit) {
    Service<host::ComponentRegistry>()
        .Register<TourScene, TourCamp, TourRuvo, TourNest, LoopViewItem>();
    AddEmptyBackground();
    host::CreateFromTemplate("Scenes/Tour").Get<TourScene>()->onExit = std::move(onExit);
}

}  // namespace ruvo
