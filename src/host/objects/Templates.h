#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/JsonForm.h"
#include "base/Services.h"
#include "host/objects/Scenes.h"

namespace ruvo::host {

/// Objects that are made from files. `docs/templates.md` tells how to write one.
class Templates {
public:
    Templates();
    ~Templates();

    /// The object tree of "UILayer/ShopLayer". Of its hooks only `OnAdded` runs; `Clone` makes
    /// copies that live. It lasts until `ForgetChanged` finds a change.
    const Node& Get(std::string_view path);
    bool Exists(std::string_view path) const;
    /// The component at the top of a template, to be copied with `Clone`; none when there is no
    /// such template or component.
    template <std::derived_from<Component> T>
    const T* Find(std::string_view path) {
        return Exists(path) ? Get(path).Peek<T>() : nullptr;
    }

    /// A copy of the tree, whose creation hooks have run.
    Node& Create(std::string_view path, Node* parent = nullptr) { return Clone(Get(path), parent); }

    /// Forgets all trees when an asset that they have read has changed, or is another file now.
    /// Tells whether there was any.
    bool ForgetChanged();
    /// Counts a change of this asset as one of the templates: they have read it.
    void Follow(const std::string& path);

    /// Gives new objects their place from the members that no one else takes, such as "width".
    /// Called first with none, then for every file that says something about the place.
    using PlaceReader = std::function<void(Node&, const Json& members, const JsonPlace&)>;
    void SetPlaceReader(PlaceReader reader) { placeReader = std::move(reader); }

private:
    /// The file of an asset, and when it was written.
    using Reading = std::pair<std::filesystem::path, std::filesystem::file_time_type>;
    struct Sheet;
    struct Plan;
    struct Scope;
    friend class TemplateBuilder;
    friend class TemplateReader;

    /// The parsed file of a template, of a shared piece or of the shared values.
    const Sheet& GetSheet(const std::string& path);

    std::unordered_map<std::string, std::unique_ptr<Sheet>> sheets;
    /// What was read, by the paths of the assets.
    std::unordered_map<std::string, Reading> written;
    std::unordered_map<std::string, Node*> trees;
    uint64_t changes = 0;
    Scene shelf{"Templates", changes};
    PlaceReader placeReader;
};

/// `Service<Templates>().Create` in short.
Node& CreateFromTemplate(std::string_view path, Node* parent = nullptr);

/// The same for the component at the top of the template. Fails when there is none of its class.
template <std::derived_from<Component> T>
T& CreateFromTemplate(std::string_view path, Node* parent = nullptr) {
    if (!Service<Templates>().Find<T>(path)) {
        throw std::invalid_argument("The template \"" + std::string(path) + "\" has no " +
                                    TypeOf<T>().name);
    }
    return *CreateFromTemplate(path, parent).Get<T>();
}

}  // namespace ruvo::host
