// read_texts.h
// What a player reads below a node: all texts, one a line, and the button with a caption.
#pragma once
#include "Platform/Interface/button.h"
#include "Platform/Interface/label.h"
#include "Platform/Interface/rich_text.h"

inline std::string read_texts(const Node& node) {
    std::string texts;
    if (const auto* control = dynamic_cast<const Control*>(&node); control && !control->visible_in_tree())
        return texts;
    if (const auto* label = dynamic_cast<const Label*>(&node); label && !label->text().empty())
        texts = label->text() + "\n";
    if (const auto* rich = dynamic_cast<const RichText*>(&node))
        texts = rich->visible_text() + "\n";
    for (const Node* child : node.children())
        texts += read_texts(*child);
    return texts;
}

inline Button* find_button(const Node& node, std::string_view caption) {
    for (Node* child : node.children()) {
        if (auto* button = dynamic_cast<Button*>(child); button && button->text() == caption)
            return button;
        if (Button* button = find_button(*child, caption))
            return button;
    }
    return nullptr;
}
