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

/// A background or building, and the screens that belong to it.
struct UiBackgroundPair {
    std::string bgName;
    std::vector<std::string> uiName;

    static constexpr auto fields = Fields(Field("bgName", &UiBackgroundPair::bgName),
                                          Field("uiName", &UiBackgroundPair::uiName));
};

/// The sprites and colours that are available for coats of arms.
struct CoatData {
    std::vector<std::string> bg, pattern, icon, colorHEX;

    static constexpr auto fields =
        Fields(Field("bg", &CoatData::bg), Field("pattern", &CoatData::pattern),
               Field("icon", &CoatData::icon), Field("colorHEX", &CoatData::colorHEX));
};

/// The buttons of each panel in the home scene.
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

/// Static data for screens, such as backgrounds and colours. A singleton.
class UIExtraData {
public:
    /// Loads "UIExtraData.json~". Replaces any previous data.
    void Load(const Json& json, std::string_view source = "UIExtraData.json~");

    const std::vector<UiBackgroundPair>& GetBgData() const { return tables.uiBgdata; }
    const HomeSubPanelData& GetHomeSubPanelData() const { return tables.homeSubPanelData; }
    const CoatData& GetCoatData() const { return tables.coatData; }
    const std::vector<std::string>& GetCoatData(Def::CoatType type) const;

    /// Screens that suppress public duel invitations.
    const std::vector<std::string>& IgnoreGlobalInvite() const { return tables.ignoreGlobalInvite; }
    /// Screens that pause rendering of the home's 3D scene.
    const std::vector<std::string>& DisableRenderLayer() const { return tables.disableRenderLayer; }
    /// Screens that hide the home's menu.
    const std::vector<std::string>& DisableRenderTopLayer() const {
        return tables.disableRenderTopLayer;
    }

    /// Return the building that belongs to a screen, or a screen that belongs to a building. Empty
    /// if there is none.
    std::string GetScene3DNameByUI(std::string_view ui) const;
    std::string GetUiNameByScene3D(std::string_view building, int32_t index) const;

    /// Returns grey if the colour isn't defined.
    host::Color GetUiColorCode(Def::UiColorCode code) const;
    /// Returns a colour's code by its name, or `commonLightFront` if the name is unknown.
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
    std::map<Def::UiColorCode, host::Color> colors;
};

}  // namespace ruvo
