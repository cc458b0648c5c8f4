#include "app/views/growth/AttrStyleType1.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/words.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/stage.h"
#include "message/hero.pb.h"
#include "vz/RichText.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace {

enum Text : int64_t {
    TEXT_ABILITY = 4069,
    TEXT_ROSE = 500000832,

    // parts of the headings
    TEXT_TO = 500000360,
    TEXT_GRADE_UNIT = 48256,
    TEXT_STARS = 996030,
    TEXT_TALENT = 4178,
    TEXT_EQUIPMENT = 4231,
    TEXT_STAR_ITEMS = 2703,
    TEXT_ARTIFACT = 4007,
    TEXT_GEM = 48576,
    TEXT_DRAGON_SOUL = 150098,
    TEXT_DRAGON_CRYSTAL = 49001,
    TEXT_SPIRIT = 48755,
    TEXT_JEWEL = 48757,
    TEXT_RAISED = 4006,
    TEXT_WORN = 46,
    TEXT_ACTIVATED = 8,
    TEXT_STAR_UP = 48092,
    TEXT_GRADE_UP = 48788,
};

constexpr float APPEARS = .08f;
constexpr float STAYS = 1;
constexpr float PITCH = 44;

/// A screen can hold back the notices, with `pause` or `close`. That ends with the next upgrade which the player should
/// learn of by a notice.
bool restartsNotices(int kind)
{
    switch (kind) { // most of these are shown by a panel instead
    case AttrStyleTYPE::HERO_TALENT_UP:
    case AttrStyleTYPE::HERO_ADVANCE_UP:
    case AttrStyleTYPE::HERO_FETTER_UP:
    case AttrStyleTYPE::HERO_TALENT_PY:
    case AttrStyleTYPE::EQUIP_QU_UP:
    case AttrStyleTYPE::EQUIP_JX: // an awakening
    case AttrStyleTYPE::ARTIFACT_LV_UP:
    case AttrStyleTYPE::ARTIFACT_SET:
    case AttrStyleTYPE::ARTIFACT_CHANGE:
    case AttrStyleTYPE::TEAM_SPELL_UPGRADE:
    case AttrStyleTYPE::DRAGON_SOUL_UPGRADE:
    case AttrStyleTYPE::DRAGON_CRYSTAL_UPGRADE:
    case AttrStyleTYPE::SPIRIT_UPGRADE:
        return false;
    }
    return true;
}

std::string partText(int64_t id)
{
    return text(id);
}
std::string partText(const std::string& words)
{
    return words;
}

/// Joins the parts of a heading. Each is the id of a text, or a string.
template<class... Parts>
std::string join(const Parts&... parts)
{
    return (partText(parts) + ...);
}

/// The heading, such as "強化25級" or "神器設定": texts, with the hero's values between them. Empty if the kind has
/// none.
std::string headingOf(int kind, int64_t position, const HeroModel* hero)
{
    using std::to_string;
    switch (kind) {
    case AttrStyleTYPE::HERO_LV_UP:
        return join(TEXT_TO, to_string(hero ? hero->level() : 1), WORD_LEVEL_UNIT);
    case AttrStyleTYPE::HERO_Ad_LV_UP:
        return join(TEXT_TO, to_string(hero ? hero->grade() : 0), TEXT_GRADE_UNIT);
    case AttrStyleTYPE::HERO_TALENT_UP:
        return join(TEXT_TALENT, TEXT_RAISED);
    case AttrStyleTYPE::HERO_STAR_UP:
        return join(to_string(hero ? hero->star() : 0), TEXT_STARS, to_string(hero ? hero->starLevel() : 0),
                    WORD_LEVEL_UNIT);
    case AttrStyleTYPE::HERO_STAR_PY:
        return join(TEXT_EQUIPMENT, TEXT_STAR_ITEMS);
    case AttrStyleTYPE::EQUIP_LV_UP: {
        auto equip = hero ? hero->getEquip(position) : nullptr;
        return equip ? join(WORD_STRENGTHEN, to_string(equip->level()), WORD_LEVEL_UNIT) : "";
    }
    case AttrStyleTYPE::ARTIFACT_CHANGED:
        return join(TEXT_ARTIFACT, TEXT_WORN);
    case AttrStyleTYPE::ARTIFACT_REFINE:
        return join(TEXT_ARTIFACT, WORD_REFINE);
    case AttrStyleTYPE::ARTIFACT_FUSHI:
        return join(TEXT_GEM, WORD_SET_IN);
    case AttrStyleTYPE::DRAGON_SOUL_ACTIVATE:
        return join(TEXT_DRAGON_SOUL, TEXT_ACTIVATED);
    case AttrStyleTYPE::DRAGON_CRYSTAL_LV_UP:
        return join(TEXT_DRAGON_CRYSTAL, WORD_LEVEL_UP);
    case AttrStyleTYPE::DRAGON_CRYSTAL_STAR_UP:
        return join(TEXT_DRAGON_CRYSTAL, TEXT_STAR_UP);
    case AttrStyleTYPE::SPIRIT_LV_UP:
        return join(TEXT_SPIRIT, WORD_LEVEL_UP);
    case AttrStyleTYPE::SPIRIT_JEWEL_EQUIP:
        return join(TEXT_JEWEL, WORD_SET_IN);
    case AttrStyleTYPE::SPIRIT_JEWEL_LV_UP:
        return join(TEXT_JEWEL, WORD_LEVEL_UP);
    case AttrStyleTYPE::SPIRIT_JEWEL_UPGRADE:
        return join(TEXT_JEWEL, TEXT_GRADE_UP);
    }
    return "";
}

vz::Ptr<vz::Node> ribbon(float height)
{
    auto line = vz::make<vz::NinePatch>("ui/ribbon_toast", vz::Size{380, height});
    // A second one, so that text behind doesn't shine through
    line->add<vz::NinePatch>({.at = line->center(), .z = -1}, "ui/ribbon_toast", line->size);
    return line;
}

vz::Ptr<vz::Node> lineOf(const std::string& title, const std::string& value, float size)
{
    auto line = ribbon(size * 1.9f);
    auto name = kit::label(*line, {.at = {0, line->size.h / 2}, .anchor = {0, .5f}}, title, style::LABEL.sized(size));
    auto gain = kit::label(*line, {.at = {0, line->size.h / 2}, .anchor = {0, .5f}}, value,
                           style::LABEL.sized(size).colored(colors::GREEN4));
    name->position.x = (line->size.w - name->size.w - gain->size.w - 10) / 2;
    gain->position.x = name->position.x + name->size.w + 10;
    return line;
}

}

AttrStyleType1::AttrStyleType1(vz::Node* over) : over_(over)
{
    listen(app.events, GROWTH_REQUESTED, [this](const GrowthStep& step) { setType(step.kind, step.position); });
}

void AttrStyleType1::setType(int kind, int64_t position)
{
    kind_ = kind;
    position_ = position;
    heading_.clear();
}

/// After an upgrade: makes the heading from its kind and the improved hero, and lets notices appear again.
void AttrStyleType1::setHeroInfo(const HeroModel* hero)
{
    if (kind_ == 0) // no upgrade was requested
        return;
    heading_ = headingOf(kind_, position_, hero);
    if (restartsNotices(kind_)) // if a screen has held them back
        isPaused_ = isClosed_ = false;
    kind_ = 0;
}

/// A new notice replaces the one on the screen, as soon as that has faded out. During a pause, notices are collected
/// for `start`; after `close` they are dropped.
void AttrStyleType1::show(const AttrNotice& notice)
{
    if (isClosed_)
        return;
    if (!isPaused_ && linesLeft_ == 0)
        return showNotice(notice);
    fadeOutLines();
    waiting_.push_back(notice);
}

void AttrStyleType1::showUpgrade(int kind, const AttrNotice& notice)
{
    setType(kind);
    setHeroInfo();
    show(notice);
}

vz::Vec2 AttrStyleType1::middle() const
{
    if (!over_)
        return vz::Stage::get().center();
    // Low enough to leave a hero's face free.
    return app.scene->getLayerTop()->fromScreen(over_->onScreen({over_->size.w / 2, over_->size.h * .29f}));
}

/// From top to bottom: a heading, the attributes that have changed, and other texts. Without a title of its own, the
/// notice gets the heading of the upgrade.
static std::vector<vz::Ptr<vz::Node>> linesOf(const AttrNotice& notice, const std::string& heading)
{
    constexpr float LARGE = 30, SMALL = 22; // letters
    std::vector<vz::Ptr<vz::Node>> lines;
    if (!notice.title.empty())
        lines.push_back(lineOf(notice.title, notice.value, LARGE));
    else if (!heading.empty())
        lines.push_back(lineOf(heading, text(WORD_SUCCESS), LARGE));
    else
        lines.push_back(lineOf(text(TEXT_ABILITY), text(TEXT_ROSE), LARGE));
    for (auto& each : notice.list)
        lines.push_back(lineOf(each.title, each.valueText(), SMALL));
    for (auto& each : notice.content) {
        auto line = ribbon(42);
        if (each.isRichText)
            line->add<vz::RichText>({.at = line->center(), .anchor = {.5f, .5f}}, vz::RichText::UNWRAPPED,
                                    style::LABEL.sized(SMALL))
                ->setText(each.showStr);
        else
            kit::label(*line, {.at = line->center()}, each.showStr, style::LABEL.sized(SMALL));
        lines.push_back(line);
    }
    return lines;
}

/// The lines appear together, stay for a second, and fade.
void AttrStyleType1::showNotice(const AttrNotice& notice)
{
    auto lines = linesOf(notice, heading_);
    lines_.clear();
    linesLeft_ = lines.size();
    auto middle = this->middle();
    float zoom = over_ ? designScale(vz::Stage::get().size.w) : 1; // like the hero's window
    // The heading and the attributes stand around the middle. Other texts hang below and don't move them.
    constexpr float HEADING = 80, TO_FIRST_ATTRIBUTE = 52;
    float height = PITCH * static_cast<float>(notice.list.size()) + HEADING;
    float y = middle.y + zoom * height / 2;
    for (size_t i = 0; i < lines.size(); i++) {
        auto& line = lines[i];
        app.scene->getLayerTop()->add({.at = {middle.x, y}, .anchor = {.5f, .5f}, .scale = .5f}, line);
        y -= zoom * (i == 0 ? TO_FIRST_ATTRIBUTE : PITCH);
        line->opacity = 0;
        line->run(seq(vz::spawn(vz::scaleTo(zoom, APPEARS), vz::fadeIn(APPEARS)), vz::wait(STAYS),
                      vz::spawn(vz::scaleTo(.5f, APPEARS), vz::fadeOut(APPEARS)), vz::call([this, owner = ownerRef()] {
                          if (!owner.expired())
                              onLineFaded();
                      }),
                      vz::removeSelf()));
        lines_.push_back(line);
    }
}

void AttrStyleType1::fadeOutLines()
{
    for (auto& line : std::exchange(lines_, {})) {
        if (!line)
            continue;
        line->stopActions();
        line->run(seq(vz::spawn(vz::scaleTo(.5f, APPEARS), vz::fadeOut(APPEARS)), vz::call([this, owner = ownerRef()] {
                          if (!owner.expired())
                              onLineFaded();
                      }),
                      vz::removeSelf()));
    }
}

/// When the last line has gone, the next waiting notice is shown. The newest comes first, because it is about what the
/// player has just done; the older ones follow.
void AttrStyleType1::onLineFaded()
{
    if (--linesLeft_ > 0)
        return;
    app.events.dispatch(HERO_SHOW_ADD_ABILITY); // now the heroes' screen counts up the power
    if (waiting_.empty() || isPaused_)
        return;
    auto next = waiting_.back();
    waiting_.pop_back();
    show(next);
}

/// Adds a line's number to the sum for the same attribute. Lines without a number are left out.
static void addToSums(std::vector<AttrLine>& sums, const AttrLine& line)
{
    auto number = std::get_if<double>(&line.value);
    if (!number)
        return;
    auto same = std::ranges::find(sums, line.title, &AttrLine::title);
    if (same == sums.end())
        sums.push_back(line);
    else
        same->value = std::get<double>(same->value) + *number;
}

/// Shows the newest heading with the sum of all notices that were collected.
void AttrStyleType1::start()
{
    isPaused_ = isClosed_ = false;
    if (waiting_.empty())
        return;
    AttrNotice sum = waiting_.back();
    sum.list.clear();
    std::string sign;
    for (auto& notice : std::exchange(waiting_, {}))
        for (auto& line : notice.list) {
            sign = line.flag;
            addToSums(sum.list, line);
        }
    for (auto& line : sum.list)
        line.flag = sign; // one sign for all lines: the attributes all rise or all fall
    show(sum);
}
