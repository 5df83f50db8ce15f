#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/JsonForm.h"
#include "definitions/def/Screens.h"
#include "definitions/def/Social.h"
#include "host/render/Color.h"

namespace ruvo {

/// A background or a building, and the screens that belong to it.
struct UiBackgroundPair {
    std::string bgName;
    std::vector<std::string> uiName;

    static constexpr auto fields = Fields(Field("bgName", &UiBackgroundPair::bgName),
                                          Field("uiName", &UiBackgroundPair::uiName));
};

/// The parts of which alliances compose their coats of arms: sprites and colours.
struct CoatData {
    std::vector<std::string> bg, pattern, icon, colorHEX;

    static constexpr auto fields =
        Fields(Field("bg", &CoatData::bg), Field("pattern", &CoatData::pattern),
               Field("icon", &CoatData::icon), Field("colorHEX", &CoatData::colorHEX));
};

/// The buttons of each panel at home.
struct HomeSubPanelData {
    std::vector<std::string> castleBtns, battleBtns, breedingBtns, tradeBtns;

    static constexpr auto fields = Fields(Field("castleBtns", &HomeSubPanelData::castleBtns),
                                          Field("battleBtns", &HomeSubPanelData::battleBtns),
                                          Field("breedingBtns", &HomeSubPanelData::breedingBtns),
                                          Field("tradeBtns", &HomeSubPanelData::tradeBtns));
};

/// A colour by name.
struct UiColorCode {
    std::string key, color;

    static constexpr auto fields =
        Fields(Field("key", &UiColorCode::key), Field("color", &UiColorCode::color));
};

/// What the designers decide about screens. It exists once; what is loaded last counts.
class UIExtraData {
public:
    /// Takes over "UIExtraData.json~".
    void Load(const Json& json, std::string_view source = "UIExtraData.json~");

    const std::vector<UiBackgroundPair>& GetBgData() const { return stored.uiBgdata; }
    const HomeSubPanelData& GetHomeSubPanelData() const { return stored.homeSubPanelData; }
    const CoatData& GetCoatData() const { return stored.coatData; }
    const std::vector<std::string>& GetCoatData(Def::CoatType type) const;

    /// Screens on which an invitation to battle does not show.
    const std::vector<std::string>& IgnoreGlobalInvite() const { return stored.ignoreGlobalInvite; }
    /// Screens during which the home's 3D view is off.
    const std::vector<std::string>& DisableRenderLayer() const { return stored.disableRenderLayer; }
    /// Screens that the home's menu makes room for.
    const std::vector<std::string>& DisableRenderTopLayer() const {
        return stored.disableRenderTopLayer;
    }

    /// The building of a screen, and a screen of a building; empty when there is none.
    std::string GetScene3DNameByUI(std::string_view ui) const;
    std::string GetUiNameByScene3D(std::string_view building, int32_t index) const;

    /// Grey when the colour is not given.
    host::Color GetUiColorCode(Def::UiColorCode code) const;
    /// The colour of a stored name; unknown names count as `commonLightFront`.
    static Def::UiColorCode ParseStringToUiColorCode(std::string_view name);

private:
    struct Stored {
        std::vector<UiBackgroundPair> uiBgdata;
        CoatData coatData;
        HomeSubPanelData homeSubPanelData;
        std::vector<std::string> ignoreGlobalInvite, disableRenderLayer, disableRenderTopLayer;
        std::vector<UiBackgroundPair> uiScene3DPair;
        std::vector<UiColorCode> uiColorCode;

        static constexpr auto fields =
            Fields(Field("uiBgdata", &Stored::uiBgdata), Field("coatData", &Stored::coatData),
                   Field("homeSubPanelData", &Stored::homeSubPanelData),
                   Field("ignoreGlobalInvite", &Stored::ignoreGlobalInvite),
                   Field("disableRenderLayer", &Stored::disableRenderLayer),
                   Field("disableRenderTopLayer", &Stored::disableRenderTopLayer),
                   Field("uiScene3DPair", &Stored::uiScene3DPair),
                   Field("uiColorCode", &Stored::uiColorCode));
    };

    Stored stored;
    std::map<Def::UiColorCode, host::Color> colors;
};

}  // namespace ruvo
