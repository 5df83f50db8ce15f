#pragma once

#include "host/ui/Image.h"

namespace ruvo {

/// Tints images with colours from the shared colour table when the component is created.
class UIAwakeTintColor : public host::Component {
public:
    struct ObjectColorPair {
        host::Ref<host::Image> target;
        /// The name of a colour in the shared colour table.
        std::string color;

        static constexpr auto fields = Fields(Field("target", &ObjectColorPair::target),
                                              Field("color", &ObjectColorPair::color));
    };

    void OnCreated() override;

private:
    std::vector<ObjectColorPair> data;

public:
    static constexpr auto fields = Fields(Field("data", &UIAwakeTintColor::data));
};

}  // namespace ruvo
