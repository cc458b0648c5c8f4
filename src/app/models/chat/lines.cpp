/*
 * Turns the content of a chat line into what a chat screen can draw. getBodyInfo() chooses by the
 * notice's entry which arguments fill its text, and gives written words to normalStrDeal(). That
 * method first replaces keyboard emojis by codes such as "#12", then cuts the text into JSON
 * elements for words and pictures. getRichDataByStr() separates texts that carry an action from
 * plain ones, which also go through normalStrDeal(). A clicked emoji is announced as the same kind
 * of code.
 */
#include "app/models/chat/lines.h"
#include "app/config/ConfigUtils.h"
#include "app/config/localized.h"
#include "app/config/texts.h"
#include "app/manager/constants/notices.h"
#include "app/models/RoleBase.h"
#include "app/models/notice/notices.h"
#include "app/rules/chat.h"
#include "table/texts.pb.h"
#include "vz/Log.h"
#include "vz/Text.h"
#include <algorithm>

namespace {

// The highest number that becomes a picture. KEYBOARD_EMOJIS must not go beyond it, or its code
// would appear as text.
constexpr int EMOJI_COUNT = 36;

vz::Json textElement(std::string_view text)
{
    return {{"Type", "TEXT"}, {"Text", text}, {"FontSize", 20}, {"Color", "ffffff"}};
}

bool isDigit(char c)
{
    return c >= '0' && c <= '9';
}

/// Whether the whole text is a number, without zeros in front.
bool isNumber(std::string_view text)
{
    // The test for an empty text protects text[0], and is needed because all_of() is true for no
    // characters at all.
    return !text.empty() && text[0] != '0' && std::ranges::all_of(text, isDigit);
}

/// Finds the code of an emoji: "#" and a number that doesn't begin with 0.
size_t findEmoji(std::string_view text, size_t from)
{
    // A "#" that begins no code doesn't end the search: in "##5" the first is passed over and 1 is
    // returned.
    for (size_t at = text.find('#', from); at != std::string_view::npos; at = text.find('#', at + 1))
        if (at + 1 < text.size() && isDigit(text[at + 1]) && text[at + 1] != '0')
            return at;
    return std::string_view::npos;
}

/// Emojis that keyboards have and the game's fonts don't, each with the number of the game's own that looks like it.
constexpr std::pair<std::u32string_view, int> KEYBOARD_EMOJIS[] = {{U"😀😁😂😃😄😅🤣", 1},
                                                                   {U"😠👿🔥", 2},
                                                                   {U"😉", 3},
                                                                   {U"😐😑😶", 5},
                                                                   {U"😈💪", 6},
                                                                   {U"🤩", 7},
                                                                   {U"😆", 8},
                                                                   {U"😭", 9},
                                                                   {U"😊🙂☺", 10},
                                                                   {U"😨😰😳", 11},
                                                                   {U"👌👍👏", 12},
                                                                   {U"😤", 13},
                                                                   {U"😓😔😞😢😥", 14},
                                                                   {U"🤗🥰", 15},
                                                                   {U"😇", 16},
                                                                   {U"🤔", 17},
                                                                   {U"😡🤬", 18},
                                                                   {U"😖😣😩😫", 19},
                                                                   {U"😋😛😜😝🤪", 20},
                                                                   {U"💡", 21},
                                                                   {U"😒🤒", 22},
                                                                   {U"🎵🎶", 24},
                                                                   {U"🎤", 25},
                                                                   {U"😮😱😲", 26},
                                                                   {U"😌", 27},
                                                                   {U"😘😚", 28},
                                                                   {U"❤💕💖😍", 29},
                                                                   {U"🥶", 30},
                                                                   {U"🙄", 32},
                                                                   {U"😵", 34},
                                                                   {U"🙏🥺", 35},
                                                                   {U"😪😴", 36}};

/// Whether a letter only changes the emoji before it, such as the colour of its skin.
bool isEmojiModifier(char32_t letter)
{
    // The joiner binds several emojis into one picture. Without it, each of them is looked up by
    // itself.
    constexpr char32_t JOINER = 0x200d, AS_PICTURE = 0xfe0f, FIRST_SKIN = 0x1f3fb, LAST_SKIN = 0x1f3ff;
    return letter == JOINER || letter == AS_PICTURE || (FIRST_SKIN <= letter && letter <= LAST_SKIN);
}

/// Replaces a keyboard's emojis by the codes of the game's own.
std::string withOwnEmojis(std::string_view text)
{
    std::string result;
    bool isAfterCode = false;
    for (char32_t letter : vz::letters(text)) {
        // Keeps the bytes in step with the letter of the loop. This has to happen before a
        // modifier is skipped, or each later letter would be paired with the bytes of an earlier
        // one.
        auto bytes = vz::cutLetters(text, 0, 1);
        text.remove_prefix(bytes.size());
        if (isEmojiModifier(letter))
            continue;
        auto own = std::ranges::find_if(
            KEYBOARD_EMOJIS, [letter](auto& emojis) { return emojis.first.find(letter) != emojis.first.npos; });
        bool isKnown = own != std::end(KEYBOARD_EMOJIS);
        // For example, "😉5" becomes "#3 5", as "#35" would be another emoji. A skipped modifier
        // leaves isAfterCode as it is, so the space is also added when a skin colour stands
        // between the emoji and the digit.
        if (isAfterCode && isDigit(bytes[0])) // else the digit would be a part of the code
            result += ' ';
        result += isKnown ? "#" + std::to_string(own->second) : std::string(bytes);
        isAfterCode = isKnown;
    }
    return result;
}

TextArguments toArguments(const std::vector<std::string>& arguments)
{
    return {arguments.begin(), arguments.end()};
}

bool isMyself(const std::string& district, const std::string& id)
{
    // If toNumber() finds no number, its empty result equals no value, and the player isn't taken
    // for himself.
    return vz::toNumber(district) == static_cast<double>(app.role().getDistrict()) &&
           vz::toNumber(id) == static_cast<double>(app.role().getRoleId());
}

}

vz::Json ChatModel::normalStrDeal(std::string_view words)
{
    // Replacing comes first, so keyboard emojis and typed codes are handled alike below. "Hi 😐!"
    // becomes "Hi #5!" and gives three elements: the text "Hi ", picture 5 and the text "!".
    auto text = withOwnEmojis(words);
    constexpr int MOST_EMOJIS = 100; // the rest of the text isn't shown
    vz::Json items = vz::Json::array();
    size_t from = 0;
    // Each round uses up one code. Codes that stay text, such as "#99", count towards the limit,
    // too.
    for (int i = 0; i < MOST_EMOJIS; i++) {
        size_t code = findEmoji(text, from);
        if (code == std::string_view::npos) {
            // A text that ends with a code gets no empty element behind it. An empty text gives an
            // empty array.
            if (from < text.size())
                items.push_back(textElement(text.substr(from)));
            break;
        }
        size_t end = code + 1;
        // Takes all the digits, so "#361" is one code, which is too high and stays text. It isn't
        // picture 36 with a 1 behind it.
        while (end < text.size() && isDigit(text[end]))
            end++;
        if (code > from)
            items.push_back(textElement(text.substr(from, code - from)));
        auto face = text.substr(code + 1, end - code - 1);
        auto number = vz::toNumber(face); // empty for hundreds of digits
        // A lower limit isn't needed, since findEmoji() accepts no number that begins with 0.
        bool isEmoji = number && *number <= EMOJI_COUNT;
        if (isEmoji)
            items.push_back(
                {{"Type", "IMAGE"}, {"FilePath", fmt::format("image/configImage/chatRoom/face/{}.png", face)}});
        else
            items.push_back(textElement(text.substr(code, end - code)));
        from = end;
    }
    return items;
}

std::optional<ChatModel::Body> ChatModel::getBodyInfo(const Line& line)
{
    constexpr int64_t TEXT_YOU = 48004;
    int64_t entry = line.message_entry();
    auto row = app.configUtils->getNoticeInfo(entry);
    // Has to come before the switch, whose helpers read row->body(). Written words need a row as
    // well, though they don't use its body.
    if (!row) {
        vz::logOnce(fmt::format("a chat line names notice {}, which doesn't exist", entry));
        return {};
    }
    std::vector<std::string> arguments(line.args().begin(), line.args().end());
    // A missing argument gives an empty text, so short lines are no problem for the cases below.
    // The place must be at least 1, since place - 1 would wrap around for 0.
    auto argument = [&](size_t place) { return place <= arguments.size() ? arguments[place - 1] : ""; }; // from 1
    auto plain = [&](const TextArguments& with) { return Body{.text = text(row->body(), with)}; };
    auto withButton = [&](const TextArguments& with) {
        return Body{.hasAction = true, .text = text(row->body(), with)};
    };
    switch (entry) {
    case NOTICE_ENTRY_TEXT:
    case NOTICE_ENTRY_GM:
    case NOTICE_ENTRY_SYSTEM:
    case NOTICE_ENTRY_VOICE: {
        // A player's words are shown as he wrote them. Those of other senders go through
        // localized() first.
        bool isOfPlayer = line.sender().type() == SENDER_IS_PLAYER;
        auto wordsAndEmojis = normalStrDeal(isOfPlayer ? argument(1) : localized(argument(1)));
        return Body{.hasAction = entry == NOTICE_ENTRY_VOICE, .text = vz::writeJson(wordsAndEmojis)};
    }
    case NOTICE_ENTRY_MATCH_NO1:
        return plain({argument(1)});
    case NOTICE_ENTRY_GUILD_INVITE:
    case NOTICE_ENTRY_TEAM_INVITE:
        return withButton({argument(1)});
    // A shared fight comes with the player's name, who or what he fought, and the reports for the button.
    case NOTICE_ENTRY_SHARE_REPORT:
    case NOTICE_ENTRY_MELEE_REPORT:
        return withButton({argument(1), argument(2)});
    case NOTICE_ENTRY_LEVEL_REPORT:
    case NOTICE_ENTRY_DUNGEON_REPORT:
    case NOTICE_ENTRY_DAILY_REPORT: // the name of a stage, in the other player's language
        return withButton({localized(argument(2))});
    case NOTICE_ENTRY_ARENA_REPORT:
    case NOTICE_ENTRY_PAGODA_REPORT:
    case NOTICE_ENTRY_TRANSPORT_REPORT:
    case NOTICE_ENTRY_BOUNTY_REPORT:
    case NOTICE_FIGHT_TYPE_RT:
    case NOTICE_ENTRY_TOPFIGHT_REPORT:
        return withButton({argument(2)});
    case NOTICE_TEAM_JOIN:
    case NOTICE_TEAM_LEAVE:
    case NOTICE_TEAM_CREATE:
    case NOTICE_TEAM_LEADER_CHANGE: // with a player's district, id and name
        // The district and the id must both match before TEXT_YOU takes the place of the name.
        return plain({isMyself(argument(1), argument(2)) ? text(TEXT_YOU) : argument(3)});
    case NOTICE_TURNTABLE: { // with a player's name and what he has won
        std::vector<NoticePrize> prizes;
        // Each argument after the name is one prize, so four arguments give three prizes. With the
        // name alone, the list stays empty.
        for (size_t place = 2; place <= arguments.size(); place++)
            prizes.push_back(readPrize(argument(place)));
        return plain({argument(1), prizeText(prizes)});
    }
    default:
        // Entries without a case of their own get no button, and noticeArguments() chooses what
        // fills their text.
        return plain(toArguments(noticeArguments(entry, arguments)));
    }
}

/// Reads "[&zq&TYPE&WORDS&DATA]", where TYPE is a number. WORDS may contain "&", so the last one ends them. Every other
/// text is a plain one.
ChatModel::RichData ChatModel::getRichDataByStr(const std::string& text)
{
    constexpr std::string_view MARK = "[&zq&";
    auto plain = [&] { return RichData{{}, normalStrDeal(text)}; };
    // The last "]" counts, so WORDS and DATA may contain others. What follows it is dropped when
    // there is an action. As MARK has no "]", a text that starts with it has its "]" behind it,
    // and the length below can't become negative.
    size_t close = text.rfind(']');
    if (!text.starts_with(MARK) || close == std::string::npos)
        return plain();
    std::string inside = text.substr(MARK.size(), close - MARK.size());
    size_t typeEnd = inside.find('&');
    if (typeEnd == std::string::npos || !isNumber(inside.substr(0, typeEnd)))
        return plain();
    std::string rest = inside.substr(typeEnd + 1); // "WORDS&DATA", and neither may be empty
    // The search begins before the last character, so that DATA keeps at least one: "a&b&" gives
    // "a" and "b&". Texts shorter than 2 are sorted out first, because size() - 2 would wrap
    // around.
    size_t wordsEnd = rest.size() < 2 ? std::string::npos : rest.rfind('&', rest.size() - 2);
    if (wordsEnd == std::string::npos || wordsEnd == 0)
        return plain();
    // For "[&zq&3&a&b&7]", the type is "3", the words are "a&b" and the data is "7".
    return {Action{.typeNum = inside.substr(0, typeEnd),
                   .richInfo = rest.substr(0, wordsEnd),
                   .data = rest.substr(wordsEnd + 1)},
            {}};
}

void ChatModel::expressionRenderClick(int face, bool isComeFriend)
{
    // A face from 1 to EMOJI_COUNT gives a code that normalStrDeal() turns into its picture.
    app.events.dispatch(CHAT_EXPREESION_RENDER_CLICK_EVENT, {"#" + std::to_string(face), isComeFriend});
}
