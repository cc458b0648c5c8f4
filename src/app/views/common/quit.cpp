#include "app/views/common/quit.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/VantorSdk.h"
#include "app/manager/constants/words.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/lines.h"
#include "vz/Stage.h"

namespace {

constexpr int64_t TEXT_QUIT = 14008;

/// Lies above everything, even the tutorial.
class BackDialog : public LayerDialog
{
public:
    BackDialog() : LayerDialog(text(WORD_HINT), {520, 330}) {}

    void build() override
    {
        LayerDialog::build();
        float middle = bg->size.w / 2;
        auto card = kit::card(*bg, {.at = {middle, 190}}, {bg->size.w - 52, 180});
        balanceLines(*kit::label(*card, {.at = card->center()}, text(TEXT_QUIT),
                                 style::PAPER.sized(22).wrapped(card->size.w - 60).aligned(vz::Align::Center)));
        kit::button(
            *bg, {.at = {middle - 106, 54}}, text(WORD_CANCEL), kit::ButtonKind::Blue, [this] { close(); }, 184);
        kit::button(
            *bg, {.at = {middle + 106, 54}}, text(WORD_OK), kit::ButtonKind::Yellow, [] { app.quit(); }, 184);
    }
};

vz::Ref<BackDialog> asked;

}

bool closeQuitQuestion()
{
    if (!asked)
        return false;
    asked->close();
    return true;
}

void askToQuit()
{
    if (app.vantorsdk->exitGame()) // it asks the player itself
        return;
    auto dialog = vz::make<BackDialog>();
    dialog->open(vz::Stage::get().root.get());
    dialog->z = ABOVE_ALL;
    asked = dialog;
}
