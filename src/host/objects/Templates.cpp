#include "host/objects/Templates.h"

#include <cctype>

#include "base/Services.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"
#include "host/objects/ComponentRegistry.h"

namespace ruvo::host {

namespace fs = std::filesystem;

struct Templates::TemplateFile {
    std::string path;
    OrderedJson json;
};

/// The definition of an object, merged from all files that contribute to it.
struct Templates::NodeDefinition {
    struct Members {
        Json json = Json::object();
        /// The file and the object that the members come from, for error messages.
        std::string source;
    };

    std::string name;
    bool isActive = true;
    std::string tag, layer;
    std::vector<Members> layouts;
    /// The components and their members, in order of definition. Later ones override earlier ones.
    std::vector<std::pair<std::string, Members>> components;
    std::vector<NodeDefinition> children;
};

/// The values of the "$name" placeholders in a file.
struct Templates::Scope {
    const TemplateFile& templateFile;
    Json parameters = Json::object();
    int depth = 0;
};

namespace {

constexpr const char* piecesFolder = "Pieces/";
/// The values shared by all templates, such as colours, text sizes and distances.
constexpr const char* sharedValuesPath = "Pieces/Look.json";

/// The object whose members are being read. `ResolveReference` starts its search there.
struct CurrentNode {
    Node* node = nullptr;
};

}  // namespace

/// Parses template files, and merges them into object definitions.
class TemplateReader {
public:
    explicit TemplateReader(Templates& templates) : templates(templates) {}

    using NodeDefinition = Templates::NodeDefinition;
    using Scope = Templates::Scope;

    /// Returns a file's scope with the default values of its parameters.
    Scope Open(const Templates::TemplateFile& templateFile) {
        Scope scope{templateFile};
        if (templateFile.json.contains("parameters")) {
            for (const auto& [name, value] : templateFile.json["parameters"].items()) {
                const std::string source = templateFile.path + ": parameters." + name;
                if (Service<Assets>().Exists(sharedValuesPath) &&
                    GetSharedValues().json.contains(name)) {
                    JsonPath(source).ThrowError("$" + name + " is already defined in " +
                                                sharedValuesPath);
                }
                scope.parameters[name] = ResolvePlaceholders(value, {templateFile}, source);
            }
        }
        return scope;
    }

    void Read(const OrderedJson& json, const Scope& scope, const std::string& source,
              NodeDefinition& definition) {
        if (!json.is_object()) JsonPath(source).ThrowError("expected an object");
        const Json pieceParameters =
            json.contains("is") ? ReadPiece(json, scope, source, definition) : Json();
        NodeDefinition::Members layout{Json::object(), source};
        for (const auto& [key, value] : json.items()) {
            if (key == "is" || key == "parameters" || pieceParameters.contains(key)) continue;
            if (key[0] == '/') {
                const bool isRoot = source.ends_with(".json");
                ReadChildren(key.substr(1), value, scope, source + (isRoot ? ": " : "") + key,
                             definition);
                continue;
            }
            Json resolvedJson = ResolvePlaceholders(value, scope, source + ": " + key);
            if (resolvedJson.is_null()) continue;
            // Some component names start with a lower-case letter.
            if (std::isupper(static_cast<unsigned char>(key[0])) ||
                Service<ComponentRegistry>().Find(key)) {
                definition.components.emplace_back(
                    key, NodeDefinition::Members{std::move(resolvedJson), source});
            } else if (!ReadNodeMember(key, resolvedJson, JsonPath(source), definition)) {
                layout.json[key] = std::move(resolvedJson);
            }
        }
        if (!layout.json.empty()) definition.layouts.push_back(std::move(layout));
    }

private:
    /// Reads the shared piece that the object is based on. Returns the piece's parameters, because
    /// they aren't members of the object.
    Json ReadPiece(const OrderedJson& json, const Scope& scope, const std::string& source,
                   NodeDefinition& definition) {
        std::string piece;
        ReadJson(ResolvePlaceholders(json["is"], scope, source), piece,
                 JsonPath(JsonPath(source), "is"));
        if (scope.depth > 20) JsonPath(source).ThrowError("\"" + piece + "\" contains itself");
        const auto& assets = Service<Assets>();
        std::string path = piecesFolder + piece + ".json";
        if (!assets.Exists(path)) path = piece + ".json";
        if (!assets.Exists(path)) {
            JsonPath(source).ThrowError("can't find the piece \"" + piece + "\"");
        }
        Scope inner = Open(templates.GetFile(path));
        inner.depth = scope.depth + 1;
        for (const auto& [name, value] : inner.parameters.items()) {
            if (json.contains(name))
                value = ResolvePlaceholders(json[name], scope, source + ": " + name);
        }
        Read(inner.templateFile.json, inner, path, definition);
        return inner.parameters;
    }

    void ReadChildren(std::string name, const OrderedJson& json, const Scope& scope,
                      const std::string& source, NodeDefinition& definition) {
        const std::size_t slash = name.find('/');
        const std::string rest = slash == name.npos ? "" : name.substr(slash + 1);
        name.resize(std::min(slash, name.size()));
        if (name.starts_with('$')) {
            const Json resolved = ResolveValue(name.substr(1), scope, source);
            ReadJson(resolved, name, JsonPath(source));
        }
        if (slash != name.npos) {
            return ReadChildren(rest, json, scope, source,
                                FindOrAdd(name, definition, definition.children.size()));
        }
        const std::size_t count = ReadRepeatCount(json, scope, source);
        const std::size_t star = name.find('*');
        const std::size_t previousCount = definition.children.size();
        for (std::size_t i = 0; i < count; ++i) {
            std::string childName = name;
            if (star != name.npos) childName.replace(star, 1, std::to_string(i));
            // Extends an earlier object of the same name, if any, but never one added by this loop.
            Read(json, scope, source, FindOrAdd(childName, definition, previousCount));
        }
    }

    std::size_t ReadRepeatCount(const OrderedJson& json, const Scope& scope,
                                const std::string& source) {
        if (!json.is_object() || !json.contains("repeat")) return 1;
        uint8_t count = 1;
        ReadJson(ResolvePlaceholders(json["repeat"], scope, source), count,
                 JsonPath(JsonPath(source), "repeat"));
        return count;
    }

    /// Returns the child with this name, or adds one. Only searches the first `count` children.
    static NodeDefinition& FindOrAdd(const std::string& name, NodeDefinition& definition,
                                     std::size_t count) {
        for (std::size_t i = 0; i < count; ++i) {
            if (definition.children[i].name == name) return definition.children[i];
        }
        NodeDefinition& child = definition.children.emplace_back();
        child.name = name;
        return child;
    }

    static bool ReadNodeMember(const std::string& key, const Json& json, const JsonPath& jsonPath,
                               NodeDefinition& definition) {
        const JsonPath member(jsonPath, key);
        if (key == "active") {
            ReadJson(json, definition.isActive, member);
        } else if (key == "tag") {
            ReadJson(json, definition.tag, member);
        } else if (key == "layer") {
            ReadJson(json, definition.layer, member);
        } else {
            return key == "repeat";
        }
        return true;
    }

    /// Replaces all "$name" placeholders with their values. Members without a value are omitted.
    Json ResolvePlaceholders(const OrderedJson& json, const Scope& scope,
                             const std::string& source) {
        if (json.is_string()) {
            const auto& text = json.get_ref<const std::string&>();
            if (!text.starts_with('$')) return text;
            if (text.starts_with("$$")) return text.substr(1);
            return ResolveValue(text.substr(1), scope, source);
        }
        if (json.is_array()) {
            Json resolvedJson = Json::array();
            for (const auto& element : json)
                resolvedJson.push_back(ResolvePlaceholders(element, scope, source));
            return resolvedJson;
        }
        if (json.is_object()) {
            Json resolvedJson = Json::object();
            for (const auto& [key, value] : json.items()) {
                Json member = ResolvePlaceholders(value, scope, source);
                if (!member.is_null()) resolvedJson[key] = std::move(member);
            }
            return resolvedJson;
        }
        return json;
    }

    Json ResolveValue(const std::string& name, const Scope& scope, const std::string& source) {
        const auto parameter = scope.parameters.find(name);
        if (parameter != scope.parameters.end()) return *parameter;
        const auto& sharedValues = GetSharedValues();
        const auto shared = sharedValues.json.find(name);
        if (shared == sharedValues.json.end()) {
            JsonPath(source).ThrowError("$" + name + " is neither a parameter nor defined in " +
                                        sharedValuesPath);
        }
        // Shared values may refer to other shared values.
        Scope inner{sharedValues};
        inner.depth = &scope.templateFile == &sharedValues ? scope.depth + 1 : 0;
        if (inner.depth > 20) JsonPath(source).ThrowError("$" + name + " refers to itself");
        return ResolvePlaceholders(*shared, inner, sharedValuesPath);
    }

    const Templates::TemplateFile& GetSharedValues() { return templates.GetFile(sharedValuesPath); }

    Templates& templates;
};

/// Creates the objects of a definition. Members are read last, because they may refer to any
/// object.
class TemplateBuilder {
public:
    explicit TemplateBuilder(const Templates& templates) : templates(templates) {}

    using NodeDefinition = Templates::NodeDefinition;

    void CreateNodes(const NodeDefinition& definition, Node& node) {
        node.SetActive(definition.isActive);
        if (!definition.tag.empty()) node.tag = definition.tag;
        if (!definition.layer.empty()) node.layer = definition.layer;
        std::vector<const ComponentType*> namedTypes;
        for (const auto& [name, members] : definition.components) {
            const auto* entry = registry.Find(name);
            if (!entry) JsonPath(members.source).ThrowError("unknown component " + name);
            namedTypes.push_back(entry->type);
        }
        auto type = namedTypes.begin();
        for (const auto& [name, members] : definition.components) {
            try {
                const ComponentType& mostDerived = MostDerived(**type++, namedTypes);
                if (!node.PeekComponent(mostDerived)) node.AddPendingComponent(mostDerived);
            } catch (const std::logic_error& error) {
                JsonPath(members.source).ThrowError(error.what());
            }
        }
        for (const NodeDefinition& child : definition.children)
            CreateNodes(child, node.AddPendingChild(child.name));
    }

    void ReadLayout(const NodeDefinition& definition, Node& node) {
        if (templates.layoutReader) {
            const Json noMembers = Json::object();
            templates.layoutReader(node, noMembers, JsonPath(""));
            for (const auto& layout : definition.layouts) {
                templates.layoutReader(node, layout.json, JsonPath::HandWritten(layout.source));
            }
        } else if (!definition.layouts.empty()) {
            const auto& layout = definition.layouts.front();
            JsonPath(layout.source).ThrowError("unknown member " + layout.json.begin().key());
        }
        for (std::size_t i = 0; i < definition.children.size(); ++i) {
            ReadLayout(definition.children[i], node.Child(static_cast<int>(i)));
        }
    }

    void ReadMembers(const NodeDefinition& definition, Node& node) {
        for (const auto& [name, members] : definition.components) {
            Service<CurrentNode>().node = &node;
            const auto* entry = registry.Find(name);
            Json json = members.json;
            Component& component = *node.PeekComponent(*entry->type);
            const JsonPath jsonPath = JsonPath::HandWritten(members.source);
            if (const auto enabled = json.find("enabled"); enabled != json.end()) {
                bool value = true;
                ReadJson(*enabled, value, JsonPath(jsonPath, "enabled"));
                component.SetEnabled(value);
                json.erase(enabled);
            }
            // `name` may be a base class. The component's own class may have more members.
            const auto* ownEntry = registry.Find(component.Type().name);
            (ownEntry ? ownEntry : entry)->readFields(json, component, JsonPath(jsonPath, name));
        }
        for (std::size_t i = 0; i < definition.children.size(); ++i) {
            ReadMembers(definition.children[i], node.Child(static_cast<int>(i)));
        }
    }

private:
    /// Returns the most derived subclass of `type` in `namedTypes`, or `type` itself. A template
    /// may refer to the same component by both its own class and a base class.
    static const ComponentType& MostDerived(const ComponentType& type,
                                            const std::vector<const ComponentType*>& namedTypes) {
        for (const ComponentType* other : namedTypes) {
            const auto instance = other == &type ? nullptr : other->create();
            if (instance && type.isInstance(*instance)) return MostDerived(*other, namedTypes);
        }
        return type;
    }

    const Templates& templates;
    const ComponentRegistry& registry = Service<ComponentRegistry>();
};

Node& detail::ResolveReference(const Json& json, const JsonPath& jsonPath) {
    if (!json.is_string()) jsonPath.ThrowMismatch("the path of an object", json);
    const auto& path = json.get_ref<const std::string&>();
    Node* const start = Service<CurrentNode>().node;
    if (path == ".") return *start;
    if (path.starts_with('/')) {
        Node* root = start;
        while (root->Parent()) root = root->Parent();
        if (path == "/") return *root;
        if (Node* found = root->Find(path.substr(1))) return *found;
        jsonPath.ThrowError("can't find the object \"" + path + "\"");
    }
    for (Node* from = start; from; from = from->Parent()) {
        if (Node* found = from->Find(path)) return *found;
    }
    jsonPath.ThrowError("can't find the object \"" + path + "\"");
}

Templates::Templates() = default;
Templates::~Templates() = default;

bool Templates::Exists(std::string_view path) const {
    return Service<Assets>().Exists(std::string(path) + ".json");
}

const Templates::TemplateFile& Templates::GetFile(const std::string& path) {
    if (const auto cached = files.find(path); cached != files.end()) return *cached->second;
    const fs::path file = Service<Assets>().Find(path);
    const auto text = file.empty() ? std::nullopt : ReadFile(file);
    if (!text) throw std::invalid_argument("Can't find the template \"" + path + "\"");
    // Added before parsing, so that `ClearIfChanged` notices when a syntax error is fixed.
    AddDependency(path);
    auto templateFile =
        std::make_unique<TemplateFile>(TemplateFile{path, ParseOrderedJson(*text, path)});
    return *(files[path] = std::move(templateFile));
}

const Node& Templates::GetPrototype(std::string_view path) {
    const std::string key(path);
    if (const auto found = prototypes.find(key); found != prototypes.end()) return *found->second;

    const TemplateFile& templateFile = GetFile(key + ".json");
    NodeDefinition definition;
    definition.name = key.substr(key.rfind('/') + 1);
    TemplateReader reader(*this);
    reader.Read(templateFile.json, reader.Open(templateFile), templateFile.path, definition);

    Node& root = prototypeScene.AddPendingNode(definition.name);
    try {
        TemplateBuilder builder(*this);
        builder.CreateNodes(definition, root);
        builder.ReadLayout(definition, root);
        builder.ReadMembers(definition, root);
    } catch (...) {
        root.DestroyImmediate();
        throw;
    }
    prototypes[key] = &root;
    return root;
}

void Templates::AddDependency(const std::string& path) {
    const fs::path file = Service<Assets>().Find(path);
    dependencies[path] = {file, ModificationTime(file)};
}

bool Templates::ClearIfChanged() {
    const bool hasChanged = std::ranges::any_of(dependencies, [](const auto& entry) {
        const auto& [path, reading] = entry;
        const fs::path file = Service<Assets>().Find(path);
        return file != reading.first || ModificationTime(file) != reading.second;
    });
    if (hasChanged) {
        for (const auto& [path, tree] : prototypes) tree->DestroyImmediate();
        prototypes.clear();
        files.clear();
        dependencies.clear();
    }
    return hasChanged;
}

Node& CreateFromTemplate(std::string_view path, Node* parent) {
    return Service<Templates>().Create(path, parent);
}

}  // namespace ruvo::host
