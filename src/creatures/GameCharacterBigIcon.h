#pragma once

#include "definitions/rows/RuvoUiDisplay.h"
#include "host/ui/Image.h"

namespace ruvo {

/// The large portrait of a species. It is only in memory while somebody shows it.
class GameCharacterBigIcon : public host::Component {
public:
    using Requires = std::tuple<host::Image>;

    /// What stands for a creature that nobody knows.
    static constexpr int32_t unknown = -999;

    void OnCreated() override;
    void OnDisabled() override;
    void OnDestroyed() override { UnloadLastImage(); }

    void SetRuvo(int32_t pid);
    /// An egg of a grade, in place of a portrait.
    void ShowEgg(int32_t grade);
    /// Each species, and an egg, stands a little differently in the picture's place in the
    /// template.
    void Place(const RuvoUiDisplay& display);
    void UnloadLastImage();
    /// Loads a portrait, which this object then holds; none when there is no such picture.
    host::SpritePtr GetRuvoIconBig(int32_t pid);

    host::RectTransform& rectTransform() const { return *host::RectTransform::Of(&GetNode()); }
    /// Whether the portrait goes when the object is hidden. Otherwise it is there again at once.
    bool ClearOnDisable() const { return clearOnDisable; }
    void SetClearOnDisable(bool value) { clearOnDisable = value; }

private:
    std::string lastLoadAssetPath;
    RuvoUiDisplay original;
    bool clearOnDisable = true;

public:
    static constexpr auto fields =
        Fields(Field("clearOnDisable", &GameCharacterBigIcon::clearOnDisable));
};

}  // namespace ruvo
