// meanwhile.h
// Gives a variable another value while it lives, and the old one back at its end:
//
//     const Meanwhile dim(batch.shade, {grey, grey});
#pragma once
#include <type_traits>
#include <utility>

template <class Kind>
class Meanwhile {
public:
    Meanwhile(Kind& variable, std::type_identity_t<Kind> value)
        : _variable(variable), _before(std::exchange(variable, std::move(value))) {}
    ~Meanwhile() { _variable = std::move(_before); }
    Meanwhile(const Meanwhile&) = delete;
    Meanwhile& operator=(const Meanwhile&) = delete;

private:
    Kind& _variable;
    Kind _before;
};
