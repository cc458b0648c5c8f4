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

enum Text : int64_t { TEXT_ABILITY = 4069, TEXT_ROSE = 500000832 };

constexpr float APPEARS = .08f;
constexpr float STAYS = 1;
constexpr float PITCH = 44;

/// Whether the next upgrade of this kind shows notices again after `pause` or `close`.
bool restartsNotices(int kind)
{
    switch (kind) {
    case AttrStyleTYPE::HERO_TALENT_UP:
    case AttrStyleTYPE::HERO_ADVANCE_UP:
    case AttrStyleTYPE::HERO_FETTER_UP:
    case AttrStyleTYPE::HERO_TALENT_PY:
    case AttrStyleTYPE::EQUIP_QU_UP:
    case AttrStyleTYPE::EQUIP_JX:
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

/// The heading, such as "強化25級" or "神器設置": texts with the hero's values between them.
std::string headingOf(int kind, int64_t position, const HeroModel* hero)
{
    auto join = [](auto... parts) {
        auto toText = [](auto each) {
            if constexpr (std::is_same_v<decltype(each), int>)
                return text(each);
            else
                return std::to_string(each);
        };
        return (toText(parts) + ...);
    };
    int64_t level = hero ? hero->level() : 1, grade = hero ? hero->grade() : 0, star = hero ? hero->star() : 0,
            step = hero ? hero->starLevel() : 0;
    switch (kind) {
    case AttrStyleTYPE::HERO_LV_UP:
        return join(500000360, level, 45);
    case AttrStyleTYPE::HERO_Ad_LV_UP:
        return join(500000360, grade, 48256);
    case AttrStyleTYPE::HERO_TALENT_UP:
        return join(4178, 4006);
    case AttrStyleTYPE::HERO_STAR_UP:
        return join(star, 996030, step, 45);
    case AttrStyleTYPE::HERO_STAR_PY:
        return join(4231, 2703);
    case AttrStyleTYPE::EQUIP_LV_UP: {
        auto equip = hero ? hero->getEquip(position) : nullptr;
        return equip ? join(9, equip->level(), 45) : "";
    }
    case AttrStyleTYPE::ARTIFACT_CHANGED:
        return join(4007, 46);
    case AttrStyleTYPE::ARTIFACT_REFINE:
        return join(4007, 990126);
    case AttrStyleTYPE::ARTIFACT_FUSHI:
        return join(48576, 4147);
    case AttrStyleTYPE::DRAGON_SOUL_ACTIVATE:
        return join(150098, 8);
    case AttrStyleTYPE::DRAGON_CRYSTAL_LV_UP:
        return join(49001, 4002);
    case AttrStyleTYPE::DRAGON_CRYSTAL_STAR_UP:
        return join(49001, 48092);
    case AttrStyleTYPE::SPIRIT_LV_UP:
        return join(48755, 4002);
    case AttrStyleTYPE::SPIRIT_JEWEL_EQUIP:
        return join(48757, 4147);
    case AttrStyleTYPE::SPIRIT_JEWEL_LV_UP:
        return join(48757, 4002);
    case AttrStyleTYPE::SPIRIT_JEWEL_UPGRADE:
        return join(48757, 48788);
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

void AttrStyleType1::setHeroInfo(const HeroModel* hero)
{
    if (kind_ == 0)
        return;
    heading_ = headingOf(kind_, position_, hero);
    if (restartsNotices(kind_))
        isPaused_ = isStopped_ = false;
    kind_ = 0;
}

void AttrStyleType1::show(const AttrNotice& notice)
{
    if (isStopped_)
        return;
    if (!isPaused_ && left_ == 0)
        return showNotice(notice);
    fadeOutLines();
    waiting_.push_back(notice);
}

vz::Vec2 AttrStyleType1::middle() const
{
    if (!over_)
        return vz::Stage::get().center();
    // Low enough to leave a hero's face free.
    return app.scene->getLayerTop()->fromScreen(over_->onScreen({over_->size.w / 2, over_->size.h * .29f}));
}

void AttrStyleType1::showNotice(const AttrNotice& notice)
{
    bool isNamed = !notice.title.empty() || !heading_.empty();
    auto title = !notice.title.empty() ? notice.title : isNamed ? heading_ : text(TEXT_ABILITY);
    auto value = !notice.title.empty() ? notice.value : text(isNamed ? WORD_SUCCESS : TEXT_ROSE);

    std::vector<vz::Ptr<vz::Node>> lines{lineOf(title, value, 30)};
    for (auto& each : notice.list)
        lines.push_back(lineOf(each.title, each.valueText(), 22));
    for (auto& each : notice.content) {
        auto line = ribbon(42);
        if (each.isRichText)
            line->add<vz::RichText>({.at = line->center(), .anchor = {.5f, .5f}}, 0.f, style::LABEL.sized(22))
                ->setText(each.showStr);
        else
            kit::label(*line, {.at = line->center()}, each.showStr, style::LABEL.sized(22));
        lines.push_back(line);
    }

    lines_.clear();
    left_ = lines.size();
    auto middle = this->middle();
    float zoom = over_ ? designScale(vz::Stage::get().size.w) : 1; // like the hero's window
    float y = middle.y + zoom * (PITCH * static_cast<float>(notice.list.size()) + 80) / 2;
    for (size_t i = 0; i < lines.size(); i++) {
        auto& line = lines[i];
        app.scene->getLayerTop()->add({.at = {middle.x, y}, .anchor = {.5f, .5f}, .scale = .5f}, line);
        y -= zoom * (i == 0 ? 52 : PITCH);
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

void AttrStyleType1::onLineFaded()
{
    if (--left_ > 0)
        return;
    app.events.dispatch(HERO_SHOW_ADD_ABILITY);
    if (waiting_.empty() || isPaused_)
        return;
    auto next = waiting_.back();
    waiting_.pop_back();
    show(next);
}

/// Shows the newest heading with the sum of all notices that were collected.
void AttrStyleType1::start()
{
    isPaused_ = isStopped_ = false;
    if (waiting_.empty())
        return;
    AttrNotice sum = waiting_.back();
    sum.list.clear();
    std::string sign;
    for (auto& notice : std::exchange(waiting_, {}))
        for (auto& line : notice.list) {
            sign = line.flag;
            auto number = std::get_if<double>(&line.value);
            if (!number)
                continue;
            auto same = std::ranges::find(sum.list, line.title, &AttrLine::title);
            if (same == sum.list.end())
                sum.list.push_back(line);
            else
                same->value = std::get<double>(same->value) + *number;
        }
    for (auto& line : sum.list)
        line.flag = sign; // one sign for all lines: the attributes all rise or all fall
    show(sum);
}
