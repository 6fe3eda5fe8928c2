/*
 * Turns the words of the command line into Options, or into the reason why that can't be. Two
 * options are plain switches; the others are found in a table of functions that store the value
 * and tell whether it will do. What concerns several options is checked after the last word, so
 * that their order doesn't matter.
 */
#include "service/Options.h"

#include "engine/OptionValue.h"
#include "engine/Text.h"

#include <functional>
#include <map>

namespace Service {

using namespace Engine;

Result<Options> Options::Parse(const std::vector<std::string>& words) {
    Options options;
    std::string accounts;
    // Each answers whether it could take the value.
    const auto file = [](std::filesystem::path& path) {
        // Assigns first and then looks whether the path is empty. A refused value may stay behind,
        // but Parse fails then and the options are dropped.
        return [&path](const std::string& value) { return !(path = value).empty(); };
    };
    const std::map<std::string, std::function<bool(const std::string&)>> withValue = {
        {"--data", file(options.data)},
        {"--trial", file(options.trial)},
        {"--port",
         [&](const std::string& value) {
             constexpr int Last = 65535;
             // What is no number becomes 0 and is refused like it: "abc", "0" and "70000" fail, 1
             // to 65535 pass.
             options.port = ParseInt(value).value_or(0);
             return options.port > 0 && options.port <= Last;
         }},
        {"--nats", [&](const std::string& value) { return TakeOptionValue(value, options.nats); }},
        {"--name", [&](const std::string& value) { return !(options.name = value).empty(); }},
        {"--certificate", file(options.certificate)},
        {"--key", file(options.key)},
        {"--accounts", [&](const std::string& value) { return TakeOptionValue(value, accounts); }},
    };
    for (std::size_t i = 0; i < words.size(); ++i) {
        const std::string& word = words[i];
        if (word == "--for-others") {
            options.isForOthers = options.isForBrowsers = true;
            continue;
        }
        if (word == "--for-browsers") {
            options.isForBrowsers = true;
            continue;
        }
        const auto found = withValue.find(word);
        if (found == withValue.end())
            return Error("There is no option " + word);
        if (i + 1 == words.size())
            return Error(word + " needs a value");
        // The next word is the value whatever it looks like: "--name --port" makes "--port" the
        // name. Moving i on keeps it from being read as an option as well.
        if (!found->second(words[++i]))
            return Error(word + " can't be " + words[i]);
    }
    if (options.data.empty())
        return Error("The service needs a folder for its data: --data FOLDER");
    // True when just one of the two is given; both or neither will do.
    if (options.certificate.empty() != options.key.empty())
        return Error("A certificate comes with its key: --certificate FILE --key FILE");
    if (!accounts.empty()) {
        Result<OtherServer> server = OtherServer::Parse(accounts);
        if (!server)
            return Error("--accounts: " + server.Why());
        options.accounts = std::move(*server);
    }
    return options;
}

} // namespace Service
