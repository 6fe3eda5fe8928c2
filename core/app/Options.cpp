/*
 * Reads the command line into Options, word by word, and stops with a message at the first word it
 * can't use. Switches set a flag at once; options with a value are looked up in a table of
 * functions that store the value and answer whether it fits. What depends on two options together
 * is settled after the loop, so their order doesn't matter. ForRestart works on the raw words
 * instead, with the program's name still in front.
 */
#include "core/app/Options.h"

#include "core/AppModule.h"
#include "engine/OptionValue.h"
#include "engine/Text.h"

#include <functional>
#include <map>

namespace Brantor {

using namespace Engine;

namespace {

// Takes a size such as 1280x720, which becomes (1280, 720). Both sides must be whole numbers from
// 64 to 16384, so 63x720 gives nothing.
std::optional<Vector2> ReadSize(const std::string& text) {
    const auto [width, height] = SplitOnce(text, 'x');
    const auto x = ParseInt(width), y = ParseInt(height);
    constexpr int Smallest = 64, Largest = 16384;
    if (!x || !y || *x < Smallest || *y < Smallest || *x > Largest || *y > Largest)
        return std::nullopt;
    return Vector2(float(*x), float(*y));
}

} // namespace

Result<Options> Options::Parse(const std::vector<std::string>& words) {
    Options options;
    // Each answers whether it could take the value.
    const std::map<std::string, std::function<bool(const std::string&)>> withValue = {
        {"--product",
         [&](const std::string& value) {
             const auto product = FromName<ProductType>(value);
             // The fallback is never used for a run: the false answer below makes Parse fail.
             options.application.product = product.value_or(ProductType::windows);
             return product.has_value();
         }},
        {"--screen",
         [&](const std::string& value) {
             const auto size = ReadSize(value);
             options.engine.size = size.value_or(options.engine.size);
             return size.has_value();
         }},
        {"--dpi",
         [&](const std::string& value) {
             const auto dpi = ParseFloat(value);
             options.engine.dotsPerInch = dpi.value_or(0);
             return dpi && *dpi >= 0;
         }},
        {"--data", [&](const std::string& value) { return !(options.engine.data = value).empty(); }},
        {"--service",
         [&](const std::string& value) { return TakeOptionValue(value, options.application.service); }},
        {"--trial", [&](const std::string& value) { return !(options.application.trial = value).empty(); }},
        {"--body",
         [&](const std::string& value) {
             options.application.body = value;
             return std::filesystem::is_regular_file(std::filesystem::path(value) / "items.tsv");
         }},
        {"--play", [&](const std::string& value) { return !(options.engine.script = value).empty(); }},
    };
    for (std::size_t i = 0; i < words.size(); ++i) {
        const std::string& word = words[i];
        if (word == "--headless") {
            options.engine.headless = true;
        } else if (word == "--write-questions") {
            options.application.writesQuestions = true;
        } else if (word == "--photo-booth") {
            options.hasPhotoBooth = true;
        } else if (word == "--check-content") {
            options.checksContent = true;
        } else if (const auto found = withValue.find(word); found == withValue.end()) {
            return Error("There is no option " + word + ". ./run --help lists them all.");
        } else if (i + 1 == words.size()) {
            // Checked before the index moves on, so that words[++i] in the next branch exists.
            return Error(word + " needs a value");
        } else if (!found->second(words[++i])) {
            // A value is taken as it stands, even if it looks like an option: "--data --headless"
            // names a folder.
            return Error(word + " can't be " + words[i]);
        }
    }
    if (!options.application.body.empty()) { // its data stands apart
        // With "--data d" the folder becomes d/body; without it only the name gets an ending.
        if (options.engine.data.empty())
            options.engine.name += "-body";
        else
            options.engine.data /= "body";
    }
    return options;
}

std::vector<std::string> Options::ForRestart(std::vector<std::string> words) {
    // Each word is judged by the one before it: "--play tour.txt" becomes "--play /dev/null",
    // while "--play -" stays.
    for (std::size_t i = 1; i < words.size(); ++i) {
        if (words[i - 1] == "--play" && words[i] != "-") // standard input goes on where it was
            words[i] = "/dev/null";
    }
    return words;
}

} // namespace Brantor
