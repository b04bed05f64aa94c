#include "Systems/Landscape/vovezev_os.h"

#include "Platform/Core/format.h"

Picture VovezevOS::icon(std::string_view app) {
    const std::string path = format("Data/Art/Retro/ui/os/app_%s.png", app);
    return Picture::exists(path) ? Picture::load(path) : Picture();
}
