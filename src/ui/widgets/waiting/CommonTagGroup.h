#pragma once

#include "host/objects/Part.h"
#include "host/ui/Selectable.h"

namespace ruvo {

/// A tab bar. The selected tab is larger and drawn above the others.
class CommonTagGroup : public host::Component {
public:
    void OnCreated() override;

    /// Updates a tab's size and order to match its toggle.
    void ChangeToggle(int32_t idx);
    /// Shows or hides a tab. Does nothing if it doesn't exist.
    void SetTabActive(int32_t idx, bool value);
    void SetToggleOn(int32_t idx);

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
