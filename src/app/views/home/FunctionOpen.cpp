#include "app/views/home/FunctionOpen.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/sounds.h"
#include "vz/Effect.h"
#include "vz/Stage.h"

namespace home {

static size_t openCardCount()
{
    return static_cast<size_t>(std::ranges::count_if(app.scene->getLayerPop()->children(), [](auto& node) {
        return dynamic_cast<FunctionOpen*>(node.get()) != nullptr;
    }));
}

FunctionOpen* FunctionOpen::functionOpenJudge(const table::Function& function)
{
    if (function.notice_level() == 0) // opens without an announcement
        return nullptr;
    return app.scene->getLayerPop()->add<FunctionOpen>({.anchor = {0, 0}, .z = 100000}, function);
}

bool FunctionOpen::isShown()
{
    return openCardCount() > 0;
}

/// How far above the middle of the screen the newest card stands. Several can be open at once: the first stands in the
/// middle, the next two above it, the next two below it.
static float heightOfNewestCard()
{
    constexpr float STEP = 96;
    constexpr float PLACES[] = {0, 1, 2, -1, -2};
    size_t others = openCardCount() - 1; // the newest one is counted, too
    return STEP * PLACES[others % std::size(PLACES)];
}

void FunctionOpen::build()
{
    constexpr int64_t TEXT_NEW = 2652;
    constexpr float SHOWN = 47 / 30.f; // seconds
    constexpr vz::Size CARD{500, 90};
    size = vz::Stage::get().size; // covers everything, to take all touches
    touchable = true;
    onBackKey(*this, [] {}); // the back key does nothing: the card closes by itself
    auto card = add<vz::NinePatch>({.at = center() + vz::Vec2{0, heightOfNewestCard()}}, "ui/ribbon_toast", CARD);
    card->add<vz::Effect>({.at = {100, CARD.h / 2}, .z = 2}, "effects/new_function/skeleton")->playAndRemove();
    card->add<vz::Sprite>({.at = {100, CARD.h / 2}, .z = 1},
                          fmt::format("image/configImage/functionIcon/{}.png", function_.icon()))
        ->size = {72, 72};
    kit::label(*card, {.at = {160, 60}, .anchor = {0, .5f}}, text(TEXT_NEW), style::TITLE.sized(26));
    kit::label(*card, {.at = {160, 28}, .anchor = {0, .5f}}, text(function_.name()), style::LABEL.sized(20));
    vz::playButtonSound(UI_EFFECT_MUSIC::UI_NEWPALY);
    card->opacity = 0;
    card->scale = {.72f, .72f};
    card->run(vz::seq(vz::spawn(vz::fadeIn(.1f), vz::scaleTo(1, .1f)), vz::wait(SHOWN), vz::scaleTo(1.2f, .05f),
                      vz::scaleTo(0, .15f), vz::call([this] { close(); })));
}

void FunctionOpen::close()
{
    auto call = std::exchange(closeCall_, nullptr);
    int64_t entry = function_.entry();
    remove();
    // The home screen moves the icon to its place, then calls `call`.
    app.events.dispatch(FUNCTION_OPEN_ACTION, {entry, [call] {
                                                   if (call)
                                                       call();
                                               }});
}

}
