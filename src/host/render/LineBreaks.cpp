#include "host/render/LineBreaks.h"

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

bool IsDigit(char32_t codePoint) {
    return codePoint >= '0' && codePoint <= '9';
}

bool IsHiragana(char32_t codePoint) {
    return codePoint >= 0x3041 && codePoint <= 0x309F;
}

bool IsKatakana(char32_t codePoint) {
    return codePoint >= 0x30A0 && codePoint <= 0x30FF;
}

/// True for ideographs, emoji and other characters next to which a line may break without a space.
bool IsIdeographic(char32_t codePoint) {
    return (codePoint >= 0x2E80 && codePoint <= 0x9FFF) ||
           (codePoint >= 0xF900 && codePoint <= 0xFAFF) ||
           (codePoint >= 0xFF00 && codePoint <= 0xFFEF) || codePoint >= 0x1F000;
}

bool CanBeginLine(char32_t codePoint) {
    constexpr std::u32string_view never =
        U"、。，．・：；！？ー）］｝〉》」』】〕〗”…ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ々"
        U"ゝ"
        U"ゞ,.:;?!)]}%％～〜";
    return never.find(codePoint) == never.npos;
}

bool CanEndLine(char32_t codePoint) {
    constexpr std::u32string_view never = U"（［｛〈《「『【〔〖“([{$¥￥＄";
    return never.find(codePoint) == never.npos;
}

bool EndsPhrase(char32_t codePoint) {
    constexpr std::u32string_view marks = U"、。，．：；！？…,.:;!?";
    return marks.find(codePoint) != marks.npos;
}

bool IsClosingBracket(char32_t codePoint) {
    constexpr std::u32string_view brackets = U"）］｝〉》」』】〕〗”)]}";
    return brackets.find(codePoint) != brackets.npos;
}

char32_t FirstCodePoint(std::string_view text) {
    std::size_t start = 0;
    return ReadCodePoint(text, start);
}

char32_t LastCodePoint(std::string_view text) {
    return FirstCodePoint(text.substr(PreviousCodePointStart(text, text.size())));
}

bool IsSingleCharacter(std::string_view word) {
    return PreviousCodePointStart(word, word.size()) == 0;
}

/// Rates a line break between two characters, without a dictionary.
LineBreakQuality RateBreak(char32_t left, char32_t right) {
    if (IsBlank(right)) return LineBreakQuality::Forbidden;
    constexpr char32_t invisibleBlank = 0x200B;
    if (IsBlank(left) || left == '-' || left == invisibleBlank)
        return LineBreakQuality::AfterPhrase;
    const bool canBreak =
        (IsIdeographic(left) || IsIdeographic(right)) && CanEndLine(left) && CanBeginLine(right);
    if (!canBreak) return LineBreakQuality::Forbidden;
    // A Japanese particle after a closing bracket belongs to the text in brackets.
    const bool endsPhrase = EndsPhrase(left) || (IsClosingBracket(left) && !IsHiragana(right));
    return endsPhrase ? LineBreakQuality::AfterPhrase : LineBreakQuality::MidWord;
}

/// Rates a line break between two dictionary words. The dictionary often separates Japanese words
/// from their endings, so a word with its endings and particles is treated as one phrase.
LineBreakQuality RateBreak(std::string_view left, std::string_view right, bool isJapanese) {
    const auto isOneOf = [](std::string_view word, std::initializer_list<std::string_view> words) {
        return std::ranges::find(words, word) != words.end();
    };
    const char32_t last = LastCodePoint(left), first = FirstCodePoint(right);
    if (IsHiragana(last)) {
        const bool isParticle = isOneOf(left, {"を", "が", "は", "に", "で", "と", "も", "の", "へ",
                                               "や", "から", "まで", "より", "では", "でも"});
        const bool isPolitePrefix = isOneOf(left, {"お", "ご"});
        const bool isEnding =
            IsSingleCharacter(right) || isOneOf(right, {"です", "した", "ない", "かな"});
        const bool endsPhrase = IsHiragana(first) ? isParticle && !isEnding : !isPolitePrefix;
        return endsPhrase ? LineBreakQuality::AfterPhrase : LineBreakQuality::MidWord;
    }
    const bool isAffix = isJapanese && (IsSingleCharacter(left) || IsSingleCharacter(right));
    const bool isOneWord =
        IsHiragana(first) || IsDigit(last) || isAffix || (IsKatakana(last) && IsKatakana(first));
    return isOneWord ? LineBreakQuality::MidWord : LineBreakQuality::AfterWord;
}

/// Finds word boundaries with a dictionary and the game's own word list.
class WordBreaker {
public:
    WordBreaker() {
        UErrorCode error = U_ZERO_ERROR;
        dictionary.reset(ubrk_open(UBRK_WORD, "", nullptr, 0, &error));
        if (U_FAILURE(error)) throw std::runtime_error("Can't load the dictionary for line breaks");
        const auto file = Service<Assets>().Find("Words.json");
        if (const auto text = file.empty() ? std::nullopt : ReadFile(file)) {
            customWords = ParseJsonAs<std::vector<std::string>>(*text, "Words.json");
        }
    }

    void RateWordBreaks(std::string_view text, bool isJapanese,
                        std::vector<LineBreakQuality>& breaks) {
        UErrorCode error = U_ZERO_ERROR;
        UText source = UTEXT_INITIALIZER;
        utext_openUTF8(&source, text.data(), static_cast<int64_t>(text.size()), &error);
        ubrk_setUText(dictionary.get(), &source, &error);
        std::size_t start = 0, middle = 0;
        for (int32_t end = ubrk_first(dictionary.get()); end != UBRK_DONE;
             end = ubrk_next(dictionary.get())) {
            const auto index = static_cast<std::size_t>(end);
            if (middle > start && breaks[middle] == LineBreakQuality::MidWord) {
                breaks[middle] = RateBreak(text.substr(start, middle - start),
                                           text.substr(middle, index - middle), isJapanese);
            }
            start = std::exchange(middle, index);
        }
        utext_close(&source);
        for (const std::string& word : customWords) {
            for (std::size_t position = text.find(word); position != text.npos;
                 position = text.find(word, position + word.size())) {
                for (std::size_t i = 1; i < word.size(); ++i) {
                    breaks[position + i] =
                        std::min(breaks[position + i], LineBreakQuality::MidWord);
                }
            }
        }
    }

private:
    struct Close {
        void operator()(UBreakIterator* iterator) const { ubrk_close(iterator); }
    };
    std::unique_ptr<UBreakIterator, Close> dictionary;
    std::vector<std::string> customWords;
};

}  // namespace

bool IsBlank(char32_t codePoint) {
    return codePoint == ' ' || codePoint == 0x3000 || codePoint == '\t';
}

std::vector<LineBreakQuality> RateLineBreaks(std::string_view text) {
    std::vector<LineBreakQuality> qualities(text.size(), LineBreakQuality::Forbidden);
    bool needsDictionary = false, isJapanese = false;
    char32_t beforePrevious = 0, previous = 0;
    for (std::size_t position = 0; position < text.size();) {
        LineBreakQuality& quality = qualities[position];
        const char32_t codePoint = ReadCodePoint(text, position);
        // Keeps a number together with its unit, as in "3 個".
        const bool isCounted =
            IsDigit(beforePrevious) && IsBlank(previous) && IsIdeographic(codePoint);
        if (previous != 0 && !isCounted) quality = RateBreak(previous, codePoint);
        needsDictionary = needsDictionary || quality == LineBreakQuality::MidWord;
        isJapanese = isJapanese || IsHiragana(codePoint) || IsKatakana(codePoint);
        beforePrevious = std::exchange(previous, codePoint);
    }
    if (needsDictionary) Service<WordBreaker>().RateWordBreaks(text, isJapanese, qualities);
    return qualities;
}

}  // namespace ruvo::host
