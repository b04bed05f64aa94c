#include "Platform/Device/memory.h"

#include "Platform/Scene/work.h"

// Elsewhere it isn't known to stay with the program, and the address sanitizer keeps none of it.
#if defined(__GLIBC__) && !defined(__SANITIZE_ADDRESS__)
#include <malloc.h>

namespace {

constexpr size_t AHEAD = size_t{96} << 20, PAGE = 4096;

struct Fetching : Labour {
    std::unique_ptr<char[]> block = std::make_unique_for_overwrite<char[]>(AHEAD);

    void perform() override {
        volatile char* const bytes = block.get();
        for (size_t at = 0; at < AHEAD; at += PAGE)
            bytes[at] = 0;
        block.reset();
    }
};

}

void memory::keep() {
    mallopt(M_MMAP_THRESHOLD, 1 << 30);
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_TOP_PAD, 64 << 20);
}

void memory::fetch() {
    static std::shared_ptr<Fetching> last;
    if (last && !last->done.load(std::memory_order_acquire))
        return;
    last = std::make_shared<Fetching>();
    Labour::begin(last);
}

void memory::give_back() {
    malloc_trim(0);
}
#else
void memory::keep() {}
void memory::fetch() {}
void memory::give_back() {}
#endif
