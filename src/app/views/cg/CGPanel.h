#pragma once
#include "app/models/cg/stories.h"
#include "app/views/common/kit.h"

namespace cg {

/// Plays a story over the screen: who speaks stands at his side, his words at the foot. A tap goes on; the rest can be
/// skipped.
class CGPanel : public vz::Node
{
public:
    CGPanel(int64_t story, const std::string& part, std::function<void()> done);
    void build() override;
    bool touched(const vz::Touch& touch) override;

private:
    void next();
    void finish();
    void showSpeaker(const StoryTalk& talk);

    const std::vector<StoryTalk>& talks_;
    std::function<void()> done_;
    size_t next_ = 0;
    vz::Node* speakers_[2]{};
    int64_t faces_[2]{};
    vz::NinePatch* box_ = nullptr;
    vz::Label* name_ = nullptr;
    vz::Label* line_ = nullptr;
    std::string shown_; // what is being written
};

}
