#pragma once

#include "host/objects/Part.h"
#include "host/ui/Selectable.h"

namespace ruvo {

/// A tab bar that enlarges the selected tab.
class CommonTagGroup : public host::Component {
public:
    void OnCreated() override;

    /// Updates a tab's size and z-order to match its toggle's state. If the toggle is on, raises
    /// `OnTagChanged`.
    void ChangeToggle(int32_t index);
    /// Shows or hides a tab. Does nothing if the tab doesn't exist.
    void SetTabVisible(int32_t index, bool value);
    void SetToggleOn(int32_t index);

    /// Raised when a tab is selected.
    Event<host::Toggle&, int32_t> OnTagChanged;

private:
    host::Toggle* Find(int32_t idx) const;

    std::vector<host::Ref<host::Toggle>> toggles;
    std::vector<int32_t> siblings;
    bool doSpacing = true;
    Vector2 spacing{0};
    Vector3 normalSize{1};
    Vector3 bigSize{1.1f};

public:
    static constexpr auto fields = Fields(Field("doSpacing", &CommonTagGroup::doSpacing),
                                          Field("spacing", &CommonTagGroup::spacing),
                                          Field("normalSize", &CommonTagGroup::normalSize),
                                          Field("bigSize", &CommonTagGroup::bigSize));
};

}  // namespace ruvo
