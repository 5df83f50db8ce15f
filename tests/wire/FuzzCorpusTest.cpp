#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, std::size_t size);

namespace ruvo {
namespace {

/// Runs the fuzzer's seeds and previous findings.
void RunFuzzer(const std::filesystem::path& corpus) {
    for (const auto& file : std::filesystem::directory_iterator(corpus)) {
        std::cerr << file.path() << std::endl;
        std::ifstream stream(file.path(), std::ios::binary);
        const std::string body{std::istreambuf_iterator(stream), {}};
        LLVMFuzzerTestOneInput(reinterpret_cast<const uint8_t*>(body.data()), body.size());
    }
}

TEST(FuzzCorpusTest, EveryInputIsDecodedOrRejected) {
    const std::filesystem::path corpus = "tests/wire/fuzz/corpus";
    ASSERT_FALSE(std::filesystem::is_empty(corpus));
    // A fault aborts the process. The last file in its output is the cause.
    EXPECT_EXIT((RunFuzzer(corpus), std::_Exit(0)), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace ruvo
