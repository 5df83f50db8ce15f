#pragma once

#include "definitions/rows/RuvoUiDisplay.h"
#include "host/ui/Image.h"

namespace ruvo {

/// The large portrait of a species. Its texture is loaded on demand.
class GameCharacterBigIcon : public host::Component {
public:
    using Requires = std::tuple<host::Image>;

    /// A special species ID for unknown creatures.
    static constexpr int32_t unknownSpecies = -999;

    void OnCreated() override;
    void OnDisabled() override;
    void OnDestroyed() override { UnloadLastImage(); }

    void SetRuvo(int32_t pid);
    /// Shows an egg of the given grade instead of a portrait.
    void ShowEgg(int32_t grade);
    /// Sets the portrait's position, rotation and scale, relative to the template. Each species has
    /// its own layout, and so do eggs.
    void SetLayout(const RuvoUiDisplay& display);
    void UnloadLastImage();
    /// Loads a portrait. Returns null if it doesn't exist. The portrait stays loaded until
    /// `UnloadLastImage` is called.
    host::SpritePtr GetRuvoIconBig(int32_t pid);

    host::RectTransform& rectTransform() const { return *host::RectTransform::Of(&GetNode()); }
    /// Whether to unload the portrait when the object is hidden. If false, it can reappear without
    /// loading again.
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
