#include "app/views/cg/CGPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/screens/stories.h"
#include "app/manager/texts.h"
#include "app/manager/things.h"
#include "table/heroes.pb.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace cg {

static const vz::Shows<CGPanel> shows{CG_PANEL};

using vz::Size;
using vz::Vec2;

namespace {

constexpr int WRITING = 1, WAITING = 2; // tags
constexpr float BOX_HEIGHT = 150;
constexpr vz::Color AWAY(0x6a6a88); // who doesn't speak now

}

CGPanel::CGPanel(int64_t story, const std::string& part, std::function<void()> done)
    : Node(vz::Stage::get().size), talks_(storyOf(story, part)), done_(std::move(done))
{
    touchable = true;
}

void CGPanel::build()
{
    constexpr int64_t TEXT_SKIP = 48252;
    if (talks_.empty()) {
        delay(0, [this] { finish(); });
        return;
    }
    add<vz::Shade>({.anchor = {0, 0}, .z = -1}, size, vz::Color(0x0c0a28, 110));
    for (int side : {0, 1})
        speakers_[side] = add<Node>({.at = {side == 0 ? 210 : size.w - 210, 0}});
    box_ = add<vz::NinePatch>({.at = {size.w / 2, BOX_HEIGHT / 2 + 14}, .z = 2}, "ui/card",
                              Size{size.w - 120, BOX_HEIGHT});
    auto plate = box_->add<vz::NinePatch>({.at = {150, BOX_HEIGHT - 2}}, "ui/name", Size{200, 40});
    name_ = kit::label(*plate, {.at = plate->center()}, "", style::LABEL.sized(22));
    line_ = kit::label(*box_, {.at = {60, BOX_HEIGHT - 42}, .anchor = {0, 1}}, "",
                       style::PAPER.sized(25).wrapped(size.w - 240));
    kit::button(
        *this, {.at = {size.w - 80, size.h - 40}, .z = 3}, text(TEXT_SKIP), kit::ButtonKind::Small,
        [this] { finish(); }, 110);
    next();
}

void CGPanel::showSpeaker(const StoryTalk& talk)
{
    int side = talk.side == 2 ? 1 : 0;
    if (faces_[side] != talk.hero) {
        faces_[side] = talk.hero;
        speakers_[side]->removeChildren();
        auto hero = app.configUtils->getHeroInfoByEntry(talk.hero);
        auto bust = speakers_[side]->add<vz::Sprite>(
            {.at = {0, BOX_HEIGHT + 6}, .anchor = {.5f, 0}},
            fmt::format("image/configImage/halfIcon/{}.png", hero ? hero->head_icon_id() : talk.hero));
        float scale = bust->size.h > 0 ? 360 / bust->size.h : 1;
        bust->scale = {side == 1 ? -scale : scale, scale};
        speakers_[side]->opacity = 0;
        speakers_[side]->position.x = side == 0 ? 150 : size.w - 150;
        speakers_[side]->run(
            vz::spawn(vz::fadeIn(.2f), vz::moveTo({side == 0 ? 210 : size.w - 210, 0}, .25f, vz::Ease::SineOut)));
    }
    speakers_[side]->tint = vz::WHITE;
    speakers_[1 - side]->tint = AWAY;
}

/// Letters come one after the other; a line that nobody taps away goes by itself.
void CGPanel::next()
{
    if (next_ >= talks_.size())
        return finish();
    auto& talk = talks_[next_++];
    showSpeaker(talk);
    name_->setText(thingOf(talk.hero, TYPE_HERO).name);
    shown_ = talk.talk;
    auto count = static_cast<float>(vz::countLetters(shown_));
    line_->run(vz::tween(count * .04f,
                         [this, count](Node&, float part) {
                             line_->setText(std::string(vz::cutLetters(shown_, 0, static_cast<size_t>(part * count))));
                         }),
               WRITING);
    delay(
        count * .12f + 2.5f, [this] { next(); }, WAITING);
}

bool CGPanel::touched(const vz::Touch& touch)
{
    if (touch.phase != vz::Touch::Ended || !line_)
        return true;
    if (line_->isRunning(WRITING)) {
        line_->stop(WRITING);
        line_->setText(shown_);
    } else {
        next();
    }
    return true;
}

void CGPanel::finish()
{
    auto done = std::exchange(done_, nullptr);
    remove();
    if (done)
        done();
}

}
