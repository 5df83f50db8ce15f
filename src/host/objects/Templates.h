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

#include "base/JsonSerializer.h"
#include "base/Services.h"
#include "host/objects/Scenes.h"

namespace ruvo::host {

/// Instantiates templates, which describe object trees. See `docs/templates.md` for the file
/// format.
class Templates {
public:
    Templates();
    ~Templates();

    /// Returns the prototype object tree of a template, e.g. "UILayer/ShopLayer", for use with
    /// `Clone`. `OnAdded` is the only hook called on the prototype's components. The reference is
    /// valid until `ClearIfChanged` returns true.
    const Node& GetPrototype(std::string_view path);
    bool Exists(std::string_view path) const;
    /// Returns the component of type T on the prototype's root object. Returns null if the template
    /// or the component doesn't exist.
    template <std::derived_from<Component> T>
    const T* Find(std::string_view path) {
        return Exists(path) ? GetPrototype(path).Peek<T>() : nullptr;
    }

    /// Instantiates a template and calls `OnCreated` on its components.
    Node& Create(std::string_view path, Node* parent = nullptr) {
        return Clone(GetPrototype(path), parent);
    }

    /// If any file that templates depend on has changed, clears the cache and returns true.
    bool ClearIfChanged();
    /// Adds an asset to the files that `ClearIfChanged` checks.
    void AddDependency(const std::string& path);

    /// A callback that sets a new object's layout properties. It is first called with empty
    /// `members` to set the defaults, then with the JSON members, such as "width", from each of the
    /// object's template files.
    using LayoutReader = std::function<void(Node&, const Json& members, const JsonPath&)>;
    void SetLayoutReader(LayoutReader reader) { layoutReader = std::move(reader); }

private:
    /// The path and modification time of an asset file.
    using FileVersion = std::pair<std::filesystem::path, std::filesystem::file_time_type>;
    struct TemplateFile;
    struct NodeDefinition;
    struct Scope;
    friend class TemplateBuilder;
    friend class TemplateReader;

    /// Returns a parsed JSON file: a template, a shared piece or the shared values.
    const TemplateFile& GetFile(const std::string& path);

    std::unordered_map<std::string, std::unique_ptr<TemplateFile>> files;
    /// The versions of all files that were read, keyed by asset path.
    std::unordered_map<std::string, FileVersion> dependencies;
    std::unordered_map<std::string, Node*> prototypes;
    uint64_t contentVersion = 0;
    Scene prototypeScene{"Templates", contentVersion};
    LayoutReader layoutReader;
};

/// Shorthand for `Service<Templates>().Create`.
Node& CreateFromTemplate(std::string_view path, Node* parent = nullptr);

/// Instantiates a template and returns the root object's component of type T. Throws if the root
/// object has no such component.
template <std::derived_from<Component> T>
T& CreateFromTemplate(std::string_view path, Node* parent = nullptr) {
    if (!Service<Templates>().Find<T>(path)) {
        throw std::invalid_argument("The template \"" + std::string(path) + "\" has no " +
                                    TypeOf<T>().name);
    }
    return *CreateFromTemplate(path, parent).Get<T>();
}

}  // namespace ruvo::host
