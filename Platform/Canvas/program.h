// program.h
// A shader as the graphics card runs it, with the values of its parameters. For the canvas and the 3D view.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Canvas/shader.h"

class Program {
public:
    // Both sources go without a version: the line that fits the graphics context is put before them. `body` is what
    // `Data/Shaders` holds; it stands behind the prelude, and errors are told with its lines.
    Program(std::string_view name, std::string_view vertex, std::string_view prelude, std::string_view body = {});
    Program(Program&& other) noexcept;
    // The driver gives back what it holds for it, often megabytes.
    ~Program();

    // False when it didn't compile; the reason was told then.
    bool works() const { return _number != 0; }
    void use() const;
    // -1 for what the shader doesn't use.
    int place(const char* uniform) const;
    // Every parameter gets its value or its default. Pictures take the texture units from `first_unit` on; where they
    // are seen from afar, hard ones read their smaller copies too.
    void set(const ShaderValues& values, int first_unit, bool from_afar = false) const;

private:
    struct Known {
        ShaderParameter parameter;
        int place;
        int part_place;
    };

    unsigned _number = 0;
    std::vector<Known> _parameters;
};

// How a texture unit reads: shared by all who draw.
enum class Reading { hard, smooth, hard_repeated, smooth_repeated, hard_from_afar, hard_from_afar_repeated };
void set_reading(int unit, Reading reading);
