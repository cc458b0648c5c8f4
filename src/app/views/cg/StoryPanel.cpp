#include "app/views/cg/StoryPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/models/cg/stories.h"
#include "table/heroes.pb.h"
#include "vz/Audio.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace cg {

using vz::numberIn;
using vz::textIn;
using vz::Vec2;

namespace {

constexpr int WRITING = 1, WAITING = 2, GOING = 3; // tags
constexpr vz::Size BOX{1088, 160};
constexpr float FOOT = 10, AWAY = -220;
constexpr int RIGHT = 2;

float heightOf(const std::string& figure)
{
    constexpr float USUAL = 150;
    auto hero = app.configUtils->getHeroInfoByEntry(vz::toNumber(figure).value_or(0));
    auto model = hero ? app.configUtils->getModelHeight(static_cast<int>(hero->image_id())) : nullptr;
    return model && model->height_y() > 0 ? static_cast<float>(model->height_y()) : USUAL;
}

}

StoryPanel::StoryPanel() : Node(vz::Stage::get().size)
{
    touchable = true;
}

void StoryPanel::build()
{
    box_ = kit::panel(*this, {.at = {size.w / 2, AWAY}}, BOX);
    gallery_ = add<Node>({.at = {size.w / 2, FOOT + 9}, .anchor = {.5f, 0}, .z = 1});
    gallery_->size = {BOX.w - 20, 460};
    gallery_->clips = true;
    words_ = box_->add<Node>({.z = 1});
}

void StoryPanel::show(const vz::Json& talks, std::function<void()> done)
{
    talks_ = talks;
    next_ = 0;
    done_ = std::move(done);
    visible = touchable = true;
    stop(GOING);
    box_->run(vz::moveTo({size.w / 2, FOOT + BOX.h / 2}, .15f, vz::Ease::SineOut), GOING);
    next();
}

void StoryPanel::next()
{
    stop(WAITING);
    if (next_ < talks_.size()) {
        auto& talk = talks_[next_++];
        int side = static_cast<int>(numberIn(talk, "side", 1)) == RIGHT ? RIGHT : 1;
        showSpeaker(talk, side);
        write(talk, side);
        return;
    }
    touchable = false;
    // It only leaves when nobody goes on talking.
    run(vz::seq(vz::wait(.12f), vz::call([this] {
                    box_->run(vz::moveTo({size.w / 2, AWAY}, .15f, vz::Ease::SineIn), GOING);
                    if (speaker_)
                        speaker_->run(vz::seq(vz::moveBy({0, -460}, .15f), vz::removeSelf()), GOING);
                    speaker_ = {};
                })),
        GOING);
    if (auto done = std::exchange(done_, nullptr))
        done();
}

void StoryPanel::showSpeaker(const vz::Json& talk, int side)
{
    constexpr float HEAD = 268, LARGEST = 3.4f, BESIDE = 116;
    auto figure = textIn(talk, "url");
    auto action = mood ? mood(figure) : "";
    constexpr std::string_view SHOWN[] = {"happy", "angry", "asleep", "weak", "hold", "fidle"};
    bool shows = std::ranges::find(SHOWN, action) != std::end(SHOWN);
    if (!speaker_ || figure != shownFigure_ || side != shownSide_) {
        if (speaker_)
            speaker_->run(vz::seq(vz::moveBy({0, -460}, .15f, vz::Ease::SineIn), vz::removeSelf()), GOING);
        speaker_ = {};
        shownFigure_ = figure;
        shownSide_ = side;
        if (figure.empty() || figure == "-1")
            return;
        float height = heightOf(figure),
              scale = std::min(LARGEST, 330 / height) * static_cast<float>(numberIn(talk, "headScale", 1));
        Vec2 at{side == RIGHT ? gallery_->size.w - BESIDE : BESIDE, HEAD - height * scale};
        auto who = gallery_->add<vz::Figure>({.at = at - Vec2{0, 300}, .scale = scale}, figure);
        if (side == RIGHT)
            who->scale.x = -scale;
        who->run(vz::moveTo(at, .2f, vz::Ease::BackOut), GOING);
        speaker_ = who;
    }
    if (auto who = dynamic_cast<vz::Figure*>(speaker_.get()))
        who->play(shows ? action : "idle");
}

void StoryPanel::write(const vz::Json& talk, int side)
{
    constexpr float BESIDE_FACE = 286, EDGE = 60;
    words_->removeChildren();
    bool isRight = side == RIGHT;
    auto name = storyText(vz::partOf(talk, "name"));
    if (!name.empty())
        kit::title(*words_, {.at = {isRight ? BOX.w - 392 : 392, BOX.h - 4}}, name, .9f);
    text_ = storyText(vz::partOf(talk, "talk"));
    auto letters = style::LABEL.sized(static_cast<float>(numberIn(talk, "textSize", 27)))
                       .aligned(vz::Align::Left)
                       .wrapped(BOX.w - BESIDE_FACE - EDGE - 30);
    letters.outline = 3;
    line_ = kit::label(*words_, {.at = {isRight ? EDGE : BESIDE_FACE, BOX.h - 44}, .anchor = {0, 1}}, "", letters);
    arrow_ = words_->add<vz::Sprite>({.at = {isRight ? 36 : BOX.w - 44, 38}, .scale = .6f}, "ui/arrow");
    arrow_->visible = false;
    arrow_->run(
        vz::forever(vz::seq(vz::moveBy({6, 0}, .3f, vz::Ease::SineOut), vz::moveBy({-6, 0}, .3f, vz::Ease::SineIn))));

    auto count = static_cast<float>(vz::countLetters(text_));
    float comes = static_cast<float>(numberIn(talk, "time"));
    stays_ = static_cast<float>(numberIn(talk, "last"));
    line_->run(vz::seq(vz::tween(comes,
                                 [this, count](Node&, float part) {
                                     line_->setText(
                                         std::string(vz::cutLetters(text_, 0, static_cast<size_t>(part * count))));
                                 }),
                       vz::call([this] { showAll(); })),
               WRITING);
}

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
    if (touch.phase != vz::Touch::Ended || !line_ || !done_)
        return true;
    if (line_->isRunning(WRITING))
        showAll();
    else
        next();
    return true;
}

}
