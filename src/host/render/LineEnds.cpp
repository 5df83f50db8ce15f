#include "host/render/LineEnds.h"

#include <unicode/ubrk.h>

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <utility>

#include "base/Json.h"
#include "base/Services.h"
#include "base/Text.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"

namespace ruvo::host {

namespace {

bool IsDigit(char32_t letter) {
    return letter >= '0' && letter <= '9';
}

bool IsHiragana(char32_t letter) {
    return letter >= 0x3041 && letter <= 0x309F;
}

bool IsKatakana(char32_t letter) {
    return letter >= 0x30A0 && letter <= 0x30FF;
}

/// Letters and pictures between which a line may end without a blank.
bool IsIdeographic(char32_t letter) {
    return (letter >= 0x2E80 && letter <= 0x9FFF) || (letter >= 0xF900 && letter <= 0xFAFF) ||
           (letter >= 0xFF00 && letter <= 0xFFEF) || letter >= 0x1F000;
}

bool MayBeginLine(char32_t letter) {
    constexpr std::u32string_view never =
        U"、。，．・：；！？ー）］｝〉》」』】〕〗”…ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ々"
        U"ゝ"
        U"ゞ,.:;?!)]}%％～〜";
    return never.find(letter) == never.npos;
}

bool MayEndLine(char32_t letter) {
    constexpr std::u32string_view never = U"（［｛〈《「『【〔〖“([{$¥￥＄";
    return never.find(letter) == never.npos;
}

bool EndsPhrase(char32_t letter) {
    constexpr std::u32string_view marks = U"、。，．：；！？…,.:;!?";
    return marks.find(letter) != marks.npos;
}

bool Closes(char32_t letter) {
    constexpr std::u32string_view brackets = U"）］｝〉》」』】〕〗”)]}";
    return brackets.find(letter) != brackets.npos;
}

char32_t FirstOf(std::string_view text) {
    std::size_t start = 0;
    return NextCodePoint(text, start);
}

char32_t LastOf(std::string_view text) {
    return FirstOf(text.substr(PreviousCodePoint(text, text.size())));
}

bool HasOneLetter(std::string_view word) {
    return PreviousCodePoint(word, word.size()) == 0;
}

/// What the letters say without a dictionary.
LineEnd Between(char32_t left, char32_t right) {
    if (IsBlank(right)) return LineEnd::Forbidden;
    constexpr char32_t invisibleBlank = 0x200B;
    if (IsBlank(left) || left == '-' || left == invisibleBlank) return LineEnd::AfterPhrase;
    const bool mayPart =
        (IsIdeographic(left) || IsIdeographic(right)) && MayEndLine(left) && MayBeginLine(right);
    if (!mayPart) return LineEnd::Forbidden;
    // A particle belongs to what stands in the brackets.
    const bool endsPhrase = EndsPhrase(left) || (Closes(left) && !IsHiragana(right));
    return endsPhrase ? LineEnd::AfterPhrase : LineEnd::InWord;
}

/// What the dictionary says, which cuts Japanese endings too often. There, a phrase is a word with
/// all that stands behind it in hiragana.
LineEnd Between(std::string_view left, std::string_view right, bool isJapanese) {
    const auto isOneOf = [](std::string_view word, std::initializer_list<std::string_view> words) {
        return std::ranges::find(words, word) != words.end();
    };
    const char32_t last = LastOf(left), first = FirstOf(right);
    if (IsHiragana(last)) {
        const bool isParticle = isOneOf(left, {"を", "が", "は", "に", "で", "と", "も", "の", "へ",
                                               "や", "から", "まで", "より", "では", "でも"});
        const bool isPolitePrefix = isOneOf(left, {"お", "ご"});
        const bool isEnding =
            HasOneLetter(right) || isOneOf(right, {"です", "した", "ない", "かな"});
        const bool endsPhrase = IsHiragana(first) ? isParticle && !isEnding : !isPolitePrefix;
        return endsPhrase ? LineEnd::AfterPhrase : LineEnd::InWord;
    }
    const bool isAffix = isJapanese && (HasOneLetter(left) || HasOneLetter(right));
    const bool isOneWord =
        IsHiragana(first) || IsDigit(last) || isAffix || (IsKatakana(last) && IsKatakana(first));
    return isOneWord ? LineEnd::InWord : LineEnd::AfterWord;
}

/// The words of a dictionary, and the game's own.
class Words {
public:
    Words() {
        UErrorCode error = U_ZERO_ERROR;
        dictionary.reset(ubrk_open(UBRK_WORD, "", nullptr, 0, &error));
        if (U_FAILURE(error)) throw std::runtime_error("There is no dictionary.");
        const auto file = Service<Assets>().Find("Words.json");
        if (const auto text = file.empty() ? std::nullopt : ReadFile(file)) {
            own = ParseJsonAs<std::vector<std::string>>(*text, "Words.json");
        }
    }

    void Part(std::string_view text, bool isJapanese, std::vector<LineEnd>& ends) {
        UErrorCode error = U_ZERO_ERROR;
        UText source = UTEXT_INITIALIZER;
        utext_openUTF8(&source, text.data(), static_cast<int64_t>(text.size()), &error);
        ubrk_setUText(dictionary.get(), &source, &error);
        std::size_t start = 0, middle = 0;
        for (int32_t end = ubrk_first(dictionary.get()); end != UBRK_DONE;
             end = ubrk_next(dictionary.get())) {
            const auto place = static_cast<std::size_t>(end);
            if (middle > start && ends[middle] == LineEnd::InWord) {
                ends[middle] = Between(text.substr(start, middle - start),
                                       text.substr(middle, place - middle), isJapanese);
            }
            start = std::exchange(middle, place);
        }
        utext_close(&source);
        for (const std::string& word : own) {
            for (std::size_t place = text.find(word); place != text.npos;
                 place = text.find(word, place + word.size())) {
                for (std::size_t i = 1; i < word.size(); ++i) {
                    ends[place + i] = std::min(ends[place + i], LineEnd::InWord);
                }
            }
        }
    }

private:
    struct Close {
        void operator()(UBreakIterator* iterator) const { ubrk_close(iterator); }
    };
    std::unique_ptr<UBreakIterator, Close> dictionary;
    std::vector<std::string> own;
};

}  // namespace

bool IsBlank(char32_t letter) {
    return letter == ' ' || letter == 0x3000 || letter == '\t';
}

std::vector<LineEnd> FindLineEnds(std::string_view text) {
    std::vector<LineEnd> ends(text.size(), LineEnd::Forbidden);
    bool needsWords = false, isJapanese = false;
    char32_t beforePrevious = 0, previous = 0;
    for (std::size_t place = 0; place < text.size();) {
        LineEnd& end = ends[place];
        const char32_t letter = NextCodePoint(text, place);
        // A number stays with what it counts, as in "3 個".
        const bool isCounted =
            IsDigit(beforePrevious) && IsBlank(previous) && IsIdeographic(letter);
        if (previous != 0 && !isCounted) end = Between(previous, letter);
        needsWords = needsWords || end == LineEnd::InWord;
        isJapanese = isJapanese || IsHiragana(letter) || IsKatakana(letter);
        beforePrevious = std::exchange(previous, letter);
    }
    if (needsWords) Service<Words>().Part(text, isJapanese, ends);
    return ends;
}

}  // namespace ruvo::host
