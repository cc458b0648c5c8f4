#include "app/views/common/ReportPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/views/common/Item.h"
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"
#include "app/views/common/listWithPlaceholders.h"
#include "app/views/common/speech.h"
#include "app/views/common/stage.h"

using vz::Size;
using vz::Vec2;

static constexpr Size ROW{750, 94};
static constexpr float HOST = -416; // from the middle

std::string getReportTimeTxt(int64_t seconds)
{
    constexpr int64_t TEXT_JUST_NOW = 1067, TEXT_MINUTES = 1068, TEXT_AGO = 1071;
    for (auto [unit, words] : {std::pair(vz::DAY, WORD_DAYS), {vz::HOUR, WORD_HOURS}, {vz::MINUTE, TEXT_MINUTES}})
        if (seconds >= unit)
            return std::to_string(seconds / unit) + text(words) + text(TEXT_AGO);
    return text(TEXT_JUST_NOW);
}

ReportPanel::ReportPanel(std::string title, int64_t host, float zoom)
    : LayerDialog(std::move(title), {810, 552}), host_(host), zoom_(zoom)
{}

vz::Node* showHost(LayerDialog& dialog, vz::Node& window, int64_t host, float zoom)
{
    constexpr float FLOOR = 44;
    float closer = designScale(dialog.size.w); // below 1 on tablets, where both stand closer together
    Vec2 middle = dialog.center(), feet{middle.x + HOST * closer, FLOOR};
    window.position = middle + Vec2{125, -14} * closer;
    window.z = 1;
    shrinkOnTablet(window, dialog.size); // so that it doesn't cover the figure
    auto light = dialog.add<vz::Sprite>({.at = {feet.x, middle.y - 120}}, "ui/glow_soft_gold");
    light->size = {420, 460};
    light->opacity = .5f;
    return dialog.add<Role>({.at = feet, .anchor = {.5f, 0}}, host, zoom);
}

void ReportPanel::build()
{
    LayerDialog::build();
    showHost(*this, *bg, host_, zoom_);
    list_ = listWithPlaceholders<ReportRow>(*bg, {.at = {30, 26}, .anchor = {0, 0}},
                                            vz::GridOptions{.view = {ROW.w, 482}, .cell = ROW, .gap = {0, 8}},
                                            [](const ReportRow& row, int) { return cellOf(row); });
    fitHeightToRows(*list_, 0); // until the reports arrive
}

void ReportPanel::show(const std::vector<ReportRow>& rows)
{
    fitHeightToRows(*list_, static_cast<int>(rows.size()));
    list_->fill(rows);
}

void ReportPanel::insert(const ReportRow& row)
{
    constexpr float ABOVE = 60;
    fitHeightToRows(*list_, list_->count() + 1);
    list_->insert(row, 0);
    if (!list_->cell(0)) // not created yet, as those in view come first
        return;
    auto& content = *list_->cell(0)->children().front(); // the list moves the cell itself
    content.position.y += ABOVE;
    content.run(vz::moveBy({0, -ABOVE}, .2f, vz::Ease::BackOut));
}

void ReportPanel::setHostText(const std::string& words)
{
    if (words_)
        words_->remove();
    words_ = speech(*this, {.at = {center().x + (HOST + 10) * designScale(size.w), 322}, .z = 2}, words);
}

static void showOpponent(vz::Node& cell, const ReportRow& row)
{
    constexpr vz::Color GOLD{0xffe27a}, SILVER{0xc3c9e6};
    constexpr float HEAD = 72;
    float middle = ROW.h / 2, x = 46;
    if (row.outcome) {
        bool isWon = row.outcome == ReportRow::WON;
        kit::label(cell, {.at = {x, middle}}, text(isWon ? WORD_WON : WORD_LOST),
                   style::TITLE.sized(44).colored(isWon ? GOLD : SILVER))
            ->rotation = -8;
        x += 78;
    } else {
        x += 18;
    }
    if (row.item)
        cell.add<Item>({.at = {x, middle}}, Item::Data{row.item}, HEAD);
    else
        cell.add<PlayerHeadIcon>({.at = {x, middle}, .anchor = {.5f, .5f}},
                                 PlayerHeadIcon::Data{.avatar = row.avatar, .frame = row.frame, .level = row.level},
                                 HEAD);
    x += 50;
    kit::label(cell, {.at = {x, middle + (row.when.empty() ? 0 : 14)}, .anchor = {0, .5f}}, row.name,
               style::PAPER.sized(21))
        ->shrinkTo(150, 13);
    kit::label(cell, {.at = {x, middle - 17}, .anchor = {0, .5f}}, row.when,
               style::PAPER.sized(17).colored(style::INK_LABEL));
}

static void showResult(vz::Node& cell, const ReportRow& row)
{
    constexpr vz::Color RED{0xb52a3a};
    constexpr float PRIZE = 64, WORDS = 330;
    float middle = ROW.h / 2;
    if (row.play) {
        auto film = cell.add<vz::Button>({.at = {ROW.w - 52, middle}},
                                         vz::Button::Options{.picture = "ui/func_replay", .size = {62, 62}});
        film->onClick = row.play;
    }
    float right = ROW.w - (row.play ? 128 : 48);
    for (auto& prize : row.prizes) {
        cell.add({.at = {right, middle}}, itemOf(prize, PRIZE));
        right -= PRIZE + 6;
    }
    kit::label(cell, {.at = {WORDS, middle}, .anchor = {0, .5f}}, row.words,
               style::PAPER.sized(18).colored(row.isGood    ? style::GAIN
                                              : row.outcome ? RED
                                                            : style::INK_LABEL))
        ->shrinkTo(right + PRIZE / 2 - WORDS - 10, 12);
}

vz::Ptr<vz::Node> ReportPanel::cellOf(const ReportRow& row)
{
    constexpr int64_t TEXT_NEW = 9504439;
    auto whole = vz::make<Node>(ROW);
    auto cell = whole->add<Node>({.anchor = {0, 0}}, ROW); // the list places `whole`; `insert` lets `cell` drop into it
    kit::row(*cell, {.at = cell->center()}, ROW, row.isBest ? kit::Row::Gold : kit::Row::Plain);
    showOpponent(*cell, row);
    showResult(*cell, row);
    if (row.isNew)
        kit::tag(*cell, {.at = {18, ROW.h - 8}, .anchor = {.5f, .5f}, .z = 5}, text(TEXT_NEW));
    return whole;
}
