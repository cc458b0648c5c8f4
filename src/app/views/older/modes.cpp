#include "app/config/functionName.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/functions.h"
#include "app/models/RoleBase.h"
#include "app/models/home/Door.h"
#include "app/models/older/TempleModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/modes/ModeCard.h"
#include "app/views/older/OlderScreen.h"
#include "table/functions.pb.h"

// The older hubs of the game's modes.

namespace modes {

using vz::Size;
using vz::Vec2;

namespace {

constexpr vz::Screen<> FOUR_WAYS{"ChallengeView"}, FIGHT_TEAM{"FightTeamView"};

/// From the upper left to the lower right.
constexpr int64_t QUARTERS[] = {FUNCTION_PAGODA, FUNCTION_DAILY_TRAIN, FUNCTION_BOUNTY, FUNCTION_EVIL_PALACE};

/// Which of the four modes lies at a point, as seen from the picture's middle. Two slanted edges that cross there
/// divide the picture. Exactly on an edge there is none: 0.
int64_t functionAt(Vec2 fromMiddle)
{
    constexpr float FALL = .0874887f, LEAN = .3249197f; // tangents of 5 and 18 degrees, by which the edges are slanted
    float above = fromMiddle.y + fromMiddle.x * FALL, right = fromMiddle.x - fromMiddle.y * LEAN;
    if (above == 0 || right == 0)
        return 0;
    return QUARTERS[(above > 0 ? 0 : 2) + (right > 0 ? 1 : 0)];
}

void openMode(int64_t function)
{
    if (function != FUNCTION_EVIL_PALACE) // the older temple, which has no door
        Door::open(function);
    else if (app.role().conditionsTest(function))
        TempleModel::enter();
}

}

/// A picture with four modes.
class ChallengeView : public BaseView
{
public:
    void build() override;
    bool touched(const vz::Touch& touch) override;

private:
    void showBack();
};

static const vz::RegisterScreen<ChallengeView> waysRegistration{FOUR_WAYS};
static const OlderScreen ways{"四種試煉", [] { app.scene->pushView(FOUR_WAYS); }};

void ChallengeView::build()
{
    constexpr float WIDTH = 1280; // of the picture
    auto page =
        add<vz::Effect>({.at = center(), .scale = std::max(1.f, size.w / WIDTH)}, "effects/effect_fightpage/skeleton");
    page->play("page_start", vz::ONCE, [page] { page->play("page", vz::LOOPS); });
    constexpr Vec2 NAMES[] = {{-300, 44}, {330, -4}, {-330, -290}, {260, -290}};
    for (int i = 0; i < 4; i++) {
        auto plate = add<vz::NinePatch>({.at = center() + NAMES[i], .z = 1}, "ui/name", Size{220, 46});
        kit::label(*plate, {.at = plate->center()}, functionName(QUARTERS[i]), style::TITLE.sized(27));
    }
    showBack();
}

void ChallengeView::showBack()
{
    constexpr Size CORNER{120, 70};
    auto back = add<vz::Button>({.at = {size.w - CORNER.w / 2, size.h - CORNER.h / 2}, .z = 2},
                                vz::Button::Options{.picture = "", .size = CORNER, .sound = "CLOSE"});
    auto round = back->face()->add<vz::Sprite>({.at = {CORNER.w - 33, CORNER.h - 31}}, "ui/round");
    round->size = {62, 62};
    round->add<vz::Sprite>({.at = {31, 31}}, "ui/arrow")->scale = {-.56f, .56f};
    back->onClick = [this] { pop(); };
    onBackKey(*back, back->onClick);
}

bool ChallengeView::touched(const vz::Touch& touch)
{
    if (touch.phase == vz::Touch::Began)
        if (int64_t function = functionAt(fromScreen(touch.at) - center()))
            openMode(function);
    return true;
}

/// The features that strengthen a team. Their cards slide in from the right.
class FightTeamView : public BaseView
{
public:
    void build() override;
    void onFocus() override;

private:
    std::vector<ModeCard*> cards_;
};

static const vz::RegisterScreen<FightTeamView> teamRegistration{FIGHT_TEAM};
static const OlderScreen team{"並肩作戰", [] { app.scene->pushView(FIGHT_TEAM); }};

void FightTeamView::build()
{
    constexpr int64_t TEXT_TITLE = 48497;
    const Size CARD{std::min(330.f, size.w / 3 - 16), 470};
    showBg("ui/bg_plain");
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_TITLE), .hideBg = true}));
    for (auto& mode :
         {Mode{FUNCTION_TAlENT, "bg_talent"}, {FUNCTION_FETTER, "bg_library"}, {FUNCTION_HERO, "bg_roster"}}) {
        auto place = static_cast<float>(cards_.size() + 1);
        Vec2 home{size.w * (place - .5f) / 3, (size.h - 90) / 2};
        auto card = add<ModeCard>({.at = {size.w + CARD.w, home.y}, .anchor = {.5f, .5f}}, mode, CARD);
        card->onTap = [function = mode.function] { Door::open(function); };
        card->run(seq(vz::wait(.1f * place), vz::moveTo(home, .3f - .05f * place), vz::scaleTo(1.05f, .1f),
                      vz::scaleTo(1, .1f)));
        cards_.push_back(card);
    }
}

void FightTeamView::onFocus()
{
    for (auto card : cards_)
        card->refreshRedPoint();
}

}
