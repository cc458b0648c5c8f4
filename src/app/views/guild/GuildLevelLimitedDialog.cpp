#include "app/views/guild/GuildLevelLimitedDialog.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/models/guild/GuildModel.h"

namespace guild {

namespace {

enum Text { TEXT_APPROVAL = 1214, TEXT_ANY = 1233, TEXT_LIMIT = 2276, TEXT_LEVEL_OR_HIGHER = 4260, TEXT_LEVEL = 4261 };
constexpr int64_t HIGHEST = 80;

}

GuildLevelLimitedDialog::GuildLevelLimitedDialog(std::string title, JoinSettings settings)
    : BaseConfirmDialog({.titleTxt = std::move(title)}), isAuto_(settings.isAuto),
      // "or higher" only if the player has come to set this level
      limitText_(settings.eType == JoinSettings::Limit ? TEXT_LEVEL_OR_HIGHER : TEXT_LEVEL)
{}

void GuildLevelLimitedDialog::build()
{
    BaseConfirmDialog::build();
    removeAllBtn().setInfoBgSize(); // the parchment takes the buttons' place
    auto guild = app.GuildModel->getGuildInfo();
    card_ = add<Node>({.at = infoWarpBg->position, .anchor = {.5f, .5f}, .z = 1}, infoWarpBg->size);
    float top = card_->size.h - 44;
    approval_ = addLevel(top, TEXT_APPROVAL, guild ? guild->auto_apply_level : 0, TEXT_LEVEL);
    limit_ = addLevel(top - 140, TEXT_LIMIT, guild ? guild->apply_limit : 0, limitText_);
    auto box = kit::check(*card_, {.at = {card_->size.w - 66, top}}, "", isAuto_, [this](bool on) {
        isAuto_ = on;
        approval_->setEnabled(on);
    });
    auto line = card_->add<Node>({.at = {0, top}, .anchor = {0, .5f}}, vz::Size{box->position.x, box->size.h});
    kit::tickByText(*line, *box);
    approval_->setEnabled(isAuto_);
    setClosedCallback([this](Answer) { save(); });
}

QuantityPicker* GuildLevelLimitedDialog::addLevel(float y, int64_t caption, int64_t level, int64_t levelText)
{
    auto& card = *card_;
    auto title = kit::label(card, {.at = {28, y}, .anchor = {0, .5f}}, text(caption) + "：", style::PAPER.sized(20));
    auto words = kit::label(card, {.at = {40 + title->size.w, y}, .anchor = {0, .5f}}, "",
                            style::PAPER.sized(20).colored(style::COST));
    auto picker = card.add<QuantityPicker>({.at = {card.size.w / 2, y - 54}, .anchor = {.5f, .5f}}, HIGHEST + 1, 380.f);
    picker->onChange = [words, levelText](int64_t quantity) {
        words->setText(quantity == 1 ? text(TEXT_ANY) : text(levelText, {quantity - 1}));
    };
    picker->choose(level + 1);
    return picker;
}

static int64_t levelOf(const QuantityPicker& picker)
{
    return picker.quantity() - 1;
}

void GuildLevelLimitedDialog::save()
{
    auto& model = *app.GuildModel;
    auto guild = model.getGuildInfo();
    if (!guild)
        return;
    int64_t approveLevel = levelOf(*approval_), limitLevel = levelOf(*limit_);
    bool isSame = guild->is_auto_approve == isAuto_ && guild->auto_apply_level == approveLevel &&
                  guild->apply_limit == limitLevel;
    // Of the two events, one says that the dialog has closed without a change, the other that the settings are new.
    if (isSame) {
        app.events.dispatch(CLOSE_SET_COME_GUILD_LEVEL_LIMIT_DIALOG);
    } else {
        model.setGuildInfo([&](GuildModel::Guild& record) {
            record.is_auto_approve = isAuto_;
            record.auto_apply_level = approveLevel;
            record.apply_limit = limitLevel;
        });
        model.requestApplyAuto(isAuto_, approveLevel, limitLevel);
        app.events.dispatch(UPDATE_AFTER_SET_AUTO_DEAL_APPLY);
    }
    // Applicants may have joined without being asked, even if nothing was changed here: by another officer's settings.
    if (isAuto_ && !guild->applies.empty())
        model.guildApplyListReq();
}

}
