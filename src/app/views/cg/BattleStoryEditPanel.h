#pragma once
#include "app/models/cg/stories.h"
#include "app/views/common/kit.h"

namespace cg {

/// The developers' story editor: a row for each step, with its time line, and a button for its fields.
class BattleStoryEditPanel : public vz::Node
{
public:
    struct Options
    {
        std::string story; // the story's id; empty: a file for trials
        std::string key;   // the edited part, such as "fight_1_s"
        std::function<void()> closed;
        std::function<void(const std::string& story)> saved;
    };
    explicit BattleStoryEditPanel(Options options);
    void build() override;
    bool touched(const vz::Touch&) override { return true; }

    const StorySteps& steps() const { return steps_; }

private:
    void addButtons();
    void addTimeScale();
    void load();
    void finishLoading();
    void insert(size_t at, StoryStep step);
    void refresh();
    void addRow(size_t index);
    void fillRow(vz::Node& row, size_t index);
    void addTimeLine(vz::Node& row, size_t index, vz::Label& about);
    void drag(size_t index, vz::Node& point, vz::Label& delay, vz::Label& about, vz::Vec2 to);
    void openMenu(size_t at, vz::Vec2 place);
    void openStep(size_t at);
    void play();
    void save();
    void clear();
    void reset();
    void close();
    void closeNow();
    StorySteps stored() const;

    Options options_;
    StorySteps steps_;
    StorySteps coming_; // steps without a row so far; one is added each frame
    vz::ScrollView* list_ = nullptr;
};

/// Shortens a text to so many letters.
std::string shortened(const std::string& whole, size_t room = 92);
/// Opens a grid of buttons around `at`, or as near as the screen allows; a tap beside them closes it.
void openButtonMenu(vz::Node& on, const std::vector<std::string>& titles, int columns, vz::Vec2 at,
                    std::function<void(size_t)> chosen);

}
