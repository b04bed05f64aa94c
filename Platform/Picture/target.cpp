#include "Platform/Picture/target.h"

#include <epoxy/gl.h>

#include <algorithm>

#include "Platform/Device/window.h"
#include "Platform/Picture/source.h"

struct Target::State {
    std::shared_ptr<Picture::Source> source = std::make_shared<Picture::Source>();
    Picture picture;
    bool with_depth = false;
    // Made when it is first drawn into.
    unsigned frame = 0;
    unsigned depth = 0;

    void make();
    void drop();
};

void Target::State::make() {
    unsigned texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, source->width, source->height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    source->adopt(texture, source->width, source->height);
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    if (with_depth) {
        glGenRenderbuffers(1, &depth);
        glBindRenderbuffer(GL_RENDERBUFFER, depth);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, source->width, source->height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth);
    }
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
}

void Target::State::drop() {
    if (frame && Window::has_graphics()) {
        glDeleteFramebuffers(1, &frame);
        glDeleteRenderbuffers(1, &depth);
    }
    frame = depth = 0;
}

Target::Target(int width, int height, bool with_depth) : _state(std::make_unique<State>()) {
    _state->with_depth = with_depth;
    _state->picture._source = _state->source;
    _state->source->exists = _state->source->multiplied = true;
    resize(width, height);
}

Target::~Target() {
    if (_state)
        _state->drop();
}

Target::Target(Target&&) noexcept = default;
Target& Target::operator=(Target&&) noexcept = default;

int Target::width() const {
    return _state->source->width;
}

int Target::height() const {
    return _state->source->height;
}

void Target::resize(int width, int height) {
    if (width == this->width() && height == this->height())
        return;
    _state->drop();
    _state->source->adopt(0, std::max(width, 1), std::max(height, 1));
}

const Picture& Target::picture() const {
    return _state->picture;
}

Image Target::image() const {
    return _state->source->image();
}

bool Target::bind() {
    if (!Window::has_graphics())
        return false;
    if (!_state->frame)
        _state->make();
    glBindFramebuffer(GL_FRAMEBUFFER, _state->frame);
    glViewport(0, 0, width(), height());
    return true;
}
