/*
 * Opens a font from bytes in memory with FreeType, which reads on in them without copying, so
 * `bytes` must outlive the `Face`.
 */
#include "Tools/Art/face.h"

#include "Tools/Art/materials.h"

Face::Face(const std::string& bytes) {
    if (FT_Init_FreeType(&_library) != 0 || FT_New_Memory_Face(_library, reinterpret_cast<const FT_Byte*>(bytes.data()),
                                                               static_cast<FT_Long>(bytes.size()), 0, &_face) != 0)
        throw Fault("the font can't be read");
}

bool Face::load(char32_t sign, int how) const {
    // Glyph 0 is FreeType's answer for a sign the font lacks.
    const FT_UInt number = FT_Get_Char_Index(_face, sign);
    return number != 0 && FT_Load_Glyph(_face, number, how) == 0;
}
