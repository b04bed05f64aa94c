#include "Platform/Canvas/known_parameters.h"

#include <algorithm>
#include <map>
#include <mutex>

#include "Platform/Canvas/shader.h"
#include "Platform/Core/format.h"
#include "Platform/Core/log.h"
#include "Platform/Files/packaged.h"

namespace {

// Places are built beside the frame.
std::mutex guard;
std::set<std::string> unknown;

}

void expect_parameter(std::string_view shader, std::string_view name) {
    thread_local std::map<std::string, std::vector<ShaderParameter>, std::less<>> all;
    auto its = all.find(shader);
    if (its == all.end())
        its = all.emplace(shader, shader_parameters(packaged::text(worded("Data/Shaders/%s.glsl", shader)))).first;
    if (std::ranges::find(its->second, name, &ShaderParameter::name) != its->second.end())
        return;
    const std::string slip = worded("%s: %s", shader, name);
    const std::lock_guard lock(guard);
    if (unknown.insert(slip).second)
        tell("a shader has no such parameter: " + slip);
}

std::set<std::string> unknown_parameters() {
    const std::lock_guard lock(guard);
    return unknown;
}
