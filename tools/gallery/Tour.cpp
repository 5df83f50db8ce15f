#include "tools/gallery/Tour.h"

#include "base/Text.h"
#include "creatures/GameCharacterGridViewItemCell.h"
#include "creatures/items/GotItemHUD.h"
#include "creatures/model/BattleCharacters.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/rows/Creatures.h"
#include "host/device/Input.h"
#include "host/objects/ComponentTypes.h"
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
        camera->RegisterTarget(*this, *box, [this](const auto&, int32_t, TouchState state) {
            // Touches that start on the UI aren't received here.
            if (state == TouchState::EndTouch) OpenBox();
            return TouchHandledState::Handled;
        });
    }
    void OnStarted() override { GetUIHolder().Push("TourCamp", {}, UIManagerTransition::kAniNone); }
    void OnFrame() override {
        if (Service<host::Input>().WasPressed(host::Key::Back) && !OnBackPressed()) GoBack();
    }
    void IUIButtonClicked(host::Component& sender, const AnyRef&) override {
        if (sender.GetNode().Name() == "BtnClose") GoBack();
    }

    std::function<void()> onLeave;

private:
    void GoBack() {
        if (!GetUIHolder().isLast()) {
            GetUIHolder().Back();
        } else if (onLeave) {
            onLeave();
        }
    }

    void OpenBox() {
        using enum Def::ItemCategory;
        const auto egg = NewRuvo("gift", 1 + opened % 12, RuvoStatus::kLocateEgg);
        const ItemList gifts[] = {
            {{3, Egg, 1, egg}},
            {{1, Coins, 250}, {62, LpPotion, 1}, {1, Coins, 90}, {139, DoubleExpMoney, 2}},
            {{140, DoubleFever, 1}}};
        Def::PushGotItemHUD(gifts[opened++ % std::size(gifts)], {}, "common/received");
        host::Node& node = box->GetNode();
        Play(ScaleTo(node, {1.2f, 0.85f, 1}, 0.1f),
             ScaleTo(node, Vector3(1), 0.5f).Ease(host::Ease::OutBounce));
    }

    host::Part<RaycastColliderCamera> camera{this, "Eye"};
    host::Part<host::BoxCollider> box{this, "World/Box"};
    std::size_t opened = 0;
};

/// A screen for training and naming a creature.
class TourCamp : public UIBaseView {
public:
    void OnCreated() override {
        UIBaseView::OnCreated();
        Listen(train->Clicked, [this] { Train(); });
        Listen(name->EditEnded, [this](const std::string& text) { SetName(text); });
        Listen(list->Clicked, [this] { Holder()->Push("TourRuvo"); });
        Listen(nest->Clicked, [this] { Holder()->Push("TourNest"); });
        ruvo = NewRuvo("friend", 6);
        SetName(Def::GetRuvoName(ruvo->PID()));
        bar->SetData(ruvo->Exp(), ruvo->Exp(), ruvo->RuvoData().exp);
        ShowLevel();
    }

private:
    void Train() {
        if (bar->IsAnimating()) return;
        const int32_t before = ruvo->Exp();
        ruvo->LevelUp(before + 60 * ruvo->Level());
        bar->SetData(before, ruvo->Exp(), ruvo->RuvoData().exp, {}, [this](bool) { ShowLevel(); });
        bar->PlayAnimation();
    }
    void ShowLevel() { level->SetText(Format("Lv {0}", ruvo->Level())); }

    void SetName(const std::string& text) {
        if (!RequirmentChecker::Check(text, RequirmentCheckerSetting::REQ_BOUNDSIZE, 2, 12)) {
            name->SetText(known);
            return;
        }
        known = text;
        name->SetText(known);
        title->SetText(known + "'s camp");
    }

    host::Part<UIText> title{this, "AnimatedTitle/Title"};
    host::Part<host::InputField> name{this, "Card/Name"};
    host::Part<UIText> level{this, "Card/Level"};
    host::Part<ExpBar> bar{this, "Card/Exp"};
    host::Part<UIButton> train{this, "Card/Train"};
    host::Part<UIButton> list{this, "Dock/Buttons/List"};
    host::Part<UIButton> nest{this, "Dock/Buttons/Nest"};
    std::shared_ptr<Ruvo> ruvo;
    std::string known;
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
            ruvos.push_back(NewRuvo(std::to_string(i), 1 + i * 7 % 12, status, i * 7919 % 9000));
        }
        grid->SetDelegates(*this);
        grid->setRefreshGridViewDelegate(this);
        Def::SetGridViewSizeX(*grid, Trans2D().Width(), grid->CellSize(), grid->paddingSize);
        Listen(sort->Clicked, [this] {
            Sort(order == Level ? Power : order == Power ? HP : Level);
        });
        Sort(Level);
    }
    void OnFrame() override { hint->SetActive(grid->ContentOffset().y < -20); }

    int numberOfItems(GridView&) override { return static_cast<int>(ruvos.size()); }
    GridViewItem& gridViewDidCreateItem(GridView&, int idx) override {
        auto& cell = grid->TakeCell<GameCharacterGridViewItemCell>(cellTemplate);
        Fill(cell, idx);
        return cell;
    }
    void gridViewItemDidClick(GridView&, GridViewItem&, int idx, Vector2) override {
        const auto& ruvo = ruvos.at(static_cast<std::size_t>(idx));
        if (ruvo->Status() != RuvoStatus::kLocateUnknown) return;
        if (std::erase(chosen, ruvo) == 0) chosen.push_back(ruvo);
        count->SetText(Format("{0} chosen", chosen.size()));
    }
    void gridViewDidUpdateCell(GridView&, GridViewItem& cell, int idx, Vector2) override {
        Fill(dynamic_cast<GameCharacterGridViewItemCell&>(cell), idx);
    }
    /// Pulling the list reverses its order.
    void OnRefresh(RefreshableGridview&) override {
        isDescending = !isDescending;
        Sort(order);
    }

private:
    using enum Def::SortingOptions;

    void Sort(Def::SortingOptions by) {
        order = by;
        std::ranges::stable_sort(ruvos, {}, [&](const auto& ruvo) {
            const int32_t value = by == Level ? ruvo->Exp()
                                  : by == HP  ? ruvo->HP()
                                              : Def::GetBattleValue(*ruvo);
            return isDescending ? -value : value;
        });
        sortDisplay->Refresh(by, isDescending);
        grid->reloadData(true);
    }
    void Fill(GameCharacterGridViewItemCell& cell, int idx) {
        if (idx >= numberOfItems(*grid)) return;
        const auto& ruvo = ruvos[static_cast<std::size_t>(idx)];
        cell.setData(ruvo, order, false);
        const auto place = std::ranges::find(chosen, ruvo);
        cell.SetSelected(place != chosen.end(), static_cast<int32_t>(place - chosen.begin()) + 1);
    }

    host::Part<RefreshableGridview> grid{this, "List"};
    host::Part<UIButton> sort{this, "Dock/Buttons/Sort"};
    host::Part<CommonSortButtonDisplay> sortDisplay{this, "Dock/Buttons/Sort"};
    host::Part<UIText> count{this, "Dock/Buttons/Count"};
    host::Part<host::Node> hint{this, "Pull"};
    RuvoList ruvos, chosen;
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
        for (int32_t species = 1; species <= 12; ++species) {
            ruvos.push_back(NewRuvo("n" + std::to_string(species), species));
        }
        carried = &Def::CreateGameCharacterGridViewItemCell(*hand);
        carried->ActiveRaycasts(false);
        hand->GetNode().SetActive(false);

        eggs->SetDelegate(this);
        eggs->ReloadData(true);
        OnScrollEnd(*eggs);
        tips->SetDelegate(this);
        tips->ReloadData(true);

        strip->SetDelegates(*this);
        strip->SetDropDelegate(this);
        strip->reloadData(true);
    }

    // Creatures

    int numberOfItems(GridView&) override { return static_cast<int>(ruvos.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override {
        auto& cell = grid.TakeCell<GameCharacterGridViewItemCell>(cellTemplate);
        cell.setData(ruvos.at(static_cast<std::size_t>(idx)), Def::SortingOptions::Level, false);
        cell.SetOnTeam(cell.GetCachRuvo() == guest);
        return cell;
    }
    void OnDragOutItem(DragDropGridView& grid, GridViewItem& cell) override {
        const auto& ruvo = dynamic_cast<GameCharacterGridViewItemCell&>(cell).GetCachRuvo();
        if (ruvo == guest) return grid.CancelDrag();
        carried->setData(ruvo, Def::SortingOptions::Level, false);
        hand->GetNode().SetActive(true);
    }
    void OnDragingItem(DragDropGridView&, const host::PointerPtr& pointer) override {
        hand->SetAnchoredPosition(Trans2D().FromScreen(pointer->position));
    }
    void OnPointEnterArea(DragDropGridView&, OnDropArea& area) override { Grow(area, 1.08f); }
    void OnPointExitArea(DragDropGridView&, OnDropArea& area) override { Grow(area, 1); }
    void OnDropedItem(DragDropGridView&, GridViewItem&, OnDropArea* area) override {
        hand->GetNode().SetActive(false);
        if (area) Invite(carried->GetCachRuvo());
    }

    // Eggs

    LoopViewItem& OnCellCreate(LoopView& view, int dataIdx) override {
        auto& cell = view.TakeCell<LoopViewItem>("Gallery/TourEgg");
        cell.GetNode().Find("Icon")->Get<host::Image>()->SetSprite(Def::GetEggIcon(dataIdx + 1));
        return cell;
    }
    int GetTotalCell() override { return 5; }
    void OnCellMove(LoopView& view, LoopViewItem& cell) override {
        const float middle = host::RectTransform::Of(&view.GetNode())->ToScreen().x;
        const float away = std::abs(cell.RectTran().ToScreen().x - middle) / 260;
        cell.GetNode().transform.SetScale(Vector3(std::max(1 - away * 0.4f, 0.5f)));
    }
    void OnScrollEnd(LoopView& view) override {
        eggName->SetText(Def::GetEggName(view.DataMidIdx() + 1));
    }

    // Tips

    int numberOfItems(VExpandGridView&) override { return static_cast<int>(std::size(texts)); }
    float ExpandViewInnerContentHeight(VExpandGridView&, int) override { return 110; }
    VExpandableCell& ExepandViewDidCreateItem(VExpandGridView& list, int idx) override {
        auto& row = list.TakeCell<VExpandableCell>("Gallery/TourTip");
        const auto& [question, answer] = texts[idx];
        row.GetNode().Find("Name")->Get<UIText>()->SetText(question);
        row.GetNode().Find("Inner/Text")->Get<UIText>()->SetText(answer);
        return row;
    }

private:
    static constexpr std::pair<const char*, const char*> texts[] = {
        {"Who may sleep here?", "Every Ruvo that you carry to the nest. It has room for one."},
        {"What is in the eggs?", "Nobody knows! But the brighter an egg, the rarer its Ruvo."},
        {"Can I wake my Ruvo?", "Carry another one to the nest, and it makes room."}};

    static void Grow(OnDropArea& area, float scale) {
        Play(ScaleTo(area.GetNode(), Vector3(scale), 0.15f));
    }

    void Invite(std::shared_ptr<Ruvo> ruvo) {
        const std::string name = Def::GetRuvoName(ruvo->PID());
        HUD* const hud = HUDController::createHUD(
            "Good night?", Format("Shall {0} sleep in the nest?", name), HUD::HUDType::kTrueFalse);
        Listen(hud->push(true).OnAlertButtonDidClickEvent, [=, this](HUD&, int32_t button) {
            if (button != HUD::kBtnTrue) return;
            guest = ruvo;
            sleeper->SetSprite(Def::GetBattleRuvoIcon(ruvo->PID()));
            sleeper->GetNode().SetActive(true);
            hint->SetText(name + " is fast asleep.");
            strip->reloadData(false);
        });
    }

    host::Part<LoopView> eggs{this, "Eggs"};
    host::Part<UIText> eggName{this, "EggName"};
    host::Part<host::Image> sleeper{this, "Nest/Sleeper"};
    host::Part<UIText> hint{this, "Nest/Hint"};
    host::Part<VExpandGridView> tips{this, "Tips"};
    host::Part<DragDropGridView> strip{this, "Dock/Strip"};
    host::Part<host::RectTransform> hand{this, "Hand"};
    host::Ref<GameCharacterGridViewItemCell> carried;
    RuvoList ruvos;
    std::shared_ptr<Ruvo> guest;
};

/// Gives the camp an empty background, so that the 3D world is visible.
void AddEmptyBackground() {
    const std::string file = "assets/bundles/staticdata/UIExtraData.json~";
    Json data = ParseJson(host::ReadFile(file).value(), file);
    data["uiBgdata"].push_back({{"bgName", "EmptyBg"}, {"uiName", {"TourCamp"}}});
    Service<UIExtraData>().Load(data, file);
}

}  // namespace

void ShowTour(std::function<void()> onLeave) {
    Service<host::ComponentTypes>()
        .Register<TourScene, TourCamp, TourRuvo, TourNest, LoopViewItem>();
    AddEmptyBackground();
    host::CreateFromTemplate("Scenes/Tour").Get<TourScene>()->onLeave = std::move(onLeave);
}

}  // namespace ruvo
