#include "Platform/Space/mesh.h"

#include <charconv>

#include "Platform/Core/log.h"
#include "Platform/Files/packaged.h"
#include "Platform/Space/ready_mesh.h"

uint32_t packed(const Colour& colour) {
    const Pixel p = pixel(colour);
    return static_cast<uint32_t>(p.r | p.g << 8 | p.b << 16) | static_cast<uint32_t>(p.a) << 24;
}

Vertex3::Vertex3(Point3 place, Point3 normal, Point spot, const Colour& its_colour)
    : x(static_cast<float>(place.x)),
      y(static_cast<float>(place.y)),
      z(static_cast<float>(place.z)),
      nx(static_cast<float>(normal.x)),
      ny(static_cast<float>(normal.y)),
      nz(static_cast<float>(normal.z)),
      u(static_cast<float>(spot.x)),
      v(static_cast<float>(spot.y)),
      colour(packed(its_colour)) {}

Mesh::Mesh(std::vector<Part> parts, std::string name) {
    std::erase_if(parts, [](const Part& part) { return part.triangles.size() < 3; });
    auto state = std::make_shared<State>();
    for (Part& part : parts) {
        part.triangles.resize(part.triangles.size() / 3 * 3);
        state->triangles += part.triangles.size() / 3;
        for (const Vertex3& vertex : part.triangles)
            state->box.take_in(vertex.place());
    }
    state->parts = std::move(parts);
    state->name = std::move(name);
    _state = std::move(state);
}

const std::vector<Mesh::Part>& Mesh::parts() const {
    static const std::vector<Part> none;
    return _state ? _state->parts : none;
}

const std::string& Mesh::name() const {
    static const std::string none;
    return _state ? _state->name : none;
}

const Box3& Mesh::box() const {
    static const Box3 none;
    return _state ? _state->box : none;
}

size_t Mesh::triangles() const {
    return _state ? _state->triangles : 0;
}

Mesh Mesh::with(const Finish& finish) const {
    std::vector<Part> all = parts();
    for (Part& part : all)
        part.finish = finish;
    return Mesh(std::move(all), name());
}

// Model files --------------------------------------------------------------------------------------------------------

namespace {

// The lines of a model file: places with their colours, spots, normals, and faces of any number of corners that name
// them.
class ModelReader {
public:
    explicit ModelReader(std::string_view text) : _rest(text) {}

    std::vector<Vertex3> triangles() {
        while (!_rest.empty()) {
            const size_t end = std::min(_rest.find('\n'), _rest.size());
            _line = _rest.substr(0, end);
            _rest.remove_prefix(std::min(end + 1, _rest.size()));
            _read_line();
        }
        return std::move(_triangles);
    }

private:
    void _read_line() {
        const std::string_view kind = _word();
        if (kind == "v") {
            _places.push_back(_three());
            // Some files add a colour.
            const Point3 tone = _line.find_first_not_of(" \t\r") == std::string_view::npos ? Point3{1, 1, 1} : _three();
            _colours.push_back({static_cast<float>(tone.x), static_cast<float>(tone.y), static_cast<float>(tone.z)});
        } else if (kind == "vn") {
            _normals.push_back(_three());
        } else if (kind == "vt") {
            // Files count from the lower edge.
            const Point3 spot = _three();
            _spots.push_back({spot.x, 1 - spot.y});
        } else if (kind == "f") {
            _read_face();
        }
    }

    std::string_view _word() {
        const size_t start = std::min(_line.find_first_not_of(" \t\r"), _line.size());
        const size_t end = std::min(_line.find_first_of(" \t\r", start), _line.size());
        const std::string_view word = _line.substr(start, end - start);
        _line.remove_prefix(end);
        return word;
    }

    Point3 _three() {
        double reals[3] = {};
        for (double& real : reals) {
            const std::string_view word = _word();
            std::from_chars(word.data(), word.data() + word.size(), real);
        }
        return {reals[0], reals[1], reals[2]};
    }

    // The thing that a face names, counted from 1, or backwards from the last one; or nothing.
    template <class Type>
    static const Type* _named(const std::vector<Type>& all, std::string_view word) {
        int64_t index = 0;
        std::from_chars(word.data(), word.data() + word.size(), index);
        if (index < 0)
            index += std::ssize(all) + 1;
        return index > 0 && index <= std::ssize(all) ? &all[static_cast<size_t>(index) - 1] : nullptr;
    }

    void _read_face() {
        std::vector<Vertex3> corners;
        bool has_normals = true;
        for (std::string_view word = _word(); !word.empty(); word = _word()) {
            std::string_view names[3];
            for (std::string_view& name : names) {
                const size_t end = std::min(word.find('/'), word.size());
                name = word.substr(0, end);
                word.remove_prefix(std::min(end + 1, word.size()));
            }
            const Point3* place = _named(_places, names[0]);
            const Point* spot = _named(_spots, names[1]);
            const Point3* normal = _named(_normals, names[2]);
            if (!place)
                return;
            has_normals &= normal != nullptr;
            corners.emplace_back(*place, normal ? *normal : Point3{}, spot ? *spot : Point{},
                                 _colours[static_cast<size_t>(place - _places.data())]);
        }
        // Files run counter-clockwise.
        for (size_t i = 2; i < corners.size(); i++) {
            Vertex3 face[] = {corners[0], corners[i], corners[i - 1]};
            const Point3 across = (face[2].place() - face[0].place()).cross(face[1].place() - face[0].place());
            for (Vertex3& corner : face) {
                if (!has_normals) {
                    const uint32_t tone = corner.colour;
                    corner = Vertex3(corner.place(), across.direction(), corner.spot());
                    corner.colour = tone;
                }
                _triangles.push_back(corner);
            }
        }
    }

    std::string_view _rest;
    std::string_view _line;
    std::vector<Point3> _places;
    std::vector<Colour> _colours;
    std::vector<Point3> _normals;
    std::vector<Point> _spots;
    std::vector<Vertex3> _triangles;
};

}

Mesh Mesh::load(std::string_view path) {
    const std::string text = packaged::text(path);
    if (text.empty()) {
        tell_once("missing model: " + std::string(path));
        return {};
    }
    return Mesh({{{}, ModelReader(text).triangles()}}, std::string(path));
}
