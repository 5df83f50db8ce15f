#include <gmock/gmock.h>

#include "base/Json.h"
#include "base/Vectors.h"

namespace ruvo {
namespace {

using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

enum class Colour { Red, Green };

struct Base {
    std::string name;
    static constexpr auto fields = Fields(Field("name", &Base::name));
};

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

TEST(Json, RoundTripsEveryFieldType) {
    const std::string text =
        R"({"colour":1,"either":[1,"x"],"id":3,"name":"n","note":null,"points":[{"x":1.5,"y":-2.0}],)"
        R"("pw":"secret","rates":{"a":0.5},"small":255})";
    const auto record = ParseJsonAs<Record>(text, "record");
    EXPECT_EQ(record.name, "n");
    EXPECT_EQ(record.colour, Colour::Green);
    EXPECT_EQ(record.points[0], Vector2(1.5f, -2));
    EXPECT_EQ(WriteJson(record).dump(), text);
}

TEST(Json, MissingMembersKeepTheirDefaults) {
    EXPECT_EQ(ParseJsonAs<Record>("{}", "record").id, 7);
}

TEST(Json, DebugTextHidesSecrets) {
    Record record;
    record.password = "secret";
    EXPECT_THAT(DebugText(record), Not(HasSubstr("secret")));
}

/// Returns the message of the error that parsing a record causes, if any.
std::string GetErrorMessage(std::string_view text) {
    try {
        ParseJsonAs<Record>(text, "a.json");
    } catch (const MalformedDataError& error) {
        return error.what();
    }
    return "";
}

TEST(Json, ErrorsIncludePositionAndExpectedValue) {
    EXPECT_EQ(GetErrorMessage(R"({"points":[{"x":1},{"x":"wide"}]})"),
              "a.json: points[1].x: expected a number, found \"wide\"");
    EXPECT_EQ(GetErrorMessage(R"({"small":256})"),
              "a.json: small: expected an integer from 0 to 255, found 256");
    EXPECT_EQ(GetErrorMessage(R"({"either":[2,"x"]})"),
              "a.json: either[0]: expected an integer from 0 to 1, found 2");
    EXPECT_THAT(GetErrorMessage("{\n  \"id\": ,\n}"), StartsWith("a.json:2:9: "));
    EXPECT_THAT(GetErrorMessage(R"({"rates":{"a":1e999}})"), EndsWith("'1e999'"));
}

TEST(Json, RejectsDeepNesting) {
    constexpr int depth = 200'000;
    const std::string openingBrackets(depth, '[');
    const std::string closingBrackets(depth, ']');
    EXPECT_EQ(GetErrorMessage(R"({"name":"\"","id":)" + openingBrackets + closingBrackets + "}"),
              "a.json: nested too deeply");
    EXPECT_EQ(GetErrorMessage(R"({"name":"\")" + openingBrackets + R"("})"), "")
        << "brackets in a string aren't nested";
}

}  // namespace
}  // namespace ruvo
