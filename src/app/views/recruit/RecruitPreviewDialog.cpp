#include "app/views/recruit/RecruitPreviewDialog.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/heads.h"
#include "table/heroes.pb.h"
#include "vz/ScrollView.h"

namespace recruit {

using vz::Size;
using vz::Vec2;

namespace {

constexpr int64_t TEXT_HEROES = 2585;
constexpr Size WINDOW{780, 556};
constexpr size_t IN_A_ROW = 5;
constexpr float COLUMN = 130, ROW = 160, TITLE = 66;

vz::TextStyle nameStyle(int64_t quality)
{
    return style::LABEL.sized(17).colored(style::quality(static_cast<int>(quality)));
}

}

RecruitPreviewDialog::RecruitPreviewDialog(std::string title, std::vector<int64_t> heroes)
    : LayerDialog(std::move(title), WINDOW), heroes_(std::move(heroes))
{}

float RecruitPreviewDialog::Group::height() const
{
    return ROW * static_cast<float>((heroes.size() + IN_A_ROW - 1) / IN_A_ROW) + TITLE;
}

/// Adds one group per frame, so that the dialog opens at once.
void RecruitPreviewDialog::build()
{
    LayerDialog::build();
    sortClassHeros();
    Size view{WINDOW.w - 64, WINDOW.h - 96};
    list_ = bg->add<vz::ScrollView>({.at = {32, 32}, .anchor = {0, 0}}, view);
    float height = 0;
    for (auto& group : groups_)
        height += group.height();
    top_ = std::max(height, view.h) + 20;
    list_->setContentSize({view.w, top_});
    everyFrame([this, next = size_t{0}](float) mutable {
        if (next < groups_.size())
            createOneClassHero(groups_[next++]);
        else
            everyFrame({}); // all are shown
    });
}

/// A group for each quality, the best first.
void RecruitPreviewDialog::sortClassHeros()
{
    std::map<int64_t, std::vector<int64_t>, std::greater<>> byQuality;
    for (int64_t hero : heroes_)
        if (auto row = app.configUtils->getHeroInfoByEntry(hero))
            byQuality[row->quality()].push_back(hero);
    for (auto& [quality, heroes] : byQuality) {
        std::ranges::stable_sort(heroes, {},
                                 [](int64_t hero) { return app.configUtils->getHeroInfoByEntry(hero)->vocation_id(); });
        groups_.push_back({quality, heroes});
    }
}

/// Where the hero with this index stands, from the upper middle of its group. The first row is centred, and the others
/// begin below its first hero.
static Vec2 placeInRows(size_t index, size_t count)
{
    auto column = static_cast<float>(index % IN_A_ROW), row = static_cast<float>(index / IN_A_ROW);
    auto columns = static_cast<float>(std::min(count, IN_A_ROW));
    return {COLUMN * (column + .5f - columns / 2), -ROW * row - 56};
}

/// A title, and the heroes below it in rows.
void RecruitPreviewDialog::createOneClassHero(const Group& group)
{
    auto& content = *list_->content();
    float middle = content.size.w / 2;
    constexpr float OPACITY = .8f;
    auto line = kit::field(content, {.at = {middle, top_ - TITLE / 2}}, {260, 40}, OPACITY);
    kit::label(*line, {.at = line->center()}, text(TEXT_HEROES), nameStyle(group.quality).sized(21));
    for (size_t i = 0; i < group.heroes.size(); i++) {
        Vec2 at = Vec2{middle, top_ - TITLE} + placeInRows(i, group.heroes.size());
        int64_t hero = group.heroes[i];
        auto& row = *app.configUtils->getHeroInfoByEntry(hero);
        auto icon = content.add<HeroIcon>({.at = at}, HeroIcon::Data{.entry = hero}, 99.f);
        icon->showHeroInfoTip();
        if (app.role().getHeroByHeroEntry(hero))
            icon->add<vz::Sprite>({.at = {84, 16}, .z = 6}, "ui/row_check_done")->size = {38, 38};
        auto name = kit::label(content, {.at = at + Vec2{14, -66}}, text(row.name()), nameStyle(group.quality));
        name->shrinkTo(COLUMN - 34, 11);
        if (int64_t job = row.vocation_id(); job >= ATTACK_HERO && job <= ASSISTANT_HERO)
            content
                .add<vz::Sprite>({.at = name->position - Vec2{name->size.w / 2 + 16, 0}},
                                 fmt::format("ui/card_job_{}", job))
                ->size = {28, 28};
    }
    top_ -= group.height();
}

}
