#pragma once

#include "base/DateTime.h"
#include "creatures/GameCharacterGridViewItemCell.h"
#include "creatures/RuvoAttributeCommonUI.h"
#include "ui/lists/GridView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A list item for a market listing, showing the time left until it expires.
class TradeCharCell : public GridViewItem {
public:
    enum class Mode : int32_t { Browse = 0, OnMarket = 1, Sold = 2 };

    void OnCreated() override;
    void OnFrame() override { ShowRemainingTime(); }

    void Init(Mode mode, std::shared_ptr<Ruvo> ruvo, int32_t price, DateTime timeStamp);

    std::function<void(TradeCharCell&)> onClickDelete, onClickBuy;

private:
    void UpdateView();
    void ShowRemainingTime();

    Mode currentMode = Mode::Browse;
    std::shared_ptr<Ruvo> ruvodata;
    int32_t price = 0;
    DateTime targetTimeStamp;
    host::Ref<GameCharacterGridViewItemCell> ruvoIcon;
    host::Ref<RuvoAttributeCommonUI> ruvoAttributes;

    host::Part<host::RectTransform> iconLocator{this, "IconLocator"};
    host::Part<host::RectTransform> attributeLocator{this, "AttributeLocator"};
    host::Part<UIText> txtPrice{this, "Price/Text"};
    host::Part<UIText> txtRuvoName{this, "RuvoName/Image/TxtRuvoName"};
    host::Part<UIText> txtTime{this, "TimeRemain/Text"};
    host::Part<UIButton> btnDelete{this, "BtnDelete"};
    host::Part<UIButton> btnBuy{this, "BtnBuy"};
    host::Part<UIButton> btnConfirm{this, "BtnConfirm"};
};

}  // namespace ruvo
