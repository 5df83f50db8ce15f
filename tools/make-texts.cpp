#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "base/CommandLine.h"
#include "base/Json.h"
#include "definitions/Languages.h"

/// Makes the files with the texts that the game reads, one language after the other, from those
/// that people write, one key after the other.
namespace ruvo {
namespace {

/// The texts that are needed before anything is downloaded.
constexpr std::string_view preloaded = "preload.json";

using Texts = std::map<std::string, std::map<std::string, std::string>>;

void Add(const std::filesystem::path& file, Texts& texts,
         std::map<std::string, std::string>& places, std::string& lacking) {
    std::ifstream stream(file);
    std::stringstream content;
    content << stream.rdbuf();
    if (!stream) throw std::runtime_error("cannot read " + file.string());
    const OrderedJson json = ParseOrderedJson(content.str(), file.string());
    for (const auto& [key, written] : json.items()) {
        const std::string place = file.string() + " \"" + key + "\"";
        const auto [other, isNew] = places.emplace(key, file.string());
        if (!isNew) throw MalformedData(place + " stands in " + other->second + ", too");
        auto& text = texts[key];
        for (const auto& [language, value] : written.items()) {
            if (!std::ranges::count(languages, language, &Language::code)) {
                throw MalformedData(place + " has the unknown language \"" + language + "\"");
            }
            text[language] = value.get<std::string>();
        }
        for (const Language& language : languages) {
            if (!text.contains(std::string(language.code))) {
                lacking += "\n" + place + " lacks \"" + std::string(language.code) + "\"";
            }
        }
    }
}

void Write(const Texts& texts, const std::filesystem::path& file) {
    Json pack;
    for (const auto& [language, font] : languages) {
        Json pairs = Json::array();
        for (const auto& [key, text] : texts) {
            pairs.push_back({{"key", key}, {"value", text.at(std::string(language))}});
        }
        pack["langData"].push_back(
            {{"languageCode", language}, {"languageKeyValuePairs", std::move(pairs)}});
    }
    std::ofstream stream(file);
    stream << pack.dump(1) << '\n';
    if (!stream.flush()) throw std::runtime_error("cannot write " + file.string());
}

void MakeTexts(const std::filesystem::path& folder, const std::filesystem::path& builtin,
               const std::filesystem::path& downloaded) {
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() == ".json") files.push_back(entry.path());
    }
    std::ranges::sort(files);
    Texts first, others;
    std::map<std::string, std::string> places;
    std::string lacking;
    for (const auto& file : files) {
        Add(file, file.filename() == preloaded ? first : others, places, lacking);
    }
    if (!lacking.empty()) throw MalformedData("These texts are incomplete:" + lacking);
    Write(first, builtin);
    Write(others, downloaded);
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    std::filesystem::path texts, builtin, downloaded;
    ruvo::CommandLine line("make_texts",
                           "Makes the texts that the game reads of those that people write.");
    line.add_option("TEXTS", texts, "the folder with the texts by theme: assets/texts")->required();
    line.add_option("BUILTIN", builtin, "the file for those that come with the program")
        ->required();
    line.add_option("DOWNLOADED", downloaded, "the file for all others")->required();
    return line.Run(count, arguments, [&] { ruvo::MakeTexts(texts, builtin, downloaded); });
}
