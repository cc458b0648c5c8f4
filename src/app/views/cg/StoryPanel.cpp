#include "app/views/cg/StoryPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/models/cg/stories.h"
#include "app/views/cg/StoryScript.h"
#include "app/views/common/lines.h"
#include "app/views/common/voice.h"
#include "table/heroes.pb.h"
#include "vz/Audio.h"
#include "vz/Effect.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace cg {

using vz::numberIn;
using vz::textIn;
using vz::Vec2;

namespace {

constexpr int WRITING = 1, WAITING = 2, GOING = 3, CLOSING = 4; // tags
constexpr float WIDTH = 1088, HEIGHT = 160;                     // size of the box; narrower on tablets
constexpr float BOTTOM = 10, AWAY = -220;
/// Where the speaker is shown: beside the text, or over the middle of the box.
enum Side { LEFT = 1, RIGHT, MIDDLE };
constexpr float BESIDE_FACE = 286, EDGE = 60; // where the text begins

const table::HeroInfo* heroOf(const std::string& figure)
{
    return app.configUtils->getHeroInfoByEntry(vz::toNumber(figure).value_or(0));
}

float heightOf(const std::string& figure)
{
    constexpr float DEFAULT_HEIGHT = 150;
    auto hero = heroOf(figure);
    auto model = hero ? app.configUtils->getModelHeight(static_cast<int>(hero->image_id())) : nullptr;
    return model && model->height_y() > 0 ? static_cast<float>(model->height_y()) : DEFAULT_HEIGHT;
}

/// The speaker is much larger than the actors on the stage, so that he doesn't look like a second copy.
float scaleFor(float height, const vz::Json& talk)
{
    constexpr float USUAL_HEIGHT = 470, LARGEST = 3.6f;
    return std::min(LARGEST, USUAL_HEIGHT / height) * static_cast<float>(numberIn(talk, "headScale", 1));
}

int sideOf(const vz::Json& talk)
{
    int side = static_cast<int>(numberIn(talk, "side", LEFT));
    return side == RIGHT || side == MIDDLE ? side : LEFT;
}

/// Shows a light in one of four colours, or a picture with its own position and size, behind the speaker.
void showBehind(vz::Node& on, Vec2 at, const vz::Json& talk)
{
    constexpr vz::Color LIGHTS[] = {vz::Color(0xffd27a), vz::Color(0x7f96ff), vz::Color(0x86dc96), vz::Color(0xff8062)};
    constexpr vz::Size LIGHT{250, 250};
    auto& behind = vz::partOf(talk, "bg");
    if (behind.is_string()) {
        Vec2 off{static_cast<float>(numberIn(talk, "bgOffx")), static_cast<float>(numberIn(talk, "bgOffy"))};
        auto picture = on.add<vz::Sprite>({.at = at + off}, behind.get<std::string>());
        picture->scale = Vec2{1, 1} * static_cast<float>(numberIn(talk, "bgScale", 1));
    } else if (auto light = static_cast<size_t>(numberIn(talk, "bg")); light >= 1 && light <= std::size(LIGHTS)) {
        auto glow = on.add<vz::NinePatch>({.at = at}, "ui/glow_soft_white", LIGHT);
        glow->tint = LIGHTS[light - 1];
    }
}

/// Plays an effect, such as "q5" with "effect,0": the animation, and whether it loops.
void showEffect(vz::Node& on, Vec2 at, const vz::Json& talk)
{
    auto name = textIn(talk, "effect");
    if (name.empty())
        return;
    auto how = vz::split(textIn(talk, "arg0", "effect,0"), ",");
    bool loops = how.size() > 1 && (how[1] == "1" || how[1] == "true");
    on.add<vz::Effect>({.at = at}, fmt::format("effects/{}/skeleton", name))->play(how[0], loops);
}

/// Adds what lies behind the words: a picture that the talk names, or the dark field of a thought.
void addBackground(vz::Node& on, const vz::Json& talk, const vz::Rect& room)
{
    constexpr int THOUGHT = 2;
    float middle = room.x + room.w / 2, width = room.w + 30;
    if (auto picture = textIn(talk, "textBg"); !picture.empty())
        on.add<vz::NinePatch>({.at = {middle, HEIGHT / 2}}, picture, vz::Size{width, HEIGHT - 44});
    else if (numberIn(talk, "frame") == THOUGHT)
        kit::field(on, {.at = {middle, HEIGHT / 2 - 6}}, {width, HEIGHT - 48});
}

/// The speaker fades in in his place, or slides in from below.
void enter(vz::Node& speaker, bool fades)
{
    if (fades) {
        speaker.opacity = 0;
        speaker.run(vz::fadeIn(.35f), GOING);
    } else {
        speaker.position.y = -300;
        speaker.run(vz::moveTo({0, 0}, .2f, vz::Ease::BackOut), GOING);
    }
}

}

StoryPanel::StoryPanel() : Node(vz::Stage::get().size)
{
    touchable = true;
}

void StoryPanel::build()
{
    constexpr float BESIDE = 14;
    stageShade_ = add<vz::ColorRect>({.anchor = {0, 0}, .z = -1}, size, vz::Color(0x14103a, 120));
    stageShade_->opacity = 0;
    box_ = kit::panel(*this, {.at = {size.w / 2, AWAY}}, {std::min(WIDTH, size.w - 2 * BESIDE), HEIGHT});
    constexpr int ABOVE_FACES = 2; // wide figures and long weapons may not cover name and text
    words_ = add<Node>({.at = box_->position, .anchor = {.5f, .5f}, .z = ABOVE_FACES}, box_->size);
}

void StoryPanel::show(const vz::Json& talks, std::function<void()> done)
{
    talks_ = talks;
    next_ = 0;
    done_ = std::move(done);
    visible = touchable = true;
    stop(CLOSING); // after the last talk the box may be about to close
    stageShade_->run(vz::fadeIn(.15f), GOING);
    for (Node* part : {static_cast<Node*>(box_), words_})
        part->run(vz::moveTo({size.w / 2, BOTTOM + HEIGHT / 2}, .15f, vz::Ease::SineOut), GOING);
    next();
}

void StoryPanel::next()
{
    stop(WAITING);
    if (next_ < talks_.size()) {
        auto& talk = talks_[next_++];
        int side = sideOf(talk);
        showSpeaker(talk, side);
        write(talk, side);
        return;
    }
    touchable = false;
    // The box only closes when no other talk follows at once.
    run(vz::seq(vz::wait(.12f), vz::call([this] {
                    for (Node* part : {static_cast<Node*>(box_), words_})
                        part->run(vz::moveTo({size.w / 2, AWAY}, .15f, vz::Ease::SineIn), GOING);
                    stageShade_->run(vz::fadeOut(.15f), GOING);
                    sendAway();
                    words_->removeChildren();
                })),
        CLOSING);
    if (auto done = std::exchange(done_, nullptr))
        done();
}

/// Lets the speaker sink behind the box.
void StoryPanel::sendAway()
{
    if (!speakerArea_)
        return;
    auto who = speakerArea_->children().empty() ? nullptr : speakerArea_->children().front();
    if (who)
        who->run(vz::moveBy({0, -460}, .15f, vz::Ease::SineIn), GOING);
    speakerArea_->run(vz::seq(vz::wait(.15f), vz::removeSelf()), GOING);
    speakerArea_ = {};
    speaker_ = {};
}

/// What the speaker's figure does in the box: the same as the actor on the stage, if the box has that expression.
std::string StoryPanel::expressionOf(const std::string& figure) const
{
    constexpr std::string_view SHOWN[] = {"happy", "angry", "asleep", "weak", "sad", "hold"};
    std::string action = stageActionOf ? stageActionOf(figure) : "";
    if (action == "sleep") // the actor lies on the stage
        return "asleep";
    return std::ranges::find(SHOWN, action) != std::end(SHOWN) ? action : "idle";
}

/// Shows the speaker of a line. Who has also spoken the last one stays, and only changes his expression.
void StoryPanel::showSpeaker(const vz::Json& talk, int side)
{
    constexpr float UP = 9;     // height of the box's frame
    constexpr float ASIDE = 28; // who is hurt holds his shield out, which mustn't reach the words
    auto figure = textIn(talk, "url");
    if (!speakerArea_ || figure != shownFigure_ || side != shownSide_) {
        sendAway();
        shownFigure_ = figure;
        shownSide_ = side;
        speakerArea_ = add<Node>(
            {.at = {size.w / 2, side == MIDDLE ? BOTTOM + HEIGHT - UP : BOTTOM + UP}, .anchor = {.5f, 0}, .z = 1},
            vz::Size{size.w, 460});
        speakerArea_->clips = true; // only at the lower edge: it is wider than the box
        showFigure(*speakerArea_->add<Node>({}), talk, side);
    }
    auto expression = expressionOf(figure);
    if (speaker_)
        speaker_->play(expression);
    float aside = expression == "weak" ? ASIDE : 0;
    speakerArea_->position.x = size.w / 2 + (side == LEFT ? -aside : side == RIGHT ? aside : 0);
}

/// Shows the speaker's figure with what is behind and before it, and lets it come in.
void StoryPanel::showFigure(vz::Node& on, const vz::Json& talk, int side)
{
    constexpr float FROM_EDGE = 130;                    // of the box to the speaker's middle
    constexpr float HEAD_TOP = 322, TOP_OVER_BOX = 240; // above the line where the figure is cut off
    constexpr float FACE = 100;                         // from the top of the head down to the face
    constexpr int FADES_IN = 1;                         // a value of `apperType`
    float fromMiddle = box_->size.w / 2 - FROM_EDGE;
    float x = size.w / 2 + (side == MIDDLE ? 0 : side == RIGHT ? fromMiddle : -fromMiddle);
    float top = side == MIDDLE ? TOP_OVER_BOX : HEAD_TOP;
    showBehind(on, {x, top - FACE}, talk);
    if (!shownFigure_.empty() && shownFigure_ != "-1") { // "-1": nobody
        float height = heightOf(shownFigure_), scale = scaleFor(height, talk);
        speaker_ = on.add<vz::Figure>({.at = {x, top - height * scale}, .scale = scale}, shownFigure_);
        if (side == RIGHT)
            speaker_->scale.x = -scale;
        if (auto hero = heroOf(shownFigure_))
            speak(hero->image_id());
    }
    showEffect(on, {x, top - FACE}, talk);
    enter(on, numberIn(talk, "apperType") == FADES_IN);
}

/// Shows the speaker's name on the ribbon of the box, or in a style of its own.
void StoryPanel::writeName(const vz::Json& talk, float x)
{
    auto name = storyText(vz::partOf(talk, "name"));
    if (name.empty())
        return;
    auto ribbon = kit::title(*words_, {.at = {x, HEIGHT - 4}, .scale = .9f}, talk.contains("nameColor") ? "" : name);
    if (talk.contains("nameColor"))
        kit::label(*ribbon, {.at = ribbon->center()}, name,
                   style::TITLE.sized(static_cast<float>(numberIn(talk, "nameSize", 28)))
                       .colored(colorOf(talk, "nameColor", style::CREAM)));
}

/// Fills the box for a line of the talk, and begins to type its words.
void StoryPanel::write(const vz::Json& talk, int side)
{
    words_->removeChildren();
    float left = side == LEFT ? BESIDE_FACE : EDGE, right = side == RIGHT ? BESIDE_FACE : EDGE;
    vz::Rect room{left, 0, box_->size.w - left - right, HEIGHT};
    addBackground(*words_, talk, room);
    constexpr float NAME = 392; // its middle, from the speaker's edge of the box
    writeName(talk, side == RIGHT ? box_->size.w - NAME : side == MIDDLE ? box_->size.w / 2 : NAME);
    if (numberIn(talk, "showLine") > 0) // between name and words
        words_->add<vz::ColorRect>({.at = {room.x, HEIGHT - 40}, .anchor = {0, 0}}, vz::Size{room.w, 2}, style::CREAM);
    prepareWords(talk, room);
    addArrow(side == RIGHT ? room.x + room.w - 30 : box_->size.w - 44);
    typeText(talk);
}

/// Prepares the words of the talk, and the label into which they are typed.
void StoryPanel::prepareWords(const vz::Json& talk, const vz::Rect& room)
{
    auto letters = style::LABEL.sized(static_cast<float>(numberIn(talk, "textSize", 27))).aligned(vz::Align::Left);
    letters.outline = 3;
    BalancedLines lines(storyText(vz::partOf(talk, "talk")), letters, room.w);
    text_ = lines.words;
    line_ = kit::label(*words_, {.at = {room.x, HEIGHT - 44}, .anchor = {0, 1}}, "", lines.letters);
}

/// The arrow appears when the whole text is there, and a tap continues.
void StoryPanel::addArrow(float x)
{
    arrow_ = words_->add<vz::Sprite>({.at = {x, 38}, .scale = .6f}, "ui/arrow");
    arrow_->visible = false;
    arrow_->run(
        vz::forever(vz::seq(vz::moveBy({6, 0}, .3f, vz::Ease::SineOut), vz::moveBy({-6, 0}, .3f, vz::Ease::SineIn))));
}

void StoryPanel::typeText(const vz::Json& talk)
{
    auto count = static_cast<float>(vz::countLetters(text_));
    auto writingTime = static_cast<float>(numberIn(talk, "time"));
    stays_ = static_cast<float>(numberIn(talk, "last"));
    line_->run(vz::seq(vz::tween(writingTime,
                                 [this, count](Node&, float part) {
                                     line_->setText(
                                         std::string(vz::cutLetters(text_, 0, static_cast<size_t>(part * count))));
                                 }),
                       vz::call([this] { showAll(); })),
               WRITING);
}

/// Shows the whole text. The next line follows after a tap, or after a while by itself.
void StoryPanel::showAll()
{
    line_->stop(WRITING);
    line_->setText(text_);
    arrow_->visible = true;
    delay(
        stays_, [this] { next(); }, WAITING);
}

bool StoryPanel::touched(const vz::Touch& touch)
{
    if (touch.phase != vz::Touch::Ended || !line_ || !done_) // without `done_` the talk is over
        return true;
    if (line_->isRunning(WRITING))
        showAll();
    else
        next();
    return true;
}

}
