#include "Server/Worlds/content.h"

bool content::is_outdated(const game&, const call&) {
    return false;
}
