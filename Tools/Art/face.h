// face.h
// A font file, read for its signs.
#pragma once
#include <ft2build.h>
#include FT_FREETYPE_H

#include <string>

class Face {
public:
    // Throws `Fault` when it can't be read.
    explicit Face(const std::string& bytes);
    ~Face() { FT_Done_FreeType(_library); }
    Face(const Face&) = delete;
    Face& operator=(const Face&) = delete;

    FT_Face get() const { return _face; }
    FT_Face operator->() const { return _face; }
    // False when the font lacks the sign.
    bool load(char32_t sign, int how) const;

private:
    FT_Library _library = nullptr;
    FT_Face _face = nullptr;
};
