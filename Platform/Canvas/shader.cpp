#include "Platform/Canvas/shader.h"

#include <algorithm>
#include <optional>
#include <sstream>

namespace {

struct Type {
    std::string_view name;
    int reals;
    bool is_whole;
};
constexpr Type TYPES[] = {{"float", 1, false}, {"vec2", 2, false}, {"vec3", 3, false},     {"vec4", 4, false},
                          {"int", 1, true},    {"bool", 1, true},  {"sampler2D", 0, false}};

// More of them no graphics card takes at once.
constexpr int MOST_ITEMS = 4096;

// One line `uniform vec3 rings[64]; // 0 0 1`.
std::optional<ShaderParameter> parameter(const std::string& line) {
    std::istringstream words(line);
    std::string first, type, name;
    if (!(words >> first >> type) || first != "uniform" || !std::getline(words, name, ';'))
        return std::nullopt;
    const auto known = std::find_if(std::begin(TYPES), std::end(TYPES), [&](const Type& t) { return t.name == type; });
    if (known == std::end(TYPES))
        return std::nullopt;
    ShaderParameter parameter{.reals = known->reals, .is_whole = known->is_whole};
    name.erase(0, name.find_first_not_of(' '));
    if (const size_t bracket = name.find('['); bracket != std::string::npos) {
        parameter.items = std::clamp(std::atoi(name.c_str() + bracket + 1), 1, MOST_ITEMS);
        name.resize(bracket);
    }
    parameter.name = name;
    std::string word;
    while (words >> word) {
        parameter.hard |= word == "hard";
        parameter.repeated |= word == "repeated";
        if (word == "true" || std::string_view("-.0123456789").find(word[0]) != std::string_view::npos)
            parameter.otherwise.push_back(word == "true" ? 1 : std::strtof(word.c_str(), nullptr));
    }
    parameter.otherwise.resize(static_cast<size_t>(parameter.reals * parameter.items));
    return parameter;
}

}

std::vector<ShaderParameter> shader_parameters(std::string_view source) {
    std::vector<ShaderParameter> parameters;
    std::istringstream lines{std::string(source)};
    for (std::string line; std::getline(lines, line);)
        if (auto one = parameter(line))
            parameters.push_back(std::move(*one));
    return parameters;
}

ShaderValues::Values& ShaderValues::_own() {
    if (!_values)
        _values = std::make_shared<Values>();
    else if (_values.use_count() > 1)
        _values = std::make_shared<Values>(*_values);
    return *_values;
}

std::vector<Picture> ShaderValues::pictures() const {
    std::vector<Picture> all;
    if (_values)
        for (const auto& [name, picture] : _values->pictures)
            all.push_back(picture);
    return all;
}

bool ShaderValues::operator==(const ShaderValues& other) const {
    return _values == other._values || (_values && other._values && *_values == *other._values);
}

bool ShaderValues::set(std::string_view name, std::span<const float> reals) {
    const std::vector<float>* old = this->reals(name);
    if (old && std::ranges::equal(*old, reals))
        return false;
    _own().reals[std::string(name)].assign(reals.begin(), reals.end());
    return true;
}

bool ShaderValues::set(std::string_view name, const Picture& picture) {
    const Picture* old = this->picture(name);
    if (old && *old == picture)
        return false;
    _own().pictures[std::string(name)] = picture;
    return true;
}

const std::vector<float>* ShaderValues::reals(std::string_view name) const {
    if (!_values)
        return nullptr;
    const auto known = _values->reals.find(name);
    return known == _values->reals.end() ? nullptr : &known->second;
}

const Picture* ShaderValues::picture(std::string_view name) const {
    if (!_values)
        return nullptr;
    const auto known = _values->pictures.find(name);
    return known == _values->pictures.end() ? nullptr : &known->second;
}
