// text_field.h
// One line to type. What is added to it stands at its right end: an eye for passwords, a cross that clears.
#pragma once
#include "Platform/Interface/text_entry.h"

class TextField : public TextEntry {
public:
    explicit TextField(std::string placeholder = {});

    // Dots in place of the characters.
    bool secret() const { return _secret; }
    void set_secret(bool secret);
    void set_align(Align align);

protected:
    double least_width() override;
    double least_height(double width) override;
    void arrange() override;
    void draw(Canvas& canvas) override;

    std::string shown() const override;
    std::string accepted(std::string text) const override;
    std::vector<TextLine> broken(const std::string& shown) const override;
    Point start() const override;
    double indent(const TextLine& line) const override;
    void follow_caret() override;

private:
    double _parts_width();
    // What the text is seen through.
    Rect _window() const;

    bool _secret = false;
    Align _align = Align::left;
    // How far a long text is moved to the left.
    double _hidden = 0;
    double _at_end = 0;
};
