#pragma once

#include "host/objects/Part.h"
#include "host/ui/Selectable.h"

namespace ruvo {

/// A strip of tabs, of which the chosen one is larger and lies over its neighbours.
class CommonTagGroup : public host::Component {
public:
    void OnCreated() override;

    /// Shows a tab as its toggle stands.
    void ChangeToggle(int32_t idx);
    /// Shows or hides a tab, if there is one.
    void SetTabActive(int32_t idx, bool value);
    void SetToggleOn(int32_t idx);

    /// A tab has been chosen.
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
