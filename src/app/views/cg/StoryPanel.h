#pragma once
#include "app/views/common/kit.h"
#include "vz/Figure.h"
#include "vz/Json.h"

namespace cg {

/// The dialogue box. The speaker looks over its edge, and the text is typed letter by letter. A tap completes it, the
/// next one continues; without taps it continues after a while.
class StoryPanel : public vz::Node
{
public:
    StoryPanel();
    void build() override;
    bool touched(const vz::Touch& touch) override;

    void show(const vz::Json& talks, std::function<void()> done);
    /// Returns what the actor with this figure does on the stage, for the expression here.
    std::function<std::string(const std::string& figure)> stageActionOf;

private:
    void next();
    void showSpeaker(const vz::Json& talk, int side);
    std::string expressionOf(const std::string& figure) const;
    void showFigure(vz::Node& on, const vz::Json& talk, int side);
    void sendAway();
    void write(const vz::Json& talk, int side);
    void writeName(const vz::Json& talk, float x);
    void prepareWords(const vz::Json& talk, const vz::Rect& room);
    void addArrow(float x);
    void typeText(const vz::Json& talk);
    void showAll();

    vz::Json talks_;
    size_t next_ = 0;
    std::function<void()> done_;
    vz::Node* stageShade_ = nullptr; // darkens the stage behind the speaker
    vz::Node* box_ = nullptr;
    vz::Ref<vz::Node> speakerArea_; // area that cuts off the speaker's lower part
    vz::Ref<vz::Figure> speaker_;
    std::string shownFigure_;
    int shownSide_ = 0;
    vz::Node* words_ = nullptr;
    vz::Label* line_ = nullptr;
    vz::Sprite* arrow_ = nullptr; // shown when a tap continues
    std::string text_;
    float stays_ = 0;
};

}
