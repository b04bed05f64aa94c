/*
 * Fills its room with a picture that is read beside the frame. enter starts the reading, _read
 * puts the result in place, and _cut chooses the visible part, again at each change of size.
 * _read_path names the file wanted last, by which a late result for an older path is known and
 * dropped.
 */
#include "Systems/UI/large_picture.h"

#include "Platform/Scene/work.h"
#include "Systems/UI/pixel_art.h"

large_picture::large_picture(std::string path) : Art({}, Fit::stretch), _path(std::move(path)) {
    set_material(even_pixels());
    resized.connect(this, &large_picture::_cut);
}

void large_picture::set_path(std::string path) {
    _path = std::move(path);
    // Outside the tree only the path is kept, and enter reads it later.
    if (in_tree())
        enter();
}

void large_picture::enter() {
    if (_path == _read_path)
        return;
    _read_path = _path;
    set_picture({});
    // A reading that is no longer wanted returns before it leaves the group, so that is done here.
    leave_group(READING);
    if (!Picture::exists(_path))
        return;
    if (Picture::holds(_path)) {
        set_picture(Picture::load(_path));
        return _cut();
    }
    join_group(READING);
    run(&large_picture::_read, this, _path);
}

Task<> large_picture::_read(std::string path) {
    std::vector<Image> sizes = co_await work(read_with_smaller, path);
    // Another one may be wanted by now.
    if (path != _read_path)
        co_return;
    leave_group(READING);
    set_picture(Picture::keep(path, std::move(sizes)));
    _cut();
}

void large_picture::_cut() {
    const Size whole = shown().whole().size(), room = size();
    if (whole.x <= 0 || room.x <= 0 || room.y <= 0)
        return;
    // The larger ratio fills the room. A picture of 400 by 200 in a room of 100 by 100 has ratios
    // 0.25 and 0.5, so 200 by 200 of it is seen, from x = 100.
    const Size seen = room / std::max(room.x / whole.x, room.y / whole.y);
    // Cut from the whole picture each time, or repeated cuts would narrow one another.
    set_picture(shown().whole().part({{(whole.x - seen.x) / 2, _kept * (whole.y - seen.y)}, seen}));
}
