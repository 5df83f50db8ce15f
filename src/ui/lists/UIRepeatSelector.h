#pragma once

#include <functional>
#include <string>
#include <vector>

#include "host/objects/Part.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A selector that cycles through a list of options.
class UIRepeatSelector : public host::Component {
public:
    void OnCreated() override;

    void SetData(std::vector<std::string> texts, int index);
    /// Moves the selection by `step`, wrapping around at the ends.
    void OnChange(int step);

    std::function<void(int index)> OnChangedSelection;

private:
    void RefreshCurrent();

    host::Part<UIButton> btnL{this, "btnL"};
    host::Part<UIButton> btnR{this, "btnR"};
    host::Part<UIText> txtCurrent{this, "Current"};
    std::vector<std::string> data;
    int currentIdx = 0;
};

}  // namespace ruvo
