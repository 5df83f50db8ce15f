#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/JsonSerializer.h"
#include "definitions/def/Screens.h"
#include "definitions/def/Social.h"
#include "host/render/Color.h"

namespace ruvo {

/// The names of the screens associated with a background or building.
struct UiBackgroundPair {
    std::string bgName;
    std::vector<std::string> uiName;

    static constexpr auto fields = Fields(Field("bgName", &UiBackgroundPair::bgName),
                                          Field("uiName", &UiBackgroundPair::uiName));
};

/// The sprites and colours available for coats of arms.
struct CoatData {
    std::vector<std::string> bg, pattern, icon, colorHEX;

    static constexpr auto fields =
        Fields(Field("bg", &CoatData::bg), Field("pattern", &CoatData::pattern),
               Field("icon", &CoatData::icon), Field("colorHEX", &CoatData::colorHEX));
};

/// The names of the buttons on each panel in the home scene.
struct HomeSubPanelData {
    std::vector<std::string> castleBtns, battleBtns, breedingBtns, tradeBtns;

    static constexpr auto fields = Fields(Field("castleBtns", &HomeSubPanelData::castleBtns),
                                          Field("battleBtns", &HomeSubPanelData::battleBtns),
                                          Field("breedingBtns", &HomeSubPanelData::breedingBtns),
                                          Field("tradeBtns", &HomeSubPanelData::tradeBtns));
};

/// A named colour.
struct UiColorCode {
    std::string key, color;

    static constexpr auto fields =
        Fields(Field("key", &UiColorCode::key), Field("color", &UiColorCode::color));
};

/// A singleton that provides static UI data, such as backgrounds and colours.
class UIExtraData {
public:
    /// Loads the tables from `json`, replacing any previous data. `source` is the file name for
    /// error messages.
    void Load(const Json& json, std::string_view source = "UIExtraData.json~");

    const std::vector<UiBackgroundPair>& GetBgData() const { return tables.uiBgdata; }
    const HomeSubPanelData& GetHomeSubPanelData() const { return tables.homeSubPanelData; }
    const CoatData& GetCoatData() const { return tables.coatData; }
    const std::vector<std::string>& GetCoatData(Def::CoatType type) const;

    /// Returns the names of the screens on which public duel invitations are suppressed.
    const std::vector<std::string>& IgnoreGlobalInvite() const { return tables.ignoreGlobalInvite; }
    /// Returns the names of the screens that pause rendering of the home scene.
    const std::vector<std::string>& DisableRenderLayer() const { return tables.disableRenderLayer; }
    /// Returns the names of the screens that hide the home scene's menu.
    const std::vector<std::string>& DisableRenderTopLayer() const {
        return tables.disableRenderTopLayer;
    }

    /// Returns the name of the building associated with a screen, or an empty string if there is
    /// none.
    std::string GetScene3DNameByUI(std::string_view ui) const;
    /// Returns the name of the building's screen at `index`, or an empty string if there is none.
    std::string GetUiNameByScene3D(std::string_view building, int32_t index) const;

    /// Returns the colour for a code, or grey if the code isn't defined.
    host::Color GetUiColorCode(Def::UiColorCode code) const;
    /// Returns the code for the named colour, or `commonLightFront` if the name is unknown.
    static Def::UiColorCode ParseStringToUiColorCode(std::string_view name);

private:
    struct Tables {
        std::vector<UiBackgroundPair> uiBgdata;
        CoatData coatData;
        HomeSubPanelData homeSubPanelData;
        std::vector<std::string> ignoreGlobalInvite, disableRenderLayer, disableRenderTopLayer;
        std::vector<UiBackgroundPair> uiScene3DPair;
        std::vector<UiColorCode> uiColorCode;

        static constexpr auto fields =
            Fields(Field("uiBgdata", &Tables::uiBgdata), Field("coatData", &Tables::coatData),
                   Field("homeSubPanelData", &Tables::homeSubPanelData),
                   Field("ignoreGlobalInvite", &Tables::ignoreGlobalInvite),
                   Field("disableRenderLayer", &Tables::disableRenderLayer),
                   Field("disableRenderTopLayer", &Tables::disableRenderTopLayer),
                   Field("uiScene3DPair", &Tables::uiScene3DPair),
                   Field("uiColorCode", &Tables::uiColorCode));
    };

    Tables tables;
    std::map<Def::UiColorCode, host::Color> colorsByCode;
};

}  // namespace ruvo
