// Pictures put together from those of other brushes, and sheets of them.
#include "Platform/Core/format.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/relief.h"

namespace {

int whole(const Value& value) {
    return static_cast<int>(value.whole());
}

Image enlarged(const Image& image, int times) {
    return times > 1 ? image.resized_hard(image.width() * times, image.height() * times) : image;
}

// A row that begins with what several share: `as` [table, name] of `Models/<table>.json`.
Value completed(const Value& row, Materials& materials) {
    const Value& as = row["as"];
    if (!as.is_list())
        return row;
    Value whole = materials.part(worded("Tools/Art/Models/%s.json", as[0].text()), as[1].text());
    if (whole.is_null())
        throw Fault(worded("nothing is known of \"%s\"", as[1].text()));
    whole.merge(row);
    return whole;
}

// `size` [width, height]; `parts`: rows with their own `brush`, or `as` others have them, `on` [x, y] the picture,
// `times` as large; `zoom`: how much the whole is enlarged in the end.
Image paint_picture(const Value& row, Materials& materials) {
    Image picture(whole(row["size"][0]), whole(row["size"][1]));
    for (const Value& part : row["parts"].items())
        picture.blend(enlarged(paint(completed(part, materials), materials), whole(part["times"])),
                      whole(part["on"][0]), whole(part["on"][1]));
    return enlarged(picture, whole(row["zoom"]));
}

// Icons in the cells of a grid. `columns` and `rows`: where each ends, in pixels; `side` of an icon, and how many
// `times` larger it is drawn; `cells`: layers as in relief.h, or rows with a `brush` of their own, row by row.
Image paint_sheet(const Value& row, Materials& materials) {
    const Value &columns = row["columns"], &rows = row["rows"], &cells = row["cells"];
    const size_t across = columns.size();
    if (cells.size() > across * rows.size())
        throw Fault("the sheet has more icons than cells");
    Image sheet(whole(columns[across - 1]), whole(rows[rows.size() - 1]));
    const auto middle = [](const Value& ends, size_t index) {
        return (whole(ends[index]) + (index > 0 ? whole(ends[index - 1]) : 0)) / 2;
    };
    for (size_t i = 0; i < cells.size(); i++) {
        const Image drawn =
            cells[i].has("brush") ? paint(cells[i], materials) : relief(cells[i], whole(row["side"]), materials);
        const Image icon = enlarged(drawn, whole(row["times"]));
        sheet.blend(icon, middle(columns, i % across) - icon.width() / 2, middle(rows, i / across) - icon.height() / 2);
    }
    return sheet;
}

const Brush picture("picture", paint_picture);
const Brush sheet("sheet", paint_sheet);

}
