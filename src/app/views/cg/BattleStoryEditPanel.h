#pragma once
#include "app/models/cg/stories.h"
#include "app/views/common/kit.h"

namespace cg {

/// The developers' story editor: a row for each step, its time on a line, and what it takes behind a button.
class BattleStoryEditPanel : public vz::Node
{
public:
    struct Options
    {
        std::string story; // its number; empty: a file for trying things out
        std::string key;   // the moment that is edited
        std::function<void()> closed;
        std::function<void(const std::string& story)> saved;
    };
    explicit BattleStoryEditPanel(Options options);
    void build() override;
    bool touched(const vz::Touch&) override { return true; }

    const StorySteps& steps() const { return steps_; }

private:
    void load();
    void finishLoading();
    void insert(size_t at, StoryStep step);
    void refresh();
    void fillRow(vz::Node& row, size_t at);
    void drag(size_t at, vz::Node& point, vz::Label& delay, vz::Label& about, vz::Vec2 to);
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
    StorySteps coming_; // rows appear one a frame
    vz::ScrollView* list_ = nullptr;
};

/// As many letters of it as there is room for.
std::string shortened(const std::string& whole, size_t room = 92);
/// A layer with buttons in a grid; a tap beside them closes it.
void chooseFrom(vz::Node& on, const std::vector<std::string>& titles, int columns, vz::Vec2 at,
                std::function<void(size_t)> chosen);

}
