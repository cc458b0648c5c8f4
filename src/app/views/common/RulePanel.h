#pragma once
#include "app/views/common/LayerDialog.h"
#include "app/views/common/kit.h"
#include "vz/Events.h"

inline constexpr vz::Event<> RULE_PANEL_CLOSE_EVENT{"RULE_PANEL_CLOSE_EVENT"};

namespace vz {
class ScrollView;
}

/// The rules of a feature: a long text to scroll.
class RulePanel : public LayerDialog
{
public:
    static constexpr vz::Size USUAL_SIZE{600, 440};

    RulePanel(std::string title, std::string text, vz::Size size = USUAL_SIZE);
    void build() override;

private:
    std::string text_; // may hold a list of rich-text elements
};

/// The question mark that opens the rules of a screen:
/// rulesButton(*this, {.at = {41, 42}, .z = 3}, TEXT_RULES, TEXT_BODY).
vz::Button* rulesButton(vz::Node& on, const vz::Place& place, int64_t title, int64_t body);
/// For rules that hold numbers.
vz::Button* rulesButton(vz::Node& on, const vz::Place& place, int64_t title, const std::string& body,
                        vz::Size window = RulePanel::USUAL_SIZE);
