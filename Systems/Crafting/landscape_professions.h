// landscape_professions.h
// The character's work: a tab for each profession that he can work at where he stands, one for work by hand, and one
// that tells of all professions.
#pragma once
#include <string>
#include <vector>

#include "Systems/Landscape/device_page.h"

class landscape_bench;
class landscape_craft;
class profession_page;

class landscape_professions : public device_page {
public:
    landscape_professions() { set_name("LandscapeProfessions"); }

    // The profession that opens first; empty leaves it to the page.
    std::string tab;

    Signal<std::string, Value> action_requested;

    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    void request_ended(const std::string& action, int number, const request_failure* refusal) override;

protected:
    void assemble() override;

private:
    // Chooses the tab, makes its page, and puts away all others.
    void _show();
    void _show_tabs(const std::vector<std::string>& tabs);
    device_page* _wanted_page();
    template <class Page>
    Page* _listen(Page* page);
    void _add_overview();

    // Whose bench is open in place of its page.
    std::string _bench_open;
    std::vector<std::string> _shown_tabs;
    std::string _shown_tab;
    Control* _heading = nullptr;
    Control* _tabs = nullptr;
    Control* _content = nullptr;
    Control* _overview = nullptr;
    device_page* _camp = nullptr;
    profession_page* _profession = nullptr;
    landscape_bench* _bench = nullptr;
    // Who waits for an answer, even from beside the screen.
    Weak<device_page> _asking;
};
