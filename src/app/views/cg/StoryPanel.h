#pragma once
#include "app/views/common/kit.h"
#include "vz/Figure.h"
#include "vz/Json.h"

namespace cg {

/// The box in which somebody talks: he looks over its edge, his words come letter by letter. A tap shows all of them,
/// the next goes on; who doesn't tap has time to read.
class StoryPanel : public vz::Node
{
public:
    StoryPanel();
    void build() override;
    bool touched(const vz::Touch& touch) override;

    void show(const vz::Json& talks, std::function<void()> done);
    /// What somebody does on the stage shows in his face here.
    std::function<std::string(const std::string& figure)> mood;

private:
    void next();
    void showSpeaker(const vz::Json& talk, int side);
    void showFigure(vz::Node& on, const vz::Json& talk, int side);
    void sendAway();
    void write(const vz::Json& talk, int side);
    void writeName(const vz::Json& talk, float x);
    void showAll();

    vz::Json talks_;
    size_t next_ = 0;
    std::function<void()> done_;
    vz::Node* dusk_ = nullptr; // in which the stage steps back behind who speaks
    vz::Node* box_ = nullptr;
    vz::Ref<vz::Node> gallery_; // over whose lower edge the speaker looks
    vz::Ref<vz::Figure> speaker_;
    std::string shownFigure_;
    int shownSide_ = 0;
    vz::Node* words_ = nullptr;
    vz::Label* line_ = nullptr;
    vz::Sprite* arrow_ = nullptr; // there is more
    std::string text_;
    float stays_ = 0;
};

}
