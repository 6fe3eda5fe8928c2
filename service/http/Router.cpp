#include "service/http/Router.h"

#include "engine/Text.h"

#include <charconv>

namespace Service {

namespace {

std::optional<std::vector<std::string>> NamesIn(const std::vector<std::string_view>& path,
                                                const std::vector<std::string>& route) {
    const bool open = route.back() == "**";
    if (open ? path.size() < route.size() : path.size() != route.size())
        return std::nullopt;
    std::vector<std::string> names;
    for (std::size_t i = 0; i < path.size(); ++i) {
        const std::optional<std::string> segment = Decoded(path[i]);
        if (!segment)
            return std::nullopt;
        const std::string& wanted = route[std::min(i, route.size() - 1)];
        if (wanted == "*" || wanted == "**")
            names.push_back(*segment);
        else if (wanted != *segment)
            return std::nullopt;
    }
    return names;
}

} // namespace

void Router::Add(std::string method, std::string path, Asker asker, Answering answering, Judging mayAsk,
                 Spacing space) {
    std::vector<std::string> segments;
    for (const std::string_view segment : Engine::Split(path, '/'))
        segments.emplace_back(segment);
    _routes.push_back({std::move(method), std::move(segments), asker, std::move(answering), std::move(mayAsk),
                       std::move(space)});
}

std::optional<Router::Found> Router::Find(std::string_view method, std::string_view path) const {
    const std::vector<std::string_view> segments = Engine::Split(path, '/');
    for (const Route& route : _routes) {
        if (route.method != method)
            continue;
        if (std::optional<std::vector<std::string>> names = NamesIn(segments, route.segments))
            return Found{&route.answering, &route.mayAsk, &route.space, route.asker, std::move(*names)};
    }
    return std::nullopt;
}

std::optional<std::string> Decoded(std::string_view segment) {
    std::string text;
    for (std::size_t i = 0; i < segment.size(); ++i) {
        if (segment[i] != '%') {
            text += segment[i];
            continue;
        }
        const std::string_view digits = segment.substr(i + 1, 2);
        unsigned char byte = 0;
        const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), byte, 16);
        if (digits.size() != 2 || error != std::errc() || end != digits.data() + 2)
            return std::nullopt;
        text += char(byte);
        i += 2;
    }
    return text;
}

} // namespace Service
