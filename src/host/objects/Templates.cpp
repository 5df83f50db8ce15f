#include "host/objects/Templates.h"

#include <cctype>

#include "base/Services.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"
#include "host/objects/ComponentTypes.h"

namespace ruvo::host {

namespace fs = std::filesystem;

struct Templates::TemplateFile {
    std::string path;
    OrderedJson json;
};

/// The description of an object, merged from all files that contribute to it.
struct Templates::Plan {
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
    std::vector<Plan> children;
};

/// The values of the "$name" placeholders in a file.
struct Templates::Scope {
    const TemplateFile& sheet;
    Json parameters = Json::object();
    int depth = 0;
};

namespace {

constexpr const char* piecesFolder = "Pieces/";
/// The values shared by all templates, such as colours, text sizes and distances.
constexpr const char* sharedValuesPath = "Pieces/Look.json";

/// The object whose members are being read. `FindReference` starts its search there.
struct CurrentNode {
    Node* node = nullptr;
};

}  // namespace

/// Parses template files, and merges them into plans.
class TemplateReader {
public:
    explicit TemplateReader(Templates& templates) : templates(templates) {}

    using Plan = Templates::Plan;
    using Scope = Templates::Scope;

    /// Returns a file's scope with the default values of its parameters.
    Scope Open(const Templates::TemplateFile& sheet) {
        Scope scope{sheet};
        if (sheet.json.contains("parameters")) {
            for (const auto& [name, value] : sheet.json["parameters"].items()) {
                const std::string source = sheet.path + ": parameters." + name;
                if (Service<Assets>().Exists(sharedValuesPath) && Look().json.contains(name)) {
                    JsonPath(source).Fail("$" + name + " is already defined in " +
                                          sharedValuesPath);
                }
                scope.parameters[name] = Fill(value, {sheet}, source);
            }
        }
        return scope;
    }

    void Read(const OrderedJson& json, const Scope& scope, const std::string& source, Plan& plan) {
        if (!json.is_object()) JsonPath(source).Fail("expected an object");
        const Json taken = json.contains("is") ? ReadPiece(json, scope, source, plan) : Json();
        Plan::Members place{Json::object(), source};
        for (const auto& [key, value] : json.items()) {
            if (key == "is" || key == "parameters" || taken.contains(key)) continue;
            if (key[0] == '/') {
                const bool isTop = source.ends_with(".json");
                ReadChildren(key.substr(1), value, scope, source + (isTop ? ": " : "") + key, plan);
                continue;
            }
            Json filled = Fill(value, scope, source + ": " + key);
            if (filled.is_null()) continue;
            // Some component names start with a lower-case letter.
            if (std::isupper(static_cast<unsigned char>(key[0])) ||
                Service<ComponentTypes>().Find(key)) {
                plan.components.emplace_back(key, Plan::Members{std::move(filled), source});
            } else if (!ReadOwn(key, filled, JsonPath(source), plan)) {
                place.json[key] = std::move(filled);
            }
        }
        if (!place.json.empty()) plan.layouts.push_back(std::move(place));
    }

private:
    /// Reads the shared piece that the object is based on. Returns the piece's parameters, because
    /// they aren't members of the object.
    Json ReadPiece(const OrderedJson& json, const Scope& scope, const std::string& source,
                   Plan& plan) {
        std::string piece;
        ReadJson(Fill(json["is"], scope, source), piece, JsonPath(JsonPath(source), "is"));
        if (scope.depth > 20) JsonPath(source).Fail("\"" + piece + "\" contains itself");
        const auto& assets = Service<Assets>();
        std::string path = piecesFolder + piece + ".json";
        if (!assets.Exists(path)) path = piece + ".json";
        if (!assets.Exists(path)) {
            JsonPath(source).Fail("can't find the piece \"" + piece + "\"");
        }
        Scope inner = Open(templates.GetFile(path));
        inner.depth = scope.depth + 1;
        for (const auto& [name, value] : inner.parameters.items()) {
            if (json.contains(name)) value = Fill(json[name], scope, source + ": " + name);
        }
        Read(inner.sheet.json, inner, path, plan);
        return inner.parameters;
    }

    void ReadChildren(std::string name, const OrderedJson& json, const Scope& scope,
                      const std::string& source, Plan& plan) {
        const std::size_t slash = name.find('/');
        const std::string rest = slash == name.npos ? "" : name.substr(slash + 1);
        name.resize(std::min(slash, name.size()));
        if (name.starts_with('$')) {
            const Json resolved = ValueOf(name.substr(1), scope, source);
            ReadJson(resolved, name, JsonPath(source));
        }
        if (slash != name.npos) {
            return ReadChildren(rest, json, scope, source,
                                FindOrAdd(name, plan, plan.children.size()));
        }
        const std::size_t count = CountOf(json, scope, source);
        const std::size_t star = name.find('*');
        const std::size_t before = plan.children.size();
        for (std::size_t i = 0; i < count; ++i) {
            std::string own = name;
            if (star != name.npos) own.replace(star, 1, std::to_string(i));
            // Extends the piece's object of the same name, if any. Repeated objects are always new.
            Read(json, scope, source, FindOrAdd(own, plan, before));
        }
    }

    std::size_t CountOf(const OrderedJson& json, const Scope& scope, const std::string& source) {
        if (!json.is_object() || !json.contains("repeat")) return 1;
        uint8_t count = 1;
        ReadJson(Fill(json["repeat"], scope, source), count, JsonPath(JsonPath(source), "repeat"));
        return count;
    }

    /// Returns the child with this name, or adds one. Only searches the first `count` children.
    static Plan& FindOrAdd(const std::string& name, Plan& plan, std::size_t count) {
        for (std::size_t i = 0; i < count; ++i) {
            if (plan.children[i].name == name) return plan.children[i];
        }
        Plan& child = plan.children.emplace_back();
        child.name = name;
        return child;
    }

    static bool ReadOwn(const std::string& key, const Json& json, const JsonPath& jsonPath,
                        Plan& plan) {
        const JsonPath member(jsonPath, key);
        if (key == "active") {
            ReadJson(json, plan.isActive, member);
        } else if (key == "tag") {
            ReadJson(json, plan.tag, member);
        } else if (key == "layer") {
            ReadJson(json, plan.layer, member);
        } else {
            return key == "repeat";
        }
        return true;
    }

    /// Replaces all "$name" placeholders with their values. Members without a value are omitted.
    Json Fill(const OrderedJson& json, const Scope& scope, const std::string& source) {
        if (json.is_string()) {
            const auto& text = json.get_ref<const std::string&>();
            if (!text.starts_with('$')) return text;
            if (text.starts_with("$$")) return text.substr(1);
            return ValueOf(text.substr(1), scope, source);
        }
        if (json.is_array()) {
            Json filled = Json::array();
            for (const auto& element : json) filled.push_back(Fill(element, scope, source));
            return filled;
        }
        if (json.is_object()) {
            Json filled = Json::object();
            for (const auto& [key, value] : json.items()) {
                Json member = Fill(value, scope, source);
                if (!member.is_null()) filled[key] = std::move(member);
            }
            return filled;
        }
        return json;
    }

    Json ValueOf(const std::string& name, const Scope& scope, const std::string& source) {
        const auto parameter = scope.parameters.find(name);
        if (parameter != scope.parameters.end()) return *parameter;
        const auto& look = Look();
        const auto shared = look.json.find(name);
        if (shared == look.json.end()) {
            JsonPath(source).Fail("$" + name + " is neither a parameter nor defined in " +
                                  sharedValuesPath);
        }
        // Shared values may refer to other shared values.
        Scope inner{look};
        inner.depth = &scope.sheet == &look ? scope.depth + 1 : 0;
        if (inner.depth > 20) JsonPath(source).Fail("$" + name + " refers to itself");
        return Fill(*shared, inner, sharedValuesPath);
    }

    const Templates::TemplateFile& Look() { return templates.GetFile(sharedValuesPath); }

    Templates& templates;
};

/// Creates the objects of a plan. Members are read last, because they may refer to any object.
class TemplateBuilder {
public:
    explicit TemplateBuilder(const Templates& templates) : templates(templates) {}

    using Plan = Templates::Plan;

    void Make(const Plan& plan, Node& node) {
        node.SetActive(plan.isActive);
        if (!plan.tag.empty()) node.tag = plan.tag;
        if (!plan.layer.empty()) node.layer = plan.layer;
        std::vector<const ComponentType*> named;
        for (const auto& [name, members] : plan.components) {
            const auto* entry = types.Find(name);
            if (!entry) JsonPath(members.source).Fail("unknown component " + name);
            named.push_back(entry->type);
        }
        auto type = named.begin();
        for (const auto& [name, members] : plan.components) {
            try {
                const ComponentType& wanted = MostDerived(**type++, named);
                if (!node.PeekComponent(wanted)) node.AddPending(wanted);
            } catch (const std::logic_error& error) {
                JsonPath(members.source).Fail(error.what());
            }
        }
        for (const Plan& child : plan.children) Make(child, node.AddPendingChild(child.name));
    }

    void ReadLayout(const Plan& plan, Node& node) {
        if (templates.layoutReader) {
            const Json nothing = Json::object();
            templates.layoutReader(node, nothing, JsonPath(""));
            for (const auto& place : plan.layouts) {
                templates.layoutReader(node, place.json, JsonPath::HandWritten(place.source));
            }
        } else if (!plan.layouts.empty()) {
            const auto& place = plan.layouts.front();
            JsonPath(place.source).Fail("unknown member " + place.json.begin().key());
        }
        for (std::size_t i = 0; i < plan.children.size(); ++i) {
            ReadLayout(plan.children[i], node.Child(static_cast<int>(i)));
        }
    }

    void FillMembers(const Plan& plan, Node& node) {
        for (const auto& [name, members] : plan.components) {
            Service<CurrentNode>().node = &node;
            const auto* entry = types.Find(name);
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
            const auto* own = types.Find(component.Type().name);
            (own ? own : entry)->read(json, component, JsonPath(jsonPath, name));
        }
        for (std::size_t i = 0; i < plan.children.size(); ++i) {
            FillMembers(plan.children[i], node.Child(static_cast<int>(i)));
        }
    }

private:
    /// Returns the most derived subclass of `type` in `named`, or `type` itself. A template may
    /// refer to the same component by both its own class and a base class.
    static const ComponentType& MostDerived(const ComponentType& type,
                                            const std::vector<const ComponentType*>& named) {
        for (const ComponentType* other : named) {
            const auto sample = other == &type ? nullptr : other->create();
            if (sample && type.matches(*sample)) return MostDerived(*other, named);
        }
        return type;
    }

    const Templates& templates;
    const ComponentTypes& types = Service<ComponentTypes>();
};

Node& detail::FindReference(const Json& json, const JsonPath& jsonPath) {
    if (!json.is_string()) jsonPath.FailExpecting("the path of an object", json);
    const auto& path = json.get_ref<const std::string&>();
    Node* const start = Service<CurrentNode>().node;
    if (path == ".") return *start;
    if (path.starts_with('/')) {
        Node* root = start;
        while (root->Parent()) root = root->Parent();
        if (path == "/") return *root;
        if (Node* found = root->Find(path.substr(1))) return *found;
        jsonPath.Fail("can't find the object \"" + path + "\"");
    }
    for (Node* from = start; from; from = from->Parent()) {
        if (Node* found = from->Find(path)) return *found;
    }
    jsonPath.Fail("can't find the object \"" + path + "\"");
}

Templates::Templates() = default;
Templates::~Templates() = default;

bool Templates::Exists(std::string_view path) const {
    return Service<Assets>().Exists(std::string(path) + ".json");
}

const Templates::TemplateFile& Templates::GetFile(const std::string& path) {
    if (const auto known = files.find(path); known != files.end()) return *known->second;
    const fs::path file = Service<Assets>().Find(path);
    const auto text = file.empty() ? std::nullopt : ReadFile(file);
    if (!text) throw std::invalid_argument("Can't find the template \"" + path + "\"");
    // Added before parsing, so that the file is read again once a syntax error is fixed.
    AddDependency(path);
    auto sheet = std::make_unique<TemplateFile>(TemplateFile{path, ParseOrderedJson(*text, path)});
    return *(files[path] = std::move(sheet));
}

const Node& Templates::Get(std::string_view path) {
    const std::string key(path);
    if (const auto found = prototypes.find(key); found != prototypes.end()) return *found->second;

    const TemplateFile& sheet = GetFile(key + ".json");
    Plan plan;
    plan.name = key.substr(key.rfind('/') + 1);
    TemplateReader reader(*this);
    reader.Read(sheet.json, reader.Open(sheet), sheet.path, plan);

    Node& root = prototypeScene.AddPending(plan.name);
    try {
        TemplateBuilder builder(*this);
        builder.Make(plan, root);
        builder.ReadLayout(plan, root);
        builder.FillMembers(plan, root);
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
