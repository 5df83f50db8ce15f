#pragma once

#include <vector>

#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// A ball icon with an optional hint frame.
class BallUIHandler : public host::Component {
public:
    void OnCreated() override;

    void SetActiveHints(bool active);
    host::Image& GetImage() const { return *image; }
    void SetColor(int32_t ballId);
    void SetSize(Vector2 size);
    /// Shows the skill icon at `index`. Indices past the last icon wrap around.
    void SetSkillIcon(int32_t index);
    void ScaleUpAnimation();

private:
    host::Part<host::Image> image{this, ""};
    std::vector<host::SpritePtr> skillIcon;
    host::Ref<host::RectTransform> hintsGroup;

public:
    static constexpr auto fields = Fields(Field("skillIcon", &BallUIHandler::skillIcon),
                                          Field("hintsGroup", &BallUIHandler::hintsGroup));
};

}  // namespace ruvo
