#pragma once

#include "host/ui/Selectable.h"
#include "host/ui/Text.h"

namespace ruvo::host {

/// A control that shows the selected option and opens a list of all options when tapped.
class Dropdown : public Selectable, public PointerClickHandler {
public:
    void OnCreated() override;
    void OnDisabled() override;
    void OnPointerClick(const PointerPtr& pointer) override;

    const std::vector<std::string>& Options() const { return options; }
    void SetOptions(std::vector<std::string> value);
    /// Returns the index of the selected option. `SetValue` clamps it to the valid range.
    int32_t Value() const { return value; }
    void SetValue(int32_t index);

    void Open();
    void Close();
    bool IsOpen() const { return static_cast<bool>(overlay); }

    /// Raised when the value changes, or when the player reselects the current option.
    Event<int32_t> ValueChanged;

private:
    void ShowValue();

    std::vector<std::string> options;
    int32_t value = 0;
    Ref<Text> caption;
    /// The inactive template for the list of options.
    Ref<Node> list;
    /// The template for a single option, inside `list`.
    Ref<Node> item;
    Ref<Node> overlay;
    std::vector<Subscription> clickSubscriptions;

public:
    static constexpr auto fields =
        Fields(Field("options", &Dropdown::options), Field("value", &Dropdown::value),
               Field("caption", &Dropdown::caption), Field("list", &Dropdown::list),
               Field("item", &Dropdown::item), Selectable::fields);
};

}  // namespace ruvo::host
