#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "base/CommandLine.h"
#include "base/Json.h"
#include "definitions/Languages.h"

/// Converts the game's texts from the source files, grouped by key, to the files that the game
/// reads, grouped by language.
namespace ruvo {
namespace {

/// The file with the texts that the game needs before it has downloaded anything.
constexpr std::string_view preloadedFile = "preload.json";

using Texts = std::map<std::string, std::map<std::string, std::string>>;

void ReadTexts(const std::filesystem::path& file, Texts& texts,
               std::map<std::string, std::string>& definitionFiles,
               std::string& missingTranslations) {
    std::ifstream stream(file);
    std::stringstream content;
    content << stream.rdbuf();
    if (!stream) throw std::runtime_error("can't read " + file.string());
    const OrderedJson json = ParseOrderedJson(content.str(), file.string());
    for (const auto& [key, written] : json.items()) {
        const std::string location = file.string() + " \"" + key + "\"";
        const auto [other, isNew] = definitionFiles.emplace(key, file.string());
        if (!isNew) throw MalformedDataError(location + " is already defined in " + other->second);
        auto& text = texts[key];
        for (const auto& [language, value] : written.items()) {
            if (!std::ranges::count(languages, language, &Language::code)) {
                throw MalformedDataError(location + " has the unknown language \"" + language +
                                         "\"");
            }
            text[language] = value.get<std::string>();
        }
        for (const Language& language : languages) {
            if (!text.contains(std::string(language.code))) {
                missingTranslations += "\n" + location + " has no translation for \"" +
                                       std::string(language.code) + "\"";
            }
        }
    }
}

void WriteTexts(const Texts& texts, const std::filesystem::path& file) {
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
    if (!stream.flush()) throw std::runtime_error("can't write " + file.string());
}

void MakeTexts(const std::filesystem::path& folder, const std::filesystem::path& builtinFile,
               const std::filesystem::path& downloadedFile) {
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() == ".json") files.push_back(entry.path());
    }
    std::ranges::sort(files);
    Texts preloadedTexts, downloadedTexts;
    std::map<std::string, std::string> definitionFiles;
    std::string missingTranslations;
    for (const auto& file : files) {
        ReadTexts(file, file.filename() == preloadedFile ? preloadedTexts : downloadedTexts,
                  definitionFiles, missingTranslations);
    }
    if (!missingTranslations.empty())
        throw MalformedDataError("Some texts are incomplete:" + missingTranslations);
    WriteTexts(preloadedTexts, builtinFile);
    WriteTexts(downloadedTexts, downloadedFile);
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    std::filesystem::path texts, builtinFile, downloadedFile;
    ruvo::CommandLine line("make_texts", "Generates the game's language files.");
    line.add_option("TEXTS", texts, "Folder with the texts, grouped by topic: assets/texts")
        ->required();
    line.add_option("BUILTIN", builtinFile,
                    "Output file for the texts that are built into the game")
        ->required();
    line.add_option("DOWNLOADED", downloadedFile, "Output file for all other texts")->required();
    return line.Run(count, arguments, [&] { ruvo::MakeTexts(texts, builtinFile, downloadedFile); });
}
