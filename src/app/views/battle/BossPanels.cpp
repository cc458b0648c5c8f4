#include "app/views/battle/BossPanels.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/backkey.h"
#include "app/views/common/Celebration.h"
#include "table/heroes.pb.h"
#include "vz/Audio.h"
#include "vz/Stage.h"

namespace battle {

using vz::Size;
using vz::Vec2;

void DangerPanel::build()
{
    constexpr float HEIGHT = 132, IN = .18f, BEAT = .22f;
    float width = vz::Stage::get().size.w;
    auto band = add<Node>({.anchor = {0, .5f}}, Size{width, HEIGHT});
    band->add<vz::Sprite>({.at = band->center()}, "ui/danger_band")->size = band->size;
    constexpr float RUNS = 130, SECONDS = 2 * IN + 4 * BEAT;
    for (auto [edge, way] : {std::pair(0.f, RUNS), std::pair(HEIGHT, -RUNS)})
        band->add<vz::Sprite>({.at = {width / 2 - way / 2, edge}}, "ui/danger_tape")
            ->run(vz::moveBy({way, 0}, SECONDS));
    band->scale.y = 0;
    band->run(vz::scaleTo(1, IN, vz::Ease::BackOut));
    constexpr const char* WORD_STRIKES = "137";
    vz::Audio::get().play(WORD_STRIKES);
    auto word = add<vz::Sprite>({.at = {width / 2, 0}, .z = 1}, "word/danger");
    word->run(vz::seq(vz::wait(IN), vz::scaleTo(1.12f, BEAT), vz::scaleTo(1, BEAT), vz::scaleTo(1.12f, BEAT),
                      vz::scaleTo(1, BEAT), vz::fadeOut(IN)));
    run(vz::seq(vz::wait(SECONDS), vz::call([this] {
                    auto done = std::move(done_);
                    remove();
                    done();
                })));
}

BossInfoPanel::BossInfoPanel(int64_t hero, std::function<void()> closed)
    : Node(vz::Stage::get().size), hero_(hero), closed_(std::move(closed))
{
    anchor = {.5f, .5f};
    touchable = true;
}

void BossInfoPanel::build()
{
    constexpr Size CARD{620, 330};
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -1}, size, vz::Color(0x0c0a28, 176));
    auto row = app.configUtils->getHeroInfoByEntry(hero_);
    if (!row)
        return;
    auto card = kit::panel(*this, {.at = center() + Vec2{0, 20}}, CARD);
    auto window = card->add<Node>({.at = {24, 24}, .anchor = {0, 0}}, Size{220, CARD.h - 48});
    window->clips = true;
    window
        ->add<vz::Sprite>({.at = window->center()},
                          fmt::format("ui/card_ground_{}", std::clamp<int64_t>(row->quality(), 1, 6)))
        ->size = window->size;
    auto portrait = window->add<vz::Sprite>({.at = {window->size.w / 2, window->size.h}, .anchor = {.5f, 1}},
                                            fmt::format("image/configImage/halfIcon/{}", row->head_icon_id()));
    float zoom = window->size.h / std::max(portrait->pictureSize().h, 1.f);
    portrait->scale = {zoom, zoom};

    float left = 268, width = CARD.w - left - 30;
    kit::label(*card, {.at = {left, CARD.h - 62}, .anchor = {0, .5f}}, text(row->name()), style::TITLE.sized(30))
        ->shrinkTo(width, 18);
    if (auto job = row->vocation_id(); job >= 1 && job <= 5)
        card->add<vz::Sprite>({.at = {CARD.w - 52, CARD.h - 62}}, fmt::format("ui/card_job_{}", job))->size = {44, 44};
    auto ground = kit::card(*card, {.at = {left, 30}, .anchor = {0, 0}}, Size{width, CARD.h - 130});
    kit::label(*ground, {.at = {16, ground->size.h - 14}, .anchor = {0, 1}}, text(row->introduction()),
               style::PAPER.sized(20).wrapped(width - 32).aligned(vz::Align::Left));
    showTapHint(*this, {size.w / 2, size.h / 2 - CARD.h / 2 - 6});
    onBackKey(*this, [this] { touched({.phase = vz::Touch::Ended}); });
}

bool BossInfoPanel::touched(const vz::Touch& touch)
{
    if (touch.phase == vz::Touch::Ended && touch.isTap() && closed_) {
        auto closed = std::exchange(closed_, nullptr);
        remove();
        closed();
    }
    return true;
}

}
