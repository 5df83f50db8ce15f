#pragma once

#include "definitions/rows/RuvoUiDisplay.h"
#include "host/ui/Image.h"

namespace ruvo {

/// Displays a species' large portrait.
class GameCharacterBigIcon : public host::Component {
public:
    using Requires = std::tuple<host::Image>;

    /// A placeholder species ID for unknown creatures.
    static constexpr int32_t unknownSpeciesId = -999;

    void OnCreated() override;
    void OnDisabled() override;
    void OnDestroyed() override { UnloadLastImage(); }

    void SetRuvo(int32_t speciesId);
    /// Shows an egg of the given grade instead of a portrait.
    void ShowEgg(int32_t grade);
    /// Positions, rotates and scales the portrait relative to the template.
    void SetLayout(const RuvoUiDisplay& layout);
    void UnloadLastImage();
    /// Loads a species' portrait, or a placeholder if the species is unknown. Returns null if the
    /// image is missing. Call `UnloadLastImage` before loading another portrait.
    host::SpritePtr GetRuvoIconBig(int32_t speciesId);

    host::RectTransform& rectTransform() const { return *host::RectTransform::Of(&GetNode()); }
    /// Whether the portrait is unloaded when this component is disabled.
    bool ClearOnDisable() const { return clearOnDisable; }
    void SetClearOnDisable(bool value) { clearOnDisable = value; }

private:
    std::string lastLoadAssetPath;
    RuvoUiDisplay originalLayout;
    bool clearOnDisable = true;

public:
    static constexpr auto fields =
        Fields(Field("clearOnDisable", &GameCharacterBigIcon::clearOnDisable));
};

}  // namespace ruvo
