#include "app/views/ladder/LadderPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/heads.h"
#include "table/heroes.pb.h"
#include "vz/Random.h"
#include "vz/Stage.h"

namespace ladder {

LadderPanel::LadderPanel() : Node(vz::Stage::get().size) {}

void LadderPanel::build()
{
    constexpr int64_t TEXT_SEEKING = 9085;
    auto card = [this](float x) {
        auto made = kit::panel(*this, {.at = {x, size.h / 2 + 30}}, {300, 360});
        return made;
    };
    float middle = size.w / 2, aside = 250;
    auto own = card(middle - aside);
    auto heroes = app.roleModel->getOrderHeroesData();
    if (!heroes.empty())
        own->add<Role>({.at = {150, 110}}, *heroes.front(), 1.4f);
    kit::label(*own, {.at = {150, 52}}, app.roleModel->getNickName(), style::LABEL.sized(24));
    kit::label(*this, {.at = {middle, size.h / 2 + 30}}, "VS", style::TITLE.sized(72));
    auto other = card(middle + aside);
    stranger_ = other->add<Node>({.at = {150, 200}, .anchor = {.5f, .5f}}, vz::Size{150, 150});
    kit::label(*other, {.at = {150, 52}}, text(TEXT_SEEKING) + "...", style::LABEL.sized(22));
    visible = false;
}

void LadderPanel::updateEnterAction()
{
    scale = {.9f, .9f};
    run(vz::scaleTo(1, .25f, vz::Ease::BackOut));
    faces_.stop();
    showNext();
}

void LadderPanel::showNext()
{
    if (!visible)
        return;
    auto rows = app.configUtils->getTable<table::HeroInfo>();
    auto place = vz::Random::get().between(0, static_cast<int64_t>(rows.size()) - 1);
    for (auto& row : rows)
        if (place-- == 0) {
            stranger_->removeChildren();
            stranger_->add<HeroIcon>({.at = stranger_->center()}, HeroIcon::Data{row.entry()}, 150);
        }
    faces_ = after(.3, [this] { showNext(); });
}

}
