#include <gmock/gmock.h>

#include "base/Json.h"
#include "base/Vectors.h"

namespace ruvo {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

enum class Colour { Red, Green };

struct Base {
    std::string name;
    static constexpr auto fields = Fields(Field("name", &Base::name));
};

/// A record with members of various types. Most defaults aren't empty, so that the tests notice
/// whether reading keeps them.
struct Record : Base {
    int32_t id = 7;
    uint8_t small = 0;
    std::optional<std::string> note = "none yet";
    std::vector<Vector2> points = {{}};
    Colour colour = Colour::Red;
    std::variant<int32_t, std::string> either;
    OrderedMap<std::string, float> rates{{"b", 1.0f}};
    std::string password;
    static constexpr auto fields = Fields(
        Field("id", &Record::id), Field("small", &Record::small), Field("note", &Record::note),
        Field("points", &Record::points), Field("colour", &Record::colour),
        Field("either", &Record::either), Field("rates", &Record::rates),
        Field("pw", &Record::password).AsSecret(), Base::fields);
};

TEST(Json, RoundTripKeepsEveryMember) {
    constexpr std::string_view text = R"({
        "name": "Ann", "id": 3, "small": 255, "note": null, "points": [{"x": 1.5, "y": -2.0}],
        "colour": 1, "either": [1, "text"], "rates": {"a": 0.5}, "pw": "secret"
    })";
    const auto record = ParseJsonAs<Record>(text, "record");
    EXPECT_EQ(WriteJson(record).dump(), ParseJson(text, "record").dump());
}

TEST(Json, ReadsValuesIntoTheirMembers) {
    const auto record = ParseJsonAs<Record>(
        R"({"name": "Ann", "colour": 1, "points": [{"x": 1.5, "y": -2}]})", "record");
    EXPECT_EQ(record.name, "Ann");
    EXPECT_EQ(record.colour, Colour::Green);
    EXPECT_THAT(record.points, ElementsAre(Vector2(1.5f, -2)));
}

TEST(Json, MissingMembersKeepTheirDefaults) {
    const auto record = ParseJsonAs<Record>("{}", "record");
    EXPECT_EQ(WriteJson(record), WriteJson(Record()));
}

TEST(Json, DebugTextOmitsOnlySecrets) {
    Record record;
    record.name = "Ann";
    record.password = "secret";
    EXPECT_THAT(DebugText(record), AllOf(HasSubstr("Ann"), Not(HasSubstr("secret"))));
}

/// Returns the message of the error that parsing a record causes, or an empty string if there is no
/// error.
std::string GetErrorMessage(std::string_view text) {
    try {
        ParseJsonAs<Record>(text, "a.json");
    } catch (const MalformedDataError& error) {
        return error.what();
    }
    return "";
}

TEST(Json, ErrorsDescribeInvalidValue) {
    EXPECT_EQ(GetErrorMessage(R"({"points": [{"x": 1}, {"x": "wide"}]})"),
              "a.json: points[1].x: expected a number, found \"wide\"");
    EXPECT_EQ(GetErrorMessage(R"({"small": 256})"),
              "a.json: small: expected an integer from 0 to 255, found 256");
    EXPECT_EQ(GetErrorMessage(R"({"either": [2, "text"]})"),
              "a.json: either[0]: expected an integer from 0 to 1, found 2");
}

TEST(Json, SyntaxErrorsIncludeLineAndColumn) {
    constexpr std::string_view unexpectedCharacterInLine2Column3 = "{\n  ?}";
    EXPECT_THAT(GetErrorMessage(unexpectedCharacterInLine2Column3), StartsWith("a.json:2:3: "));
}

TEST(Json, ErrorsIncludeNumberBeyondDoubleRange) {
    EXPECT_THAT(GetErrorMessage(R"({"rates": {"a": 1e999}})"), EndsWith("'1e999'"));
}

/// A depth at which recursive parsers overflow the stack.
constexpr std::size_t excessiveDepth = 200'000;

TEST(Json, RejectsDeepNesting) {
    const std::string nestedArrays =
        std::string(excessiveDepth, '[') + std::string(excessiveDepth, ']');
    // The string before them contains an escaped quote, which doesn't end it.
    EXPECT_EQ(GetErrorMessage(R"(["\"", )" + nestedArrays + "]"), "a.json: nested too deeply");
}

TEST(Json, BracketsInStringsAreNotNested) {
    const std::string brackets(excessiveDepth, '[');
    EXPECT_EQ(GetErrorMessage(R"({"name": "\")" + brackets + R"("})"), "")
        << "the escaped quote shouldn't end the string";
}

}  // namespace
}  // namespace ruvo
