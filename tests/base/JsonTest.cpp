#include <gtest/gtest.h>

#include "base/Json.h"
#include "base/Vectors.h"

namespace ruvo {
namespace {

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
    EXPECT_EQ(DebugText(record).find("secret"), std::string::npos);
    EXPECT_EQ(ParseJsonAs<Record>("{}", "record").id, 7);
}

TEST(Json, ErrorsIncludePositionAndExpectedValue) {
    const auto getErrorMessage = [](std::string_view text) -> std::string {
        try {
            ParseJsonAs<Record>(text, "a.json");
        } catch (const MalformedDataError& error) {
            return error.what();
        }
        return "";
    };
    EXPECT_EQ(getErrorMessage(R"({"points":[{"x":1},{"x":"wide"}]})"),
              "a.json: points[1].x: expected a number, found \"wide\"");
    EXPECT_EQ(getErrorMessage(R"({"small":256})"),
              "a.json: small: expected an integer from 0 to 255, found 256");
    EXPECT_EQ(getErrorMessage(R"({"either":[2,"x"]})"),
              "a.json: either[0]: expected an integer from 0 to 1, found 2");
    EXPECT_TRUE(getErrorMessage("{\n  \"id\": ,\n}").starts_with("a.json:2:9: "));
    EXPECT_TRUE(getErrorMessage(R"({"rates":{"a":1e999}})").ends_with("'1e999'"));
    const std::string openingBrackets(200'000, '['), closingBrackets(openingBrackets.size(), ']');
    EXPECT_EQ(getErrorMessage(R"({"name":"\"","id":)" + openingBrackets + closingBrackets + "}"),
              "a.json: nested too deeply");
    EXPECT_EQ(getErrorMessage(R"({"name":"\")" + openingBrackets + R"("})"), "");
}

}  // namespace
}  // namespace ruvo
