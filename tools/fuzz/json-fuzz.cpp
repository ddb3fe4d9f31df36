// Feeds the JSON reader and the mapping with whatever the fuzzer makes up. Nothing may crash, and what was written must
// read back as the same.
#include "base/Color.h"
#include "base/DateTime.h"
#include "base/Log.h"
#include "runtime/HashtableDifference.h"
#include "runtime/JsonSerializer.h"

namespace {

enum class Kind : int { Unknown, First, Second };

struct Leaf {
    static void Describe(auto& type) {
        type.Json("i", &Leaf::whole).Json("u", &Leaf::positive).Json("l", &Leaf::large).Json("b", &Leaf::small);
        type.Json("f", &Leaf::real).Json("d", &Leaf::precise).Json("t", &Leaf::flag).Json("s", &Leaf::text);
        type.Json("k", &Leaf::kind).Json("c", &Leaf::color).Json("w", &Leaf::date);
    }
    int whole = 0;
    unsigned positive = 0;
    std::int64_t large = 0;
    std::uint8_t small = 0;
    float real = 0;
    double precise = 0;
    bool flag = false;
    std::string text;
    Kind kind = Kind::First;
    Color color;
    DateTime date;
};

struct Tree {
    static void Describe(auto& type) {
        type.Json("a", &Tree::leaf).Json("o", &Tree::maybe).Json("v", &Tree::numbers).Json("m", &Tree::leaves);
        type.Json("p", &Tree::children).Json("r", &Tree::raw).With(JsonType{"tree"});
    }
    Leaf leaf;
    std::optional<std::string> maybe;
    std::optional<std::vector<int>> numbers;
    std::map<std::string, Leaf> leaves;
    std::vector<std::shared_ptr<Tree>> children;
    Json raw;
};

void Check(bool isRight, const char* what) {
    if (isRight) return;
    std::fputs(what, stderr);
    std::abort();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const Log::Capture complaints;
    const Json read = Json::Parse({reinterpret_cast<const char*>(data), size});
    const std::string text = read.Write();
    const Json again = Json::Parse(text);
    Check(again.Write() == text, "a written text reads back as another one");
    Check(Json::Parse(read.Write(true)).Write() == text, "an indented text reads back as another one");
    HashtableDifference::AnyDifference(read, again);

    if (const auto tree = JsonSerializer::Decode<Tree>(text)) {
        const std::string mapped = JsonSerializer::Encode(*tree);
        const auto copy = JsonSerializer::Decode<Tree>(mapped);
        Check(copy && JsonSerializer::Encode(*copy) == mapped, "a written object reads back as another one");
    }
    return 0;
}
