#pragma once

#include "host/objects/Part.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

/// A list's pull-to-refresh indicator.
class PullSign : public host::Component {
public:
    enum class State { Pulling, Triggered, Loading };

    /// Updates the indicator. Must be called every frame.
    ///
    /// `pull` is the normalised pull distance: positive at the top of the list, negative at the
    /// bottom. A refresh is triggered at 1 or -1.
    void Show(float pull, State state);

private:
    host::Part<host::Node> arrow{this, "Arrow"};
    host::Part<host::Node> loadingIndicator{this, "Waiting"};
    bool isAtBottom = false;
    /// The progress of the slide-in and arrow flip animations, from 0 to 1.
    float slideProgress = 0, flipProgress = 0;
    /// The height of the UI that covers the top of the list.
    float topInset = 0;

public:
    static constexpr auto fields = Fields(Field("covered", &PullSign::topInset));
};

}  // namespace ruvo
