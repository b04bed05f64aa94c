#include "Systems/Quests/landscape_quests.h"

#include "Data/Models/campaign_model.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/radio_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/view_heading.h"
#include "Systems/Quests/quest_detail.h"
#include "Systems/Quests/quest_list.h"
#include "Systems/Quests/quest_row.h"
#include "Systems/Quests/talk_scene.h"
#include "Systems/UI/art_frame.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/npc_portrait.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/text_scale.h"

namespace {

constexpr const char* CLOSED = "Подойдите к собеседнику и выполните условия текущего этапа.";

std::string name_of(std::string_view npc) {
    return campaign_model::data()["npcs"][npc]["name"].text(npc);
}

}

landscape_quests::landscape_quests() {
    set_name("LandscapeQuests");
    set_mark(text_scale::CATEGORY, "quest");
}

void landscape_quests::assemble() {
    auto* row = add<Row>();
    row->set_gap(8);
    _add_list(*row);
    _add_reading(*row);
    _question = add<detail_dialog>();
    _question->set_visible(false);
    _question->ok->set_text("Отказаться");
    _question->cancel->set_text("Оставить задание");
    build();
}

void landscape_quests::_add_list(Control& parent) {
    Column* left = concept_layout::panel(parent, 0.95);
    static_cast<Control*>(left->parent())->set_least(410, 0);
    auto* heading = left->add<Row>();
    _title = concept_layout::text(*heading, "", 28);
    _back = concept_layout::button(*heading, "НАЗАД", [this] { back_requested.emit(); });
    _back->set_fill(Fill::center, Fill::start);
    _choose = concept_layout::button(*left, "ВЫБРАТЬ ЗАДАНИЕ", [this] {
        _choosing = !_choosing;
        build();
    });
    _choose->set_name("CampaignChoose");
    _fuses = concept_layout::button(*left, "", [this] { _ask("radio_resupply"); });
    _fuses->set_icon(item_icon::texture_for(item_catalog::definition(radio_model::data()["fuse_id"].view())), 36);
    _fuses->set_wrapped(true);
    _tabs = left->add<Row>();
    _tabs->set_gap(8);
    _active_tab = concept_layout::button(*_tabs, "АКТИВНЫЕ", [this] { _show_tab(false); });
    _done_tab = concept_layout::button(*_tabs, "ВЫПОЛНЕННЫЕ", [this] { _show_tab(true); });
    for (soft_button* tab : {_active_tab, _done_tab})
        tab->set_stretch(1);

    _list_scroll = concept_layout::hinted_scroll(*left);
    _list_place = static_cast<Control*>(_list_scroll->parent());
    auto* listed = _list_scroll->add<Column>();
    _list = listed->add<ShownList>();
    _list->set_gaps(0, 8);
    _nothing = concept_layout::text(*listed, "", 21, FieldTheme::MUTED);
    _info_scroll = concept_layout::hinted_scroll(*left);
    _info_place = static_cast<Control*>(_info_scroll->parent());
    _info = _info_scroll->add<Column>();
    _answer = left->add<Column>();
}

void landscape_quests::_add_reading(Control& parent) {
    auto* plate = parent.add<Panel>();
    plate->set_stretch(1.8, 1.8);
    plate->set_style(FieldTheme::plaque(0));
    _reading = plate->add<Column>();
}

void landscape_quests::build() {
    if (!_title)
        return;
    const Value visible =
        merchant_context ? quest_list::of_person(profile, merchant_id) : quest_list::journal(profile, _finished);
    if (!visible.contains(selected))
        selected = visible[0].text();
    const bool reads = merchant_context && !selected.empty() && !_choosing;
    _title->set_text(merchant_context ? text::upper(name_of(merchant_id)) + " · ЗАДАНИЯ" : "ЖУРНАЛ ЗАДАНИЙ");
    _back->set_visible(merchant_context);
    _choose->set_visible(merchant_context && !selected.empty());
    _choose->set_text(_choosing ? "К ЗАДАНИЮ" : "ВЫБРАТЬ ЗАДАНИЕ");
    _fuses->set_visible(merchant_context && radio_model::hands_out_fuses(merchant_id) && radio_model::active(profile));
    _tabs->set_visible(!merchant_context);
    FieldTheme::selection(*_active_tab, !_finished);
    FieldTheme::selection(*_done_tab, _finished);
    _list_place->set_visible(!reads);
    _info_place->set_visible(reads);
    _answer->set_visible(reads);
    _show_list(visible);
    const Value content = _content();
    if (content != _shown) {
        _shown = content;
        _show_detail();
    }
    _update_action();
}

void landscape_quests::_show_tab(bool finished) {
    _finished = finished;
    selected.clear();
    build();
}

void landscape_quests::_select(const std::string& id) {
    // What was answered in another one is over by then.
    if (id != selected)
        _answered.clear();
    selected = id;
    _choosing = false;
    build();
}

void landscape_quests::_show_list(const Value& visible) {
    _nothing->set_visible(visible.empty());
    const bool seeks_work = !merchant_context && !_finished;
    _nothing->set_text("Здесь пока нет заданий.\nПоговорите с жителями поселений." +
                       (seeks_work ? "\n" + quest_list::who_has_work(profile) : ""));
    _list->show(
        visible, [](const Value& id) { return id.text(); },
        [this](const Value& id) {
            auto row = make<quest_row>(id.text());
            row->pressed.connect(this, [this, id = id.text()] { _select(id); });
            return row;
        },
        [this](quest_row& row, const Value& id) {
            row.show(profile, id.view() == selected, !merchant_context && _finished);
        });
    const std::string list = merchant_context ? merchant_id : _finished ? "/done" : "/active";
    if (std::exchange(_shown_list, list) != list)
        _list_scroll->set_offset({});
}

Value landscape_quests::_content() const {
    Value content = Value::list({selected, _finished, merchant_context, merchant_id, campaign_model::story(profile),
                                 campaign_model::talk_supported(profile), _answered,
                                 profile["campaign"]["quests"][_answered]["talk"]});
    for (const Value& quest : campaign_model::data()["quests"].items()) {
        const std::string_view id = quest["id"].view();
        content.add(campaign_model::state(profile, id));
        content.add(campaign_model::objectives(profile, id));
    }
    const Value& its = profile["campaign"]["quests"][selected];
    content.add(its["stage"]);
    content.add(its["talk"]);
    for (const Entry& item : campaign_model::current_stage(profile, selected)["items"].entries())
        content.add(rows::owned(profile["inventory"], item.name()));
    return content;
}

// The quest ----------------------------------------------------------------------------------------------------------

void landscape_quests::_show_detail() {
    _eye = _abandon = _action = nullptr;
    _followed = _hint = nullptr;
    _scene = nullptr;
    _info->clear();
    _answer->clear();
    _reading->clear();
    if (selected.empty() && !_answered.empty())
        return _add_last_words(_add_talk(merchant_id), _answered);
    if (selected.empty()) {
        _reading->add<view_heading>("КАЖДАЯ ИСТОРИЯ НАЧИНАЕТСЯ С РАЗГОВОРА", "talk")->set_stretch(1, 1);
        concept_layout::text(
            *_reading->add<Margin>(Sides(24, 8, 24, 20)),
            "Принятые просьбы и завершённые задания будут записаны здесь. Выберите задание слева, чтобы "
            "прочитать его текущий этап и награду.",
            21);
        return;
    }
    if (std::exchange(_shown_quest, selected) != selected)
        _info_scroll->set_offset({});
    const Value& quest = campaign_model::quest(selected);
    merchant_context ? _show_conversation(quest) : _show_journal_entry(quest);
}

void landscape_quests::_show_journal_entry(const Value& quest) {
    auto* heading = _reading->add<view_heading>(quest["name"].text());
    heading->set_view(quest_detail::view(profile, quest));
    heading->set_line(worded("Уровень %d · %s", quest["level"].whole(), name_of(quest["npc"].view())));
    if (campaign_model::active(profile, selected))
        _add_tools(*heading->tools);
    auto* column = concept_layout::hinted_scroll(*_reading)->add<Margin>(Sides(20, 0, 16, 16))->add<Column>();
    quest_detail::add_story(*column, profile, quest, true);
    if (_finished)
        _add_last_words(*column, selected);
    // Side by side while both have room.
    auto* facts = column->add<Grid>();
    facts->set_column_width(420, 1, 2);
    facts->set_gaps(24, 12);
    for (const auto add : {quest_detail::add_goals, quest_detail::add_reward}) {
        auto* part = facts->add<Column>();
        part->set_stretch(1);
        add(*part, profile, quest);
    }
}

void landscape_quests::_show_conversation(const Value& quest) {
    const Value& stage = quest["stages"][campaign_model::display_stage(profile, selected)];
    const std::string slot =
        campaign_model::talk_supported(profile) ? campaign_model::open_scene(profile, selected) : "";
    const std::string state = campaign_model::state(profile, selected);
    // Until it has begun only its giver speaks of it.
    const std::string npc = (state == "active" || state == "done" ? stage : quest)["npc"].text();

    auto* heading = _info->add<Row>();
    auto* names = heading->add<Column>();
    names->set_gap(0);
    names->set_stretch(1);
    concept_layout::text(*names, quest["name"].text(), 28, FieldTheme::GOLD);
    concept_layout::text(*names, worded("Уровень %d · %s", quest["level"].whole(), name_of(quest["npc"].view())), 21);
    if (campaign_model::active(profile, selected))
        _add_tools(*_info->add<Row>());
    if (state == "locked")
        concept_layout::text(*_info, quest_detail::reason(profile, quest), 21, FieldTheme::MUTED);
    const bool talks = !slot.empty() && campaign_model::near(profile, npc);
    // On a phone the left side has room for a name and a button: what to bring takes the place of the view.
    const bool beside = talks || !safe_layout::phone();
    const auto add_facts = [&](Control& parent) {
        quest_detail::add_goals(parent, profile, quest);
        quest_detail::add_reward(parent, profile, quest);
    };
    if (beside)
        add_facts(*_info);
    // The scene begins with what was answered in its own quest.
    const bool replies = !_answered.empty() && !(talks && _answered == selected);
    // Whoever has just answered is still there, though the way may lead to somebody else.
    Column* said = &_add_talk(replies ? merchant_id : npc);
    if (replies)
        _add_last_words(*said, _answered);
    quest_detail::add_story(*said, profile, quest, false);
    if (talks) {
        auto scene = make<talk_scene>();
        scene->points = 24;
        scene->setup(profile, selected, slot);
        scene->chosen.connect(this, [this, slot](const std::string& option) {
            const int64_t stage = slot == "offer" ? -1 : profile["campaign"]["quests"][selected]["stage"].whole();
            _ask("campaign_choose", Value::record({{"quest_id", selected}, {"option", option}, {"stage", stage}}));
        });
        _scene = said->add(std::move(scene));
        return;
    }
    if (!beside) {
        add_facts(*said);
        return _add_answer(quest);
    }
    // Where there is nothing to answer, one sees where the way leads.
    auto* way = said->add<Art>(quest_detail::view(profile, quest), Art::Fit::cover);
    way->set_hard(true);
    way->set_least(0, replies ? 240 : 0);
    way->set_stretch(1, 1);
    art_frame::attach(*way);
    _add_answer(quest);
}

Column& landscape_quests::_add_talk(const std::string& npc) {
    auto* row = _reading->add<Row>();
    row->set_stretch(1, 1);
    row->set_gap(0);
    auto* portrait = row->add<Art>(npc_portrait::whole(npc), Art::Fit::cover);
    portrait->set_material(even_pixels());
    portrait->set_least(safe_layout::phone() ? 220 : 380, 0);
    art_frame::attach(*portrait);
    auto* frame = concept_layout::hinted_scroll(*row)->add<Margin>(Sides(24, 16, 16, 16));
    frame->set_stretch(1, 1);
    auto* said = frame->add<Column>();
    concept_layout::text(*said, "РАЗГОВОР · " + name_of(npc), 28, FieldTheme::GOLD);
    return *said;
}

void landscape_quests::_add_last_words(Column& said, const std::string& id) {
    auto reply = make<talk_scene>();
    reply->points = 24;
    reply->setup(profile, id, "");
    said.add(std::move(reply))->set_name("QuestReply");
}

void landscape_quests::_add_answer(const Value& quest) {
    const std::string state = campaign_model::state(profile, selected), id = quest["id"].text();
    const char* action = state == "available" ? "campaign_accept" : "campaign_step";
    _action = concept_layout::button(*_answer,
                                     state == "available" ? "Принять задание"
                                     : state == "active"  ? "Продолжить разговор / передать"
                                     : state == "done"    ? "Выполнено"
                                                          : "Пока недоступно",
                                     [this, action, id] {
                                         _ask(action, Value::record({{"quest_id", id}}));
                                     });
    _action->set_name("CampaignAction");
    _action->set_wrapped(true);
    FieldTheme::primary(*_action);
    _hint = concept_layout::text(*_answer, CLOSED, 21, FieldTheme::MUTED);
}

// What the player may press ------------------------------------------------------------------------------------------

void landscape_quests::_add_tools(Row& tools) {
    tools.set_gap(8);
    const auto add = [this, &tools](const char* name, std::function<void()> press) {
        auto* button = concept_layout::button(tools, "", std::move(press));
        button->set_name(name);
        button->override("least_width", 0.0);
        button->set_least(60, 46);
        return button;
    };
    _eye = add("CampaignTrack", [this] {
        const bool followed = campaign_model::tracked(profile).contains(selected);
        _ask(followed ? "campaign_untrack" : "campaign_track", Value::record({{"quest_id", selected}}));
    });
    _followed = tools.add(FieldTheme::label("", 21));
    _abandon = add("CampaignAbandon", [this] { _confirm_abandon(); });
    _abandon->set_icon(FieldTheme::icon("cancel"), 28);
    _abandon->set_tooltip("Отказаться от задания");
}

void landscape_quests::_update_tools() {
    const Value followed = campaign_model::tracked(profile);
    const bool is_followed = followed.contains(selected);
    const bool full = followed.size() >= static_cast<size_t>(campaign_model::MAX_TRACKED);
    _eye->set_icon(FieldTheme::icon(is_followed ? "eye_open" : "eye_closed"), 32);
    _eye->set_tooltip(is_followed ? "Не отслеживать"
                      : full ? worded("Уже отслеживаются %d заданий", campaign_model::MAX_TRACKED)
                             : "Отслеживать");
    FieldTheme::selection(*_eye, is_followed);
    offer(*_eye, is_followed || !full);
    offer(*_abandon);
    _followed->set_text(worded("%d/%d", followed.size(), campaign_model::MAX_TRACKED));
}

void landscape_quests::_update_action() {
    if (_eye)
        _update_tools();
    if (_fuses->visible()) {
        const int64_t missing = radio_model::missing_fuses(profile);
        _fuses->set_text(missing > 0 ? worded("Попросить предохранители · %d шт.", missing)
                                     : "Предохранителей достаточно");
        offer(*_fuses, missing > 0 && radio_model::supply_near(profile));
    }
    if (!_action)
        return;
    const std::string state = campaign_model::state(profile, selected);
    const bool possible = state == "available"
                              ? campaign_model::near(profile, campaign_model::quest(selected)["npc"].view())
                              : state == "active" && campaign_model::stage_ready(profile, selected);
    offer(*_action, possible);
    _hint->set_visible(!possible && (state == "available" || state == "active"));
}

void landscape_quests::_confirm_abandon() {
    const Value& quest = campaign_model::quest(selected);
    _question->body->clear();
    concept_layout::text(
        *_question->body,
        worded("Отказаться от задания «%s»?\n\nЕго можно снова взять у %s. Выполненные этапы и уже выданные "
               "предметы сохранятся; повторной выдачи не будет.",
               quest["name"].text(), campaign_model::name_after_from(quest["npc"].view())),
        20);
    // Another one may be selected by then, because this one was finished.
    _question->confirmed.only(this, [this, id = selected] {
        if (campaign_model::active(profile, id))
            _ask("campaign_abandon", Value::record({{"quest_id", id}}));
    });
    _question->popup("ОТКАЗ ОТ ЗАДАНИЯ", 350, 520);
}

void landscape_quests::_ask(const char* action, Value payload) {
    if (!busy())
        action_requested.emit(action, std::move(payload));
}

// From the play screen -----------------------------------------------------------------------------------------------

void landscape_quests::update_profile(const Value& newer) {
    const Value before = profile;
    device_page::update_profile(newer);
    if (!_title)
        return;
    for (const Entry& quest : profile["campaign"]["quests"].entries())
        if (const Value& its = before["campaign"]["quests"][quest.name()];
            merchant_context && (quest.value["talk"] != its["talk"] || quest.value["done"] != its["done"]))
            _answered = quest.name();
    if (merchant_context && !campaign_model::done(before, selected) && campaign_model::done(profile, selected))
        selected = quest_list::next(before, profile, merchant_id, selected);
    // Most profiles tell only where the character is now.
    bool touched = false;
    for (const char* section : {"campaign", "inventory", "level", "radio"})
        touched |= changed(section);
    if (touched)
        build();
    else if (changed("travel"))
        _update_action();
}

void landscape_quests::set_busy(bool busy) {
    device_page::set_busy(busy);
    if (_scene)
        _scene->set_busy(busy);
}

bool landscape_quests::handle_back() {
    if (!merchant_context)
        return false;
    if (std::exchange(_choosing, false))
        build();
    else
        back_requested.emit();
    return true;
}
