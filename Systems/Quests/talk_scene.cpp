#include "Systems/Quests/talk_scene.h"

#include <algorithm>

#include "Data/Models/campaign_model.h"
#include "Data/Models/rows.h"
#include "Platform/Interface/grid.h"
#include "Platform/Interface/rich_text.h"
#include "Platform/Interface/scroll.h"
#include "Systems/UI/text_scale.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr double FIRST_ANSWER = 64;
constexpr const char *PLAYER = "player", *NARRATOR = "narrator";

std::string speaker(const std::string& who) {
    return who == PLAYER ? "ВЫ" : campaign_model::data()["npcs"][who]["name"].text(who);
}

}

talk_scene::talk_scene() {
    set_name("QuestScene");
    set_mark(text_scale::CATEGORY, "quest");
}

void talk_scene::setup(const Value& profile, const std::string& quest_id, const std::string& slot) {
    _profile = profile;
    _quest = quest_id;
    _slot = slot;
    if (in_tree())
        build();
}

void talk_scene::build() {
    clear();
    _answers.clear();
    _said = this;
    if (_quest.empty())
        return;
    const Value scene = campaign_model::scene(campaign_model::quest(_quest), _slot);
    _say_last_reply();
    for (const Value& line : campaign_model::farewell(_profile, _quest).items())
        _say(line);
    for (const Value& line : scene["lines"].items())
        _say(line);
    for (const std::string& id : _asked) {
        const Value question = rows::find(scene["options"], "id", id);
        _said = add<Column>();
        _say(PLAYER, "— " + question["label"].text());
        for (const Value& line : scene["nodes"][question["node"].view()]["lines"].items())
            _say(line);
    }
    auto* grid = _said->add<Grid>(2);
    grid->set_even(true);
    for (const Value& option : scene["options"].items())
        _offer(*grid, option);
    auto* scroll = above<Scroll>();
    if (!scroll || _answers.empty())
        return;
    if (!_asked.empty()) {
        // The reply that he waits for, with what he can say to it; of a long one the beginning.
        scroll->to_end();
        scroll->show(_said);
    } else if (_slot != "offer") {
        // What was said before may be long, and he has read it.
        scroll->show(grid, {0, 0, 1, FIRST_ANSWER});
    }
}

void talk_scene::_say(const Value& line) {
    _say(line["who"].text(), line["text"].text());
}

void talk_scene::_say(const std::string& who, const std::string& text) {
    const bool tells = who.empty() || who == NARRATOR;
    auto* said = _said->add<RichText>();
    FieldTheme::set_points(*said, points);
    if (tells)
        said->set_pieces({{text, who.empty() ? FieldTheme::TEXT : FieldTheme::MUTED}});
    else
        said->set_pieces({{speaker(who) + "  ", FieldTheme::GOLD}, {text, FieldTheme::TEXT}});
}

// What the player was told last stays before him until somebody else speaks.
void talk_scene::_say_last_reply() {
    const Value& quest = campaign_model::quest(_quest);
    Value last;
    std::string slot;
    for (const Entry& choice : _profile["campaign"]["quests"][_quest]["talk"].entries())
        if (last.is_null() || choice.value["at"].real() > last["at"].real()) {
            last = choice.value;
            slot = choice.key.text();
        }
    const Value option = campaign_model::answer(campaign_model::scene(quest, slot), last["o"].view());
    const std::string reply = campaign_model::outcome(option, last["r"].view())["reply"].text();
    const Value who = campaign_model::speaker(quest, slot);
    if (reply.empty() || (!_slot.empty() && campaign_model::speaker(quest, _slot) != who))
        return;
    _say(PLAYER, "— " + option["label"].text());
    _say(who.text(), reply);
}

void talk_scene::_offer(Control& grid, const Value& option) {
    const std::string why_not = campaign_model::unmet(_profile, option["requires"]);
    const bool asked = option.has("node") && std::ranges::find(_asked, option["id"].text()) != _asked.end();
    if (asked || (!why_not.empty() && option["hide_unmet"].boolean()))
        return;
    auto* button = grid.add<soft_button>(option["label"].text() + (why_not.empty() ? "" : "\n(" + why_not + ")"));
    button->set_name("Answer_" + option["id"].text());
    button->set_wrapped(true);
    button->set_stretch(1);
    FieldTheme::set_points(*button, points);
    if (option["default"].boolean())
        FieldTheme::primary(*button);
    button->override("font_color", option.has("node") ? FieldTheme::MUTED : FieldTheme::TEXT);
    button->set_enabled(!_busy && why_not.empty());
    button->pressed.connect(this, [this, option] { _answer(option); });
    _answers.push_back({button, !why_not.empty()});
}

void talk_scene::_answer(const Value& option) {
    const std::string id = option["id"].text();
    if (_busy)
        return;
    if (option.has("node")) {
        _asked.push_back(id);
        return build();
    }
    set_busy(true);
    chosen.emit(id);
}

void talk_scene::set_busy(bool busy) {
    _busy = busy;
    for (const Answer& answer : _answers)
        answer.button->set_enabled(!busy && !answer.unmet);
}
