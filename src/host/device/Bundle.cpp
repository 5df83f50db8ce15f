#include "host/device/Bundle.h"

#include <algorithm>
#include <charconv>
#include <fstream>

#include "base/Errors.h"
#include "host/device/Files.h"

/// The bundle format: a fixed-length header, an index, and the contents of all files. The header
/// contains the length of the index. The index has one line per file, with its path, its offset
/// from the end of the index, and its length. Finding a file only requires reading the index.
namespace ruvo::host {

namespace {

namespace fs = std::filesystem;

constexpr std::string_view mark = "ruvo-bundle ";
constexpr std::size_t digitCount = 10, headerSize = mark.size() + digitCount + 1;

std::string PadWithZeros(std::size_t number) {
    std::string text = std::to_string(number);
    return std::string(digitCount - std::min(digitCount, text.size()), '0') + text;
}

/// Parses a number at the start of `text`, which must be followed by `end`, and removes both.
/// Returns `std::nullopt` if there is no such number.
std::optional<uint64_t> ConsumeNumber(std::string_view& text, char end) {
    uint64_t number = 0;
    const auto [place, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    const auto length = static_cast<std::size_t>(place - text.data());
    if (error != std::errc() || length >= text.size() || *place != end) return std::nullopt;
    text.remove_prefix(length + 1);
    return number;
}

std::optional<uint64_t> ParseIndexLength(std::string_view header) {
    if (!header.starts_with(mark) || header.size() < headerSize) return std::nullopt;
    header = header.substr(mark.size(), digitCount + 1);
    return ConsumeNumber(header, '\n');
}

struct Entry {
    std::string_view path;
    uint64_t start = 0, length = 0;
};

/// Parses a bundle's index. Returns `std::nullopt` if it is corrupt, or if the total size of its
/// files isn't `dataSize`.
std::optional<std::vector<Entry>> ParseIndex(std::string_view index, uint64_t dataSize) {
    std::vector<Entry> entries;
    uint64_t end = 0;
    while (!index.empty()) {
        const std::size_t tab = index.find('\t');
        if (tab == index.npos) return std::nullopt;
        const std::string_view path = index.substr(0, tab);
        index.remove_prefix(tab + 1);
        const auto start = ConsumeNumber(index, '\t');
        const auto length = start ? ConsumeNumber(index, '\n') : std::nullopt;
        if (!length || path.empty() || *start != end || *length > dataSize - end)
            return std::nullopt;
        end += *length;
        entries.push_back({path, *start, *length});
    }
    if (end != dataSize) return std::nullopt;
    return entries;
}

/// An open bundle. Only its index is kept in memory.
class BundleFile {
public:
    explicit BundleFile(const fs::path& file) : stream(file, std::ios::binary) {
        std::error_code error;
        size = fs::file_size(file, error);
        const auto length = error ? std::nullopt : ParseIndexLength(Read(0, headerSize));
        if (!length || *length > size - headerSize) {
            throw MalformedDataError(file.string() + " isn't a bundle");
        }
        index = Read(headerSize, *length);
    }

    std::string Read(uint64_t start, uint64_t length) {
        std::string bytes(std::min(length, size - std::min(start, size)), '\0');
        stream.seekg(static_cast<std::streamoff>(start));
        stream.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
        bytes.resize(static_cast<std::size_t>(stream.gcount()));
        return bytes;
    }
    uint64_t Start() const { return headerSize + index.size(); }

    uint64_t size = 0;
    std::string index;

private:
    std::ifstream stream;
};

}  // namespace

PackedBundle PackBundle(
    const fs::path& folder,
    const std::function<void(const std::string& path, std::string& bytes)>& change) {
    std::vector<std::string> paths = ListBundleFiles(folder);
    // Sorted, so that the output is deterministic.
    std::ranges::sort(paths);
    std::string index, contents;
    for (const std::string& path : paths) {
        std::string bytes = ReadFile(folder / path).value();
        if (change) change(path, bytes);
        index += path + '\t' + std::to_string(contents.size()) + '\t' +
                 std::to_string(bytes.size()) + '\n';
        contents += bytes;
    }
    return {std::string(mark) + PadWithZeros(index.size()) + '\n' + index + contents,
            std::move(paths)};
}

std::vector<std::string> ListBundleFiles(const fs::path& bundle) {
    std::vector<std::string> paths;
    if (fs::is_directory(bundle)) {
        for (const auto& entry : fs::recursive_directory_iterator(bundle)) {
            if (!entry.is_regular_file()) continue;
            paths.push_back(entry.path().lexically_relative(bundle).generic_string());
        }
        return paths;
    }
    const BundleFile file(bundle);
    const auto entries = ParseIndex(file.index, file.size - file.Start());
    if (!entries) throw MalformedDataError(bundle.string() + " is damaged");
    for (const Entry& entry : *entries) paths.emplace_back(entry.path);
    return paths;
}

bool IsBundle(std::string_view bytes) {
    const auto length = ParseIndexLength(bytes);
    if (!length || *length > bytes.size() - headerSize) return false;
    bytes.remove_prefix(headerSize);
    return ParseIndex(bytes.substr(0, *length), bytes.size() - *length).has_value();
}

std::optional<std::string> ReadBundledFile(const fs::path& path) {
    fs::path bundle = path.parent_path();
    while (bundle.has_relative_path() && !fs::exists(bundle)) bundle = bundle.parent_path();
    if (!fs::is_regular_file(bundle)) return std::nullopt;

    BundleFile file(bundle);
    const std::string entryPrefix = '\n' + path.lexically_relative(bundle).generic_string() + '\t';
    // The first entry has no line break before it.
    const std::string_view index = file.index;
    std::size_t position =
        index.starts_with(std::string_view(entryPrefix).substr(1)) ? 0 : index.find(entryPrefix);
    if (position == index.npos) return std::nullopt;
    if (position > 0) ++position;
    std::string_view entry = index.substr(position + entryPrefix.size() - 1);
    const auto start = ConsumeNumber(entry, '\t');
    const auto length = start ? ConsumeNumber(entry, '\n') : std::nullopt;
    if (!length) throw MalformedDataError(bundle.string() + " is damaged");
    return file.Read(file.Start() + *start, *length);
}

}  // namespace ruvo::host
