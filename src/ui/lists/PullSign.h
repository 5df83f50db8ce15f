#pragma once

#include "host/objects/Part.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

/// Comes in from the end beyond which a list is pulled. Its arrow turns round once letting go asks
/// for new data, and then it waits with the player until they have come.
class PullSign : public host::Component {
public:
    enum class State { Pulled, Asking, Waiting };

    /// In every frame. `way` is the share that the list has been pulled of what counts, or less
    /// than 0 beyond its bottom.
    void Show(float way, State state);

private:
    host::Part<host::Node> arrow{this, "Arrow"};
    host::Part<host::Node> waiting{this, "Waiting"};
    bool isAtBottom = false;
    /// How much of it is seen, and how far the arrow has turned.
    float shown = 0, turned = 0;
    /// How much of the list's upper end something covers.
    float covered = 0;

public:
    static constexpr auto fields = Fields(Field("covered", &PullSign::covered));
};

}  // namespace ruvo
