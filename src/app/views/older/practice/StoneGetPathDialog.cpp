#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/bag.h"
#include "app/manager/screens/bag.h"
#include "app/manager/screens/practice.h"
#include "app/models/older/TempleModel.h"
#include "app/views/common/Item.h"
#include "app/views/heroes/ChoiceDialog.h"
#include "app/views/older/OlderScreen.h"

namespace practice {

enum Text : int64_t { TEXT_TITLE = 2300, TEXT_BY_WINNING = 2302, TEXT_BY_BREAKING, TEXT_TEMPLE = 4204 };

/// Shows the runes in the bag.
static void openRunes()
{
    app.events.dispatch(BAG_SHOW_TAB, ITEM_TAG_RUNES); // a bag that is already open turns to them
    bool isBagOnTop = app.scene->getTopViewName() == BAG_VIEW.name;
    if (!isBagOnTop) // then this fetches the open bag from below other screens, or opens a new one with the runes
        app.scene->pushView(BAG_VIEW, ITEM_TAG_RUNES);
}

/// Two ways to get star stones, each with a button that leads there.
class StoneGetPathDialog : public heroes::ChoiceDialog
{
public:
    explicit StoneGetPathDialog(const std::string& title) : ChoiceDialog(title.empty() ? text(TEXT_TITLE) : title, ways)
    {}
    void build() override
    {
        ChoiceDialog::build();
        kit::tag(*bg, {.at = {bg->size.w / 2, 12}, .z = 2}, text(WORD_WAYS_TO_GET), "gold"); // on the frame
    }

private:
    static std::vector<Row> ways()
    {
        auto way = [](int64_t name, int64_t words, std::function<void()> go) {
            return Row{.icon = vz::make<Item>(Item::Data{ITEM_STAR_STONE_ENTRY}, 64.f),
                       .name = text(name),
                       .words = text(words),
                       .action = text(WORD_GO_THERE),
                       .act = std::move(go)};
        };
        return {way(TEXT_TEMPLE, TEXT_BY_WINNING, &TempleModel::enter), way(WORD_BAG, TEXT_BY_BREAKING, openRunes)};
    }
};

static const vz::RegisterScreen<StoneGetPathDialog> registration{STONE_GET_PATH_DIALOG};
static const OlderScreen older{"星石從哪裡來", [] { app.scene->openPanel(STONE_GET_PATH_DIALOG, ""); }};

}
