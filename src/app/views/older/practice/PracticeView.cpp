#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/practice.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/requestNowAndAfterReconnect.h"
#include "app/views/heroes/HeroView.h"
#include "app/views/older/OlderScreen.h"
#include "app/views/older/practice/FightingSpiritPanel.h"
#include "app/views/older/practice/RunePanel.h"
#include "app/views/older/practice/SpellPanel.h"
#include "app/views/older/practice/TrainPanel.h"

namespace practice {

enum Text : int64_t { TEXT_TRAINING = 992002, TEXT_SPELLS, TEXT_SPIRIT, TEXT_KEEP_TRAINING = 4142 };

/// The hero's screen with other tabs.
class PracticeView : public heroes::HeroView
{
public:
    using HeroView::HeroView;
    void build() override
    {
        HeroView::build();
        requestNowAndAfterReconnect(*this, [this] { model_->practiceQueryReq(); });
    }

private:
    std::vector<Page> functionPages() override
    {
        return {page<RunePanel>(WORD_RUNES), page<TrainPanel>(TEXT_TRAINING), page<SpellPanel>(TEXT_SPELLS),
                page<FightingSpiritPanel>(TEXT_SPIRIT)};
    }

    /// A tab of the hero's screen. When the player turns to it, he is asked about an undecided training.
    template<class Panel>
    Page page(int64_t title)
    {
        constexpr int64_t ALWAYS_OPEN = 0; // no function has to be unlocked
        return {.title = title,
                .function = ALWAYS_OPEN,
                .hasDot = [](HeroModel&) { return false; },
                .make =
                    [this, make = panel<Panel>()] {
                        askAboutTraining();
                        return make();
                    }};
    }

    /// Before the player does something else, asks whether to keep the result of the last training.
    void askAboutTraining()
    {
        int64_t hero = model_->getPendingHero();
        if (!hero)
            return;
        auto decide = [model = model_, hero](BaseDialog::Answer keeps) {
            model->heroTrainConfirmReq(hero, keeps == true);
        };
        vz::make<BaseConfirmDialog>(ConfirmDialogData{.alertTxt = text(TEXT_KEEP_TRAINING), .closeHandle = decide})
            ->open()
            .setOutClose(false); // neither the cross nor a tap outside closes it: the player has to answer
    }
};

static const vz::RegisterScreen<PracticeView> registration{PRACTICE_VIEW};
static const OlderScreen older{"符、培養、技能、鬥魂", [] { app.scene->pushView(PRACTICE_VIEW, {}); }};

}
