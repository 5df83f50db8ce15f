#pragma once

#include <array>
#include <optional>

#include "definitions/def/Screens.h"
#include "ui/lists/UITwoHandleSlider.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"
#include "wire/messages/RequestParts.h"

namespace ruvo {

/// A range slider for filtering by one attribute.
class SearchHUDAttrElement : public host::Component {
public:
    void OnCreated() override;

    void Init(AuctionFilterType type) { attribute = type; }
    void Init(AuctionFilterType type, int32_t lowerValue, int32_t upperValue);
    /// Resets the slider to its full range.
    void ResetSlider() { slider->Init(); }
    /// Returns the selected range as a search condition, or `std::nullopt` for the full range.
    std::optional<AuctionFilterCondition> GetOptionPack() const;

private:
    /// Returns true if the range has no upper bound, i.e. the upper handle is at the maximum.
    bool IsOpenEnded() const { return slider->ValueR() >= max; }

    float min = 0, max = 300;
    AuctionFilterType attribute{};

    host::Part<UIText> txtMin{this, "TwoHandleSlider/Container/LeftHandle/Text"};
    host::Part<UIText> txtMax{this, "TwoHandleSlider/Container/RightHandle/Text"};
    host::Part<UITwoHandleSlider> slider{this, "TwoHandleSlider"};

public:
    static constexpr auto fields =
        Fields(Field("min", &SearchHUDAttrElement::min), Field("max", &SearchHUDAttrElement::max));
};

/// A popup for filtering market listings by nature and attributes.
class SearchHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::SearchHUD;

    void OnCreated() override;
    /// Shows the popup and restores the last search filter.
    void Show() override;

    /// Called when the player starts the search.
    std::function<void()> onConfirm;

private:
    void Init();
    void InitToggle(int32_t value);
    void OnReset();
    void OnClickConfirm();
    void SendSearch();
    /// Returns a bitmask of the selected natures. If none are selected, returns all natures.
    int32_t GetSelectedNatures() const;

    std::array<host::Part<host::Toggle>, 4> tgNature{{{this, "bg/NatureFilterGroup/Toggles/0"},
                                                      {this, "bg/NatureFilterGroup/Toggles/1"},
                                                      {this, "bg/NatureFilterGroup/Toggles/2"},
                                                      {this, "bg/NatureFilterGroup/Toggles/3"}}};
    struct AttributeRange {
        host::Part<SearchHUDAttrElement> element;
        AuctionFilterType type;
    };
    std::array<AttributeRange, 5> ranges{
        {{{this, "bg/Attributes/HP"}, AuctionFilterType::kAuctionFilterPetHPRange},
         {{this, "bg/Attributes/ATK"}, AuctionFilterType::kAuctionFilterPetATKRange},
         {{this, "bg/Attributes/DEF"}, AuctionFilterType::kAuctionFilterPetDEFRange},
         {{this, "bg/Attributes/MATK"}, AuctionFilterType::kAuctionFilterPetAPRange},
         {{this, "bg/Attributes/MDEF"}, AuctionFilterType::kAuctionFilterPetMRRange}}};
    host::Part<UIButton> btnCancel{this, "bg/btnCancel"};
    host::Part<UIButton> btnConfirm{this, "bg/btnConfirm"};
    host::Part<UIButton> btnReset{this, "bg/btnReset"};
};

}  // namespace ruvo
