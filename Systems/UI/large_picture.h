// large_picture.h
// A picture that carries its page: a face, a fire, a machine. It fills its room, from the top edge down, unless
// told otherwise; what is too much is cut off. The file is read beside the frame, and until then the place stays free.
#pragma once
#include <string>

#include "Platform/Interface/art.h"
#include "Platform/Scene/task.h"

class large_picture : public Art {
public:
    // In this group while its file is read.
    static constexpr std::string_view READING = "pictures_being_read";

    explicit large_picture(std::string path = {});
    void set_path(std::string path);
    // Which part stays when it is too high: 0 is the top, 1 the foot.
    void keep(double part) { _kept = part; }

protected:
    void enter() override;

private:
    Task<> _read(std::string path);
    void _cut();

    std::string _path;
    double _kept = 0;
    // What was read, or is being read.
    std::string _read_path;
};
