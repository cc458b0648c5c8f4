#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/common.h"
#include "app/views/common/BaseDialog.h"
#include "app/views/common/kit.h"
#include "app/views/common/lines.h"

namespace {

class TipsDialog : public BaseDialog
{
public:
    explicit TipsDialog(Tips tips) : BaseDialog({520, 385}), tips_(std::move(tips)) {}

    void build() override
    {
        BaseDialog::build();
        kit::panel(*this, {.at = center(), .z = -2}, size);
        kit::title(*this, {.at = {size.w / 2, size.h - 40}, .anchor = {.5f, 0}, .scale = .94f}, text(WORD_HINT));
        auto card = kit::card(*this, {.at = {size.w / 2, 208}, .z = -1}, {size.w - 64, 250});
        balanceLines(*kit::label(*card, {.at = card->center()}, tips_.text,
                                 style::PAPER.sized(24).wrapped(card->size.w - 50).aligned(vz::Align::Center)));
        kit::button(*this, {.at = {size.w / 2, 50}}, text(WORD_OK), kit::ButtonKind::Yellow, [this] { close(); });

        int priority = tips_.priority;
        if (auto open = tips_.isOnTop ? app.dialogs->getDialogOpened() : nullptr) // this dialog must lie above that one
            priority = std::max(priority, open->getPriority() + 1);
        setPriority(priority);
        setClosedCallback([closed = tips_.closed](Answer) {
            if (closed)
                closed();
        });
    }

private:
    Tips tips_;
};

const vz::RegisterScreen<TipsDialog> registration{TIPS_DIALOG};
}
