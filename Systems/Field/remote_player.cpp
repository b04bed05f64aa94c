// remote_player.cpp
#include "Systems/Field/remote_player.h"

uint64_t RemotePlayer::new_model() {
    static uint64_t last = 0;
    return ++last;
}
