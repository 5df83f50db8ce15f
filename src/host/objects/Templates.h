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

/// Creates objects from template files. See `docs/templates.md` for the file format.
class Templates {
public:
    Templates();
    ~Templates();

    /// Returns the object tree of a template such as "UILayer/ShopLayer", as a prototype for
    /// `Clone`. Its components only receive `OnAdded`. The tree remains valid until
    /// `ClearIfChanged` returns true.
    const Node& Get(std::string_view path);
    bool Exists(std::string_view path) const;
    /// Returns a component of the template's root object, as a prototype for `Clone`. Null if the
    /// template or the component doesn't exist.
    template <std::derived_from<Component> T>
    const T* Find(std::string_view path) {
        return Exists(path) ? Get(path).Peek<T>() : nullptr;
    }

    /// Creates an object tree from a template, and calls `OnCreated` of its components.
    Node& Create(std::string_view path, Node* parent = nullptr) { return Clone(Get(path), parent); }

    /// Clears the cache and returns true if any file that templates depend on has been changed or
    /// replaced.
    bool ClearIfChanged();
    /// Registers an asset that a template depends on, for `ClearIfChanged`.
    void AddDependency(const std::string& path);

    /// Sets the layout of a new object from template members that don't belong to a component, such
    /// as "width". Called once without members, then for every file that specifies any.
    using LayoutReader = std::function<void(Node&, const Json& members, const JsonPath&)>;
    void SetLayoutReader(LayoutReader reader) { layoutReader = std::move(reader); }

private:
    /// An asset's file and its modification time.
    using FileVersion = std::pair<std::filesystem::path, std::filesystem::file_time_type>;
    struct TemplateFile;
    struct Plan;
    struct Scope;
    friend class TemplateBuilder;
    friend class TemplateReader;

    /// Returns the parsed file of a template, a shared piece or the shared values.
    const TemplateFile& GetFile(const std::string& path);

    std::unordered_map<std::string, std::unique_ptr<TemplateFile>> files;
    /// The versions of all files that were read, keyed by asset path.
    std::unordered_map<std::string, FileVersion> dependencies;
    std::unordered_map<std::string, Node*> prototypes;
    uint64_t changeCount = 0;
    Scene prototypeScene{"Templates", changeCount};
    LayoutReader layoutReader;
};

/// Shorthand for `Service<Templates>().Create`.
Node& CreateFromTemplate(std::string_view path, Node* parent = nullptr);

/// Creates an object tree from a template, and returns the root's component of type T. Throws if
/// the root has none.
template <std::derived_from<Component> T>
T& CreateFromTemplate(std::string_view path, Node* parent = nullptr) {
    if (!Service<Templates>().Find<T>(path)) {
        throw std::invalid_argument("The template \"" + std::string(path) + "\" has no " +
                                    TypeOf<T>().name);
    }
    return *CreateFromTemplate(path, parent).Get<T>();
}

}  // namespace ruvo::host
