#include "host/device/Bundle.h"

#include <algorithm>
#include <charconv>
#include <fstream>

#include "base/Errors.h"
#include "host/device/Files.h"

/// A bundle begins with a line of fixed length that tells the length of its index. The index has a
/// line for each file: its path, where it begins behind the index, and its length. So one file is
/// found by a search in a short text.
namespace ruvo::host {

namespace {

namespace fs = std::filesystem;

constexpr std::string_view mark = "ruvo-bundle ";
constexpr std::size_t digits = 10, headLength = mark.size() + digits + 1;

std::string Padded(std::size_t number) {
    std::string text = std::to_string(number);
    return std::string(digits - std::min(digits, text.size()), '0') + text;
}

/// Takes a number and the character behind it from the front of a text.
std::optional<uint64_t> TakeNumber(std::string_view& text, char end) {
    uint64_t number = 0;
    const auto [place, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    const auto length = static_cast<std::size_t>(place - text.data());
    if (error != std::errc() || length >= text.size() || *place != end) return std::nullopt;
    text.remove_prefix(length + 1);
    return number;
}

std::optional<uint64_t> IndexLength(std::string_view head) {
    if (!head.starts_with(mark) || head.size() < headLength) return std::nullopt;
    head = head.substr(mark.size(), digits + 1);
    return TakeNumber(head, '\n');
}

struct Entry {
    std::string_view path;
    uint64_t start = 0, length = 0;
};

/// The entries of an index, or none when it is damaged or doesn't fit the bytes behind it.
std::optional<std::vector<Entry>> ReadIndex(std::string_view index, uint64_t room) {
    std::vector<Entry> entries;
    uint64_t end = 0;
    while (!index.empty()) {
        const std::size_t tab = index.find('\t');
        if (tab == index.npos) return std::nullopt;
        const std::string_view path = index.substr(0, tab);
        index.remove_prefix(tab + 1);
        const auto start = TakeNumber(index, '\t');
        const auto length = start ? TakeNumber(index, '\n') : std::nullopt;
        if (!length || path.empty() || *start != end || *length > room - end) return std::nullopt;
        end += *length;
        entries.push_back({path, *start, *length});
    }
    if (end != room) return std::nullopt;
    return entries;
}

/// A bundle's file, read piece by piece.
class BundleFile {
public:
    explicit BundleFile(const fs::path& file) : stream(file, std::ios::binary) {
        std::error_code error;
        size = fs::file_size(file, error);
        const auto length = error ? std::nullopt : IndexLength(Read(0, headLength));
        if (!length || *length > size - headLength) {
            throw MalformedData(file.string() + " is no bundle");
        }
        index = Read(headLength, *length);
    }

    std::string Read(uint64_t start, uint64_t length) {
        std::string bytes(std::min(length, size - std::min(start, size)), '\0');
        stream.seekg(static_cast<std::streamoff>(start));
        stream.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
        bytes.resize(static_cast<std::size_t>(stream.gcount()));
        return bytes;
    }
    uint64_t Start() const { return headLength + index.size(); }

    uint64_t size = 0;
    std::string index;

private:
    std::ifstream stream;
};

}  // namespace

PackedBundle PackBundle(
    const fs::path& folder,
    const std::function<void(const std::string& path, std::string& bytes)>& change) {
    std::vector<std::string> paths = ListBundle(folder);
    // The same files give the same bytes.
    std::ranges::sort(paths);
    std::string index, contents;
    for (const std::string& path : paths) {
        std::string bytes = ReadFile(folder / path).value();
        if (change) change(path, bytes);
        index += path + '\t' + std::to_string(contents.size()) + '\t' +
                 std::to_string(bytes.size()) + '\n';
        contents += bytes;
    }
    return {std::string(mark) + Padded(index.size()) + '\n' + index + contents, std::move(paths)};
}

std::vector<std::string> ListBundle(const fs::path& bundle) {
    std::vector<std::string> paths;
    if (fs::is_directory(bundle)) {
        for (const auto& entry : fs::recursive_directory_iterator(bundle)) {
            if (!entry.is_regular_file()) continue;
            paths.push_back(entry.path().lexically_relative(bundle).generic_string());
        }
        return paths;
    }
    const BundleFile file(bundle);
    const auto entries = ReadIndex(file.index, file.size - file.Start());
    if (!entries) throw MalformedData(bundle.string() + " is damaged");
    for (const Entry& entry : *entries) paths.emplace_back(entry.path);
    return paths;
}

bool IsBundle(std::string_view bytes) {
    const auto length = IndexLength(bytes);
    if (!length || *length > bytes.size() - headLength) return false;
    bytes.remove_prefix(headLength);
    return ReadIndex(bytes.substr(0, *length), bytes.size() - *length).has_value();
}

std::optional<std::string> ReadBundled(const fs::path& path) {
    fs::path bundle = path.parent_path();
    while (bundle.has_relative_path() && !fs::exists(bundle)) bundle = bundle.parent_path();
    if (!fs::is_regular_file(bundle)) return std::nullopt;

    BundleFile file(bundle);
    const std::string line = '\n' + path.lexically_relative(bundle).generic_string() + '\t';
    // The first entry has no line before it.
    const std::string_view index = file.index;
    std::size_t place = index.starts_with(std::string_view(line).substr(1)) ? 0 : index.find(line);
    if (place == index.npos) return std::nullopt;
    if (place > 0) ++place;
    std::string_view entry = index.substr(place + line.size() - 1);
    const auto start = TakeNumber(entry, '\t');
    const auto length = start ? TakeNumber(entry, '\n') : std::nullopt;
    if (!length) throw MalformedData(bundle.string() + " is damaged");
    return file.Read(file.Start() + *start, *length);
}

}  // namespace ruvo::host
