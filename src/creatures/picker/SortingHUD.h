#pragma once

#include <array>

#include "definitions/def/Creatures.h"
#include "host/ui/Selectable.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A popup for sorting creatures or market listings. Creatures can also be filtered by nature.
class SortingHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::SortingHUD;

    enum class Mode : int32_t { Team = 0, Trade = 1 };
    /// The `setData` key for what to sort: creatures (the default) or market listings.
    static constexpr DataKey<Mode> kMode{"kMode"};

    void OnCreated() override;
    void setData(const Dictionary& data) override;
    void Show() override;

private:
    void InitTeamSorting(Def::SortingOptions option, bool isDescending);
    void InitTradeSorting(Def::SortingOptions option, bool isDescending);
    /// Shows the available options and selects `option`, or the first available one if `option`
    /// isn't among them.
    void Init(Def::SortingOptions option, bool isDescending,
              std::initializer_list<Def::SortingOptions> availableOptions);
    void ApplyRuvoSorting() const;
    void ApplySortingAuctionSeller() const;
    Def::SortingOptions GetSelectedOption(Def::SortingOptions last) const;

    struct OptionToggle {
        host::Part<host::Toggle> toggle;
        Def::SortingOptions option;
    };
    struct NatureToggle {
        host::Part<host::Toggle> toggle;
        Def::Nature nature;
    };

    Mode currentMode = Mode::Team;

    host::Part<UIButton> btnApply{this, "bg/btnApply"};
    std::array<OptionToggle, 8> options{
        {{{this, "bg/Layout/Options/Layout/0/LV"}, Def::SortingOptions::Level},
         {{this, "bg/Layout/Options/Layout/0/TIME"}, Def::SortingOptions::Time},
         {{this, "bg/Layout/Options/Layout/0/LP"}, Def::SortingOptions::LP},
         {{this, "bg/Layout/Options/Layout/1/HP"}, Def::SortingOptions::HP},
         {{this, "bg/Layout/Options/Layout/1/ATK"}, Def::SortingOptions::AD},
         {{this, "bg/Layout/Options/Layout/1/DEF"}, Def::SortingOptions::AR},
         {{this, "bg/Layout/Options/Layout/2/MATK"}, Def::SortingOptions::AP},
         {{this, "bg/Layout/Options/Layout/2/MDEF"}, Def::SortingOptions::MR}}};
    std::array<host::Part<host::Node>, 3> optionGroup{{{this, "bg/Layout/Options/Layout/0"},
                                                       {this, "bg/Layout/Options/Layout/1"},
                                                       {this, "bg/Layout/Options/Layout/2"}}};
    host::Part<host::Node> natureFilterGroup{this, "bg/Layout/NatureFilterGroup"};
    std::array<NatureToggle, 4> natureToggles{
        {{{this, "bg/Layout/NatureFilterGroup/Toggles/0"}, Def::Nature::Fire},
         {{this, "bg/Layout/NatureFilterGroup/Toggles/1"}, Def::Nature::Wood},
         {{this, "bg/Layout/NatureFilterGroup/Toggles/2"}, Def::Nature::Ground},
         {{this, "bg/Layout/NatureFilterGroup/Toggles/3"}, Def::Nature::Water}}};
    host::Part<host::Toggle> ascendingToggle{this, "bg/Layout/Order/Ascending"};
    host::Part<host::Toggle> descending{this, "bg/Layout/Order/Descending"};
};

}  // namespace ruvo
