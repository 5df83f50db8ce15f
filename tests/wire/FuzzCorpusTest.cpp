#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, std::size_t size);

namespace ruvo {
namespace {

/// Runs the fuzzer's seeds and previous findings. A failure aborts the program.
TEST(FuzzCorpusTest, EveryInputIsDecodedOrRejected) {
    int count = 0;
    for (const auto& file : std::filesystem::directory_iterator("tests/wire/fuzz/corpus")) {
        std::ifstream stream(file.path(), std::ios::binary);
        const std::string body{std::istreambuf_iterator(stream), {}};
        SCOPED_TRACE(file.path());
        LLVMFuzzerTestOneInput(reinterpret_cast<const uint8_t*>(body.data()), body.size());
        ++count;
    }
    EXPECT_GT(count, 0);
}

}  // namespace
}  // namespace ruvo
