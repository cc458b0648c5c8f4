#include "app/views/chat/ChatSettings.h"
#include "app/config/texts.h"
#include "app/models/chat/ChatModel.h"

namespace chat {

namespace {

enum Text {
    TEXT_SETTINGS = 91200008,
    TEXT_FLOATING_BUTTON = 91200009,
    TEXT_HIDE_SHARED_FIGHTS = 91200010,
    TEXT_FROM_LEVEL = 91200011,
    TEXT_CHANNELS = 91200012,
};

constexpr float STEP = 62, MARGIN = 52;

/// The option to hide the lines of players below a level. Each tap on the plus raises the level by 10, and after the
/// highest one begins again.
void addLevelFilter(vz::Node& card, float y)
{
    constexpr int64_t LEVELS = 10, HIGHEST = 80;
    auto& model = *app.chatModel;
    if (model.getLimitLevelNum() == 0) // the player hasn't chosen one yet
        model.setLimitLevelNum(LEVELS);
    auto box = kit::check(card, {.at = {24, y}}, "", model.getLimitLevelFlag(),
                          [&model](bool on) { model.setLimitLevelFlag(on); });
    auto words = kit::label(card, {.at = {24 + box->size.w + 8, y}, .anchor = {0, .5f}}, "", style::PAPER);
    kit::tickByText(*words, *box);
    auto showLevel = [words, &model] { words->setText(text(TEXT_FROM_LEVEL, {model.getLimitLevelNum()})); };
    showLevel();
    kit::plus(card, {.at = {card.size.w - 44, y}}, 40, [showLevel, &model] {
        model.setLimitLevelNum(model.getLimitLevelNum() % HIGHEST + LEVELS);
        showLevel();
    });
}

}

ChatSettings::ChatSettings() : LayerDialog(text(TEXT_SETTINGS), {480, 330}) {}

void ChatSettings::build()
{
    LayerDialog::build();
    auto& model = *app.chatModel;
    auto card = kit::card(*bg, {.at = bg->center() + vz::Vec2{0, -12}}, {424, 232});
    float y = card->size.h - 48;
    auto option = [&](const std::string& words, bool isOn, std::function<void(bool)> change) {
        kit::check(*card, {.at = {24, y}}, words, isOn, std::move(change));
        y -= STEP;
    };
    // `SuspendFlag`: a button for the chat hangs over the screens. `ReportFlag`: the small window hides shared fights.
    option(text(TEXT_FLOATING_BUTTON), model.getSuspendFlag(), [&model](bool shown) { model.setSuspendFlag(shown); });
    option(text(TEXT_HIDE_SHARED_FIGHTS), model.getReportFlag(),
           [&model](bool hidden) { model.setReportFlag(hidden); });
    addLevelFilter(*card, y);
}

ChannelChoice::ChannelChoice() : LayerDialog(text(TEXT_CHANNELS), {500, 380}) {}

/// A check box for each channel that the small chat window can show.
void ChannelChoice::build()
{
    LayerDialog::build();
    auto card = kit::card(*bg, {.at = bg->center() + vz::Vec2{0, -12}}, {444, 286});
    float y = card->size.h - 50;
    for (auto [channel, name] : ChatModel::CHANNELS) {
        auto title = ChatModel::getLangByType(name).text;
        kit::check(*card, {.at = {MARGIN, y}}, title, app.chatModel->getChannelFlag(channel),
                   [channel = channel](bool on) { app.chatModel->setChannelFlag(channel, on); });
        y -= STEP;
    }
}

EmojiPicker::EmojiPicker(bool isForFriend) : LayerDialog("", {866, 436}), isForFriend_(isForFriend) {}

/// A grid of emojis. The one that the player taps hops, then its code is added to what he is writing.
void EmojiPicker::build()
{
    constexpr int IN_A_ROW = 9, EMOJI_COUNT = 36;
    constexpr float CELL = 89, ROW = 95, SIDE = 90;
    LayerDialog::build();
    auto& mask = *children().front();
    mask.opacity = .4f; // the chat behind it is already darkened
    for (int face = 1; face <= EMOJI_COUNT; face++) {
        auto column = static_cast<float>((face - 1) % IN_A_ROW), row = static_cast<float>((face - 1) / IN_A_ROW);
        auto button = bg->add<vz::Button>({.at = {77 + CELL * column, bg->size.h - 75 - ROW * row}},
                                          vz::Button::Options{.picture = "", .size = {CELL, ROW}});
        auto picture = button->face()->add<vz::Sprite>({.at = button->center()},
                                                       fmt::format("image/configImage/chatRoom/face/{}.png", face));
        picture->size = {SIDE, SIDE};
        auto choose = [this, face] {
            app.chatModel->expressionRenderClick(face, isForFriend_);
            close();
        };
        button->onClick = [picture, choose] {
            picture->run(vz::seq(vz::moveBy({0, 14}, .08f, vz::Ease::SineOut),
                                 vz::moveBy({0, -14}, .08f, vz::Ease::SineIn), vz::call(choose)));
        };
    }
}

}
