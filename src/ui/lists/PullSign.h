#pragma once

#include "host/objects/Part.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

/// A list's pull-to-refresh indicator. Its arrow flips once the list has been pulled far enough to
/// refresh. While data is loading, it shows a waiting animation instead of the arrow.
class PullSign : public host::Component {
public:
    enum class State { Pulled, Triggered, Waiting };

    /// Updates the indicator. Must be called in every frame.
    ///
    /// `pull` is the pull distance: 1 triggers a refresh at the top of the list, -1 at the bottom.
    void Show(float pull, State state);

private:
    host::Part<host::Node> arrow{this, "Arrow"};
    host::Part<host::Node> waiting{this, "Waiting"};
    bool isAtBottom = false;
    /// How far the indicator has slid in and the arrow has flipped, from 0 to 1.
    float slideProgress = 0, flipProgress = 0;
    /// The height of the elements that cover the top of the list.
    float covered = 0;

public:
    static constexpr auto fields = Fields(Field("covered", &PullSign::covered));
};

}  // namespace ruvo
