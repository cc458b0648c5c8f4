#pragma once
#include "app/views/cg/StoryScript.h"

namespace cg {

/// Plays a story over the screen to which it is added, or in a place of its own. The player can skip it at any time.
class CGPanel : public vz::Node
{
public:
    /// `done` is called once, with true when the player has skipped the rest.
    CGPanel(StorySteps steps, std::function<void(bool isSkipped)> done);
    void build() override;
    bool touched(const vz::Touch&) override { return true; }

private:
    void begin();
    void skip();
    void leave(bool isSkipped);

    StorySteps steps_;
    std::function<void(bool)> done_;
    std::unique_ptr<StoryScript> script_;
    bool hasOwnPlace_; // else it plays on the screen below
    std::string oldMusic_;
};

}
