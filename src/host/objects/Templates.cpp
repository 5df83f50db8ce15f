#include "host/objects/Templates.h"

#include <cctype>

#include "base/Services.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"
#include "host/objects/ComponentTypes.h"

namespace ruvo::host {

namespace fs = std::filesystem;

/// A parsed file.
struct Templates::Sheet {
    std::string path;
    OrderedJson json;
};

/// An object to be made, once all files have had their say about it.
struct Templates::Plan {
    struct Members {
        Json json = Json::object();
        /// File and object that say it, for messages.
        std::string source;
    };

    std::string name;
    bool isActive = true;
    std::string tag, layer;
    std::vector<Members> places;
    /// By their names, in the order in which they are told. Later ones change what earlier ones
    /// said.
    std::vector<std::pair<std::string, Members>> components;
    std::vector<Plan> children;
};

/// What "$name" stands for in one file.
struct Templates::Scope {
    const Sheet& sheet;
    Json parameters = Json::object();
    int depth = 0;
};

namespace {

constexpr const char* piecesFolder = "Pieces/";
/// The values that all templates share: colours, text sizes, distances.
constexpr const char* lookPath = "Pieces/Look.json";

/// The object whose members are being read.
struct ReadingPlace {
    Node* node = nullptr;
};

}  // namespace

/// Reads files into plans.
class TemplateReader {
public:
    explicit TemplateReader(Templates& templates) : templates(templates) {}

    using Plan = Templates::Plan;
    using Scope = Templates::Scope;

    /// A file with the standard values of its parameters.
    Scope Open(const Templates::Sheet& sheet) {
        Scope scope{sheet};
        if (sheet.json.contains("parameters")) {
            for (const auto& [name, value] : sheet.json["parameters"].items()) {
                const std::string source = sheet.path + ": parameters." + name;
                if (Service<Assets>().Exists(lookPath) && Look().json.contains(name)) {
                    JsonPlace(source).Fail("$" + name + " is already a value of " + lookPath);
                }
                scope.parameters[name] = Fill(value, {sheet}, source);
            }
        }
        return scope;
    }

    void Read(const OrderedJson& json, const Scope& scope, const std::string& source, Plan& plan) {
        if (!json.is_object()) JsonPlace(source).Fail("expected an object");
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
            // Some names of components begin with a small letter, too.
            if (std::isupper(static_cast<unsigned char>(key[0])) ||
                Service<ComponentTypes>().Find(key)) {
                plan.components.emplace_back(key, Plan::Members{std::move(filled), source});
            } else if (!ReadOwn(key, filled, JsonPlace(source), plan)) {
                place.json[key] = std::move(filled);
            }
        }
        if (!place.json.empty()) plan.places.push_back(std::move(place));
    }

private:
    /// Begins the plan with a shared piece, and gives the members that were meant for it.
    Json ReadPiece(const OrderedJson& json, const Scope& scope, const std::string& source,
                   Plan& plan) {
        std::string piece;
        ReadJson(Fill(json["is"], scope, source), piece, JsonPlace(JsonPlace(source), "is"));
        if (scope.depth > 20) JsonPlace(source).Fail("\"" + piece + "\" contains itself");
        const auto& assets = Service<Assets>();
        std::string path = piecesFolder + piece + ".json";
        if (!assets.Exists(path)) path = piece + ".json";
        if (!assets.Exists(path)) {
            JsonPlace(source).Fail("there is no piece \"" + piece + "\"");
        }
        Scope inner = Open(templates.GetSheet(path));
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
            const Json told = ValueOf(name.substr(1), scope, source);
            ReadJson(told, name, JsonPlace(source));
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
            // A name that the piece has made stands for that object; repeated ones are all new.
            Read(json, scope, source, FindOrAdd(own, plan, before));
        }
    }

    std::size_t CountOf(const OrderedJson& json, const Scope& scope, const std::string& source) {
        if (!json.is_object() || !json.contains("repeat")) return 1;
        uint8_t count = 1;
        ReadJson(Fill(json["repeat"], scope, source), count,
                 JsonPlace(JsonPlace(source), "repeat"));
        return count;
    }

    /// Looks among the first `count` children.
    static Plan& FindOrAdd(const std::string& name, Plan& plan, std::size_t count) {
        for (std::size_t i = 0; i < count; ++i) {
            if (plan.children[i].name == name) return plan.children[i];
        }
        Plan& child = plan.children.emplace_back();
        child.name = name;
        return child;
    }

    static bool ReadOwn(const std::string& key, const Json& json, const JsonPlace& place,
                        Plan& plan) {
        const JsonPlace member(place, key);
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

    /// Puts the values in for their names. What stands for nothing is left out.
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
            JsonPlace(source).Fail("$" + name + " is neither a parameter nor in " + lookPath);
        }
        // Values of the look may stand for others of it.
        Scope inner{look};
        inner.depth = &scope.sheet == &look ? scope.depth + 1 : 0;
        if (inner.depth > 20) JsonPlace(source).Fail("$" + name + " stands for itself");
        return Fill(*shared, inner, lookPath);
    }

    const Templates::Sheet& Look() { return templates.GetSheet(lookPath); }

    Templates& templates;
};

/// Makes the objects of a plan: first all of them, then their places, then their members, which may
/// refer to each other.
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
            if (!entry) JsonPlace(members.source).Fail("there is no component " + name);
            named.push_back(entry->type);
        }
        auto type = named.begin();
        for (const auto& [name, members] : plan.components) {
            try {
                const ComponentType& wanted = MostDerived(**type++, named);
                if (!node.FindPending(wanted)) node.AddPending(wanted);
            } catch (const std::logic_error& error) {
                JsonPlace(members.source).Fail(error.what());
            }
        }
        for (const Plan& child : plan.children) Make(child, node.AddChildPending(child.name));
    }

    void Place(const Plan& plan, Node& node) {
        if (templates.placeReader) {
            const Json nothing = Json::object();
            templates.placeReader(node, nothing, JsonPlace(""));
            for (const auto& place : plan.places) {
                templates.placeReader(node, place.json, JsonPlace::HandWritten(place.source));
            }
        } else if (!plan.places.empty()) {
            const auto& place = plan.places.front();
            JsonPlace(place.source).Fail("unknown: " + place.json.begin().key());
        }
        for (std::size_t i = 0; i < plan.children.size(); ++i) {
            Place(plan.children[i], node.Child(static_cast<int>(i)));
        }
    }

    void FillMembers(const Plan& plan, Node& node) {
        for (const auto& [name, members] : plan.components) {
            Service<ReadingPlace>().node = &node;
            const auto* entry = types.Find(name);
            Json json = members.json;
            Component& component = *node.FindPending(*entry->type);
            const JsonPlace place = JsonPlace::HandWritten(members.source);
            if (const auto enabled = json.find("enabled"); enabled != json.end()) {
                bool value = true;
                ReadJson(*enabled, value, JsonPlace(place, "enabled"));
                component.SetEnabled(value);
                json.erase(enabled);
            }
            // A name may stand for a class derived from it, which knows more members.
            const auto* own = types.Find(component.Type().name);
            (own ? own : entry)->read(json, component, JsonPlace(place, name));
        }
        for (std::size_t i = 0; i < plan.children.size(); ++i) {
            FillMembers(plan.children[i], node.Child(static_cast<int>(i)));
        }
    }

private:
    /// A class and one derived from it mean the same component.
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

Node& detail::FindReference(const Json& json, const JsonPlace& place) {
    if (!json.is_string()) place.Expected("the path of an object", json);
    const auto& path = json.get_ref<const std::string&>();
    Node* const start = Service<ReadingPlace>().node;
    if (path == ".") return *start;
    if (path.starts_with('/')) {
        Node* root = start;
        while (root->Parent()) root = root->Parent();
        if (path == "/") return *root;
        if (Node* found = root->Find(path.substr(1))) return *found;
        place.Fail("there is no object \"" + path + "\"");
    }
    for (Node* from = start; from; from = from->Parent()) {
        if (Node* found = from->Find(path)) return *found;
    }
    place.Fail("there is no object \"" + path + "\"");
}

Templates::Templates() = default;
Templates::~Templates() = default;

bool Templates::Exists(std::string_view path) const {
    return Service<Assets>().Exists(std::string(path) + ".json");
}

const Templates::Sheet& Templates::GetSheet(const std::string& path) {
    if (const auto known = sheets.find(path); known != sheets.end()) return *known->second;
    const fs::path file = Service<Assets>().Find(path);
    const auto text = file.empty() ? std::nullopt : ReadFile(file);
    if (!text) throw std::invalid_argument("There is no template \"" + path + "\".");
    // Noted before the text is parsed, so that a mistake in it can be mended.
    Follow(path);
    auto sheet = std::make_unique<Sheet>(Sheet{path, ParseOrderedJson(*text, path)});
    return *(sheets[path] = std::move(sheet));
}

const Node& Templates::Get(std::string_view path) {
    const std::string key(path);
    if (const auto found = trees.find(key); found != trees.end()) return *found->second;

    const Sheet& sheet = GetSheet(key + ".json");
    Plan plan;
    plan.name = key.substr(key.rfind('/') + 1);
    TemplateReader reader(*this);
    reader.Read(sheet.json, reader.Open(sheet), sheet.path, plan);

    Node& root = shelf.AddPending(plan.name);
    try {
        TemplateBuilder builder(*this);
        builder.Make(plan, root);
        builder.Place(plan, root);
        builder.FillMembers(plan, root);
    } catch (...) {
        root.DestroyImmediate();
        throw;
    }
    trees[key] = &root;
    return root;
}

void Templates::Follow(const std::string& path) {
    const fs::path file = Service<Assets>().Find(path);
    written[path] = {file, WhenWritten(file)};
}

bool Templates::ForgetChanged() {
    const bool hasChanged = std::ranges::any_of(written, [](const auto& entry) {
        const auto& [path, reading] = entry;
        const fs::path file = Service<Assets>().Find(path);
        return file != reading.first || WhenWritten(file) != reading.second;
    });
    if (hasChanged) {
        for (const auto& [path, tree] : trees) tree->DestroyImmediate();
        trees.clear();
        sheets.clear();
        written.clear();
    }
    return hasChanged;
}

Node& CreateFromTemplate(std::string_view path, Node* parent) {
    return Service<Templates>().Create(path, parent);
}

}  // namespace ruvo::host
