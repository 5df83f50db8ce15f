#pragma once

#include "host/ui/Selectable.h"
#include "host/ui/Text.h"

namespace ruvo::host {

/// One choice of several, shown as a list when touched.
class Dropdown : public Selectable, public PointerClickHandler {
public:
    void OnCreated() override;
    void OnDisabled() override;
    void OnPointerClick(const PointerPtr& pointer) override;

    const std::vector<std::string>& Options() const { return options; }
    void SetOptions(std::vector<std::string> value);
    /// The place of the choice; limited to the options.
    int32_t Value() const { return value; }
    void SetValue(int32_t index);

    void Open();
    void Close();
    bool IsOpen() const { return static_cast<bool>(opened); }

    /// A touched option is told even when it was the choice before.
    Event<int32_t> ValueChanged;

private:
    void ShowValue();

    std::vector<std::string> options;
    int32_t value = 0;
    Ref<Text> caption;
    /// An inactive object that is copied for the open list, and the button in it that is copied for
    /// each option.
    Ref<Node> list;
    Ref<Node> item;
    Ref<Node> opened;
    std::vector<Subscription> clicks;

public:
    static constexpr auto fields =
        Fields(Field("options", &Dropdown::options), Field("value", &Dropdown::value),
               Field("caption", &Dropdown::caption), Field("list", &Dropdown::list),
               Field("item", &Dropdown::item), Selectable::fields);
};

}  // namespace ruvo::host
