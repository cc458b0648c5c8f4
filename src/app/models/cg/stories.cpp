/*
 * Turns the text of a story into Json and back, and hands out the steps of a story by its id.
 * StoryReader goes through the text once: its methods share the position `at_` and the flag
 * `isValid_`, which is only ever cleared, so an error anywhere makes the whole result empty. In
 * the other direction, writeStory sorts the parts, and writeStoryValue, writeFields and writeList
 * call each other for nested values. storyParts prefers a saved story to the game's own file, and
 * storyOf picks the steps of one part from what it returns.
 */
#include "app/models/cg/stories.h"
#include "app/config/Configs.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include "vz/Text.h"
#include <charconv>
#include <map>

using vz::Json;

namespace {

// The path is relative, because it is used both in the writable folder and below the folder of the
// configs. The id "12" gives "stories/Story_12".
std::string fileOf(const std::string& id)
{
    return "stories/Story_" + id;
}

/// Parses the format of the story files: lists and records in braces, assigned to names.
class StoryReader
{
public:
    // Keeps only a view, so the text must outlive the reader.
    explicit StoryReader(std::string_view text) : text_(text) {}

    /// Reads "local story={} story.PART={...} return story".
    std::optional<Json> read(std::string& error)
    {
        Json story = Json::object();
        std::string word = name();
        // At the end of the text name() finds nothing and clears `isValid_`, so the loop also ends
        // when "return" is absent.
        while (word != "return" && isValid_) { // one assignment each time
            if (word == "local")
                word = name();
            isValid_ &= word == "story";
            readAssignment(story);
            word = name();
        }
        // Whatever follows "return story" isn't looked at.
        isValid_ &= name() == "story";
        if (isValid_)
            return story;
        // This is the line where reading stopped. It can lie after the mistake, because the rest
        // of the current assignment is still tried.
        error = fmt::format("line {}", lineNumber());
        return {};
    }

private:
    static constexpr int MAX_DEPTH = 16;

    long lineNumber() const { return std::count(text_.begin(), text_.begin() + static_cast<long>(at_), '\n') + 1; }

    /// Reads ".PART={...}" into one part of the story, or "={...}" into the whole.
    void readAssignment(Json& story)
    {
        std::string part = consumeIf('.') ? name() : "";
        expect('=');
        Json value = this->value();
        // Empty braces give a list, as listOrRecord can't tell the two apart, but parts are stored
        // by name and need an object.
        if (story.empty()) // "story={}" was read as an empty list
            story = Json::object();
        // After "story={1,2}" the story is a list with content, so a following "story.x=..." is an
        // error.
        isValid_ &= part.empty() || story.is_object();
        if (isValid_)
            (part.empty() ? story : story[part]) = std::move(value);
    }

    void skipBlanks()
    {
        // Two dashes begin a comment that runs to the end of the line. In a last line without a
        // line break, find() returns npos, which min() limits to the end of the text.
        while (at_ < text_.size()) {
            if (std::isspace(static_cast<unsigned char>(text_[at_])))
                at_++;
            else if (text_.substr(at_, 2) == "--")
                at_ = std::min(text_.find('\n', at_), text_.size());
            else
                return;
        }
    }
    // Blanks are skipped even if the sign isn't there, so after a failure `at_` stands at the next
    // sign that isn't blank.
    bool consumeIf(char sign)
    {
        skipBlanks();
        if (at_ >= text_.size() || text_[at_] != sign)
            return false;
        at_++;
        return true;
    }
    void expect(char sign) { isValid_ &= consumeIf(sign); }
    std::string name()
    {
        skipBlanks();
        size_t start = at_;
        while (at_ < text_.size() && (std::isalnum(static_cast<unsigned char>(text_[at_])) || text_[at_] == '_'))
            at_++;
        // An empty name is an error. This also stops the callers' loops when no further word
        // comes.
        isValid_ &= at_ > start;
        return std::string(text_.substr(start, at_ - start));
    }
    Json value()
    {
        skipBlanks();
        // Returning at once after an earlier error keeps nested lists from being read any further.
        if (at_ >= text_.size() || !isValid_) {
            isValid_ = false;
            return {};
        }
        char sign = text_[at_];
        if (sign == '{')
            return listOrRecord();
        if (sign == '"')
            return quotedText();
        if (sign == '-' || sign == '.' || std::isdigit(static_cast<unsigned char>(sign)))
            return number();
        auto word = name();
        // Any other bare word is an error. "nil" becomes null, which a record then drops and a
        // list keeps.
        isValid_ &= word == "true" || word == "false" || word == "nil";
        return word == "nil" ? Json() : Json(word == "true");
    }
    Json number()
    {
        double number = 0;
        auto [end, error] = std::from_chars(text_.data() + at_, text_.data() + text_.size(), number);
        isValid_ &= error == std::errc();
        // If no number could be read, `end` is where reading began, so `at_` stays in place and
        // only the flag tells of the error.
        at_ = static_cast<size_t>(end - text_.data());
        constexpr double MAX_EXACT_INTEGER = 9e15;
        // Whole numbers become integers: "2" and "2.0" both give 2, while "1.5" stays a double.
        // Below the limit a double holds each integer exactly, and the cast can't overflow.
        if (number == std::floor(number) && std::abs(number) < MAX_EXACT_INTEGER)
            return static_cast<int64_t>(number);
        return number;
    }
    Json quotedText()
    {
        expect('"');
        std::string made;
        // If the closing quote is absent, the loop ends with the text and the next expect()
        // reports it. A quote inside the text has to be written as a number, since escapedByte
        // accepts nothing but digits.
        while (at_ < text_.size() && text_[at_] != '"')
            made += text_[at_] == '\\' ? escapedByte() : text_[at_++];
        expect('"');
        return made;
    }
    /// Reads a backslash with one to three digits, which stands for the byte of that number.
    char escapedByte()
    {
        // Stopping after three digits leaves a following digit in the text: \0345 is the byte 34,
        // a quote, and then the letter 5.
        constexpr int MAX_DIGITS = 3;
        at_++; // the backslash
        int byte = 0, digits = 0;
        while (digits < MAX_DIGITS && at_ < text_.size() && std::isdigit(static_cast<unsigned char>(text_[at_]))) {
            byte = byte * 10 + (text_[at_] - '0');
            at_++;
            digits++;
        }
        // Three digits can reach 999, but a byte ends at 255, so \256 is an error.
        isValid_ &= digits > 0 && byte < 256;
        return static_cast<char>(byte);
    }
    /// The key of the next value in a record. In a list it is empty, and nothing has been read.
    std::string key()
    {
        skipBlanks();
        size_t start = at_;
        // A word is a key only if "=" follows. In {true,false} the word "true" is read here first,
        // then `at_` goes back and value() reads it again.
        if (at_ < text_.size() && std::isalpha(static_cast<unsigned char>(text_[at_])))
            if (auto key = name(); consumeIf('='))
                return key;
        at_ = start;
        return "";
    }

    Json listOrRecord()
    {
        expect('{');
        // Each nested brace is another recursive call. The limit keeps a deeply nested text from
        // using up the stack; the seventeenth level is an error.
        isValid_ &= ++depth_ <= MAX_DEPTH;
        Json list = Json::array(), record = Json::object();
        while (isValid_ && !consumeIf('}')) {
            auto key = this->key();
            auto value = this->value();
            if (key.empty())
                list.push_back(std::move(value));
            else if (!value.is_null())
                record[key] = std::move(value);
            skipBlanks();
            // A comma may also stand before the closing brace, but two values without one between
            // them are an error. If the text ends here, the next round's value() notices it.
            if (!consumeIf(',') && at_ < text_.size() && text_[at_] != '}')
                isValid_ = false;
        }
        depth_--;
        // Either all values have keys or none has: {1,a=2} is an error.
        isValid_ &= list.empty() || record.empty();
        return record.empty() ? list : record;
    }

    std::string_view text_;
    size_t at_ = 0;
    int depth_ = 0;
    bool isValid_ = true;
};

}

// `error` is only written on failure and otherwise keeps what it held.
std::optional<Json> readStory(std::string_view text, std::string& error)
{
    return StoryReader(text).read(error);
}

namespace {

std::string quoted(const std::string& text)
{
    std::string made = "\"";
    for (char letter : text) {
        // Bytes above 127 are negative where char is signed. The check for 0 or more keeps them
        // out, so UTF-8 letters are written as they are.
        bool isMarked = letter == '"' || letter == '\\' || (letter >= 0 && letter < ' ');
        // Always three digits, so that a digit after it isn't read as part of the number: a line
        // break becomes \010.
        made += isMarked ? fmt::format("\\{:03d}", letter) : std::string(1, letter);
    }
    return made + '"';
}

/// Writes the type and the delay first. Leaves out fields that are null or `false`, but not a 0 or an empty text.
std::string writeFields(const Json& fields, const std::string& indent)
{
    std::string made = "{", inner = indent + '\t';
    // `made` is longer than its opening brace once a field has been written, so a field that was
    // left out leaves no comma behind.
    auto write = [&](const std::string& key, const Json& value) {
        if (value != false && !value.is_null())
            made += fmt::format("{}{}={}", made.size() > 1 ? "," : "", key, writeStoryValue(value, inner));
    };
    constexpr const char* FIRST[] = {"type", "delay"};
    for (auto key : FIRST)
        if (fields.contains(key))
            write(key, fields[key]);
    for (auto& [key, value] : fields.items())
        if (std::ranges::find(FIRST, key) == std::end(FIRST))
            write(key, value);
    return made + '}';
}

/// Writes the steps of a story below each other, like this:
///
///     {
///         {type="shake",delay=0}
///
///         ,{type="empty",delay=1.5}
///     }
///
/// Numbers and texts stand in one line: {1,2,3}
std::string writeList(const Json& list, const std::string& indent)
{
    std::string made = "{", inner = indent + '\t';
    for (auto& element : list) {
        const char* comma = made.size() > 1 ? "," : "";
        // A list or record gets a line of its own, one tab deeper, with the comma in front. The
        // line break and `indent` after it put the closing brace below the opening one.
        if (element.is_structured())
            made += fmt::format("\n{}{}{}\n{}", inner, comma, writeStoryValue(element, inner), indent);
        else
            made += comma + writeStoryValue(element, inner);
    }
    return made + '}';
}

}

/// `indent` stands before each line but the first.
std::string writeStoryValue(const Json& value, const std::string& indent)
{
    if (value.is_string())
        return quoted(value.get_ref<const std::string&>());
    if (value.is_boolean())
        return value.get<bool>() ? "true" : "false";
    // Twelve significant digits hide the rounding errors of doubles: 0.30000000000000004 is
    // written as 0.3, and 2.0 as 2.
    if (value.is_number())
        return fmt::format("{:.12g}", value.get<double>());
    if (value.is_null())
        return "nil";
    return value.is_object() ? writeFields(value, indent) : writeList(value, indent);
}

/// Sorts parts as a fight plays them: "fight_1_s" at the start of the first wave, "fight_1_e" at its end, "fight_2_s"
/// ... The story of a defeat and unknown parts come last.
static std::tuple<bool, int, int> playOrder(const std::string& part)
{
    constexpr size_t WAVE = 6, MOMENT = 8; // places in "fight_1_s"
    // "fight_lose" is long enough to pass the check of the length, so it has to be excluded by
    // name. The length makes both places below valid.
    bool belongsToWave = part != "fight_lose" && part.size() > MOMENT;
    if (!belongsToWave)
        return {true, 0, 0};
    // "fight_1_s" gives -115 and "fight_1_e" gives -101, so the start sorts first. The wave is
    // compared by its single character.
    return {false, part[WAVE], -part[MOMENT]}; // negative, so that "s" comes before "e"
}

std::string writeStory(const Json& parts)
{
    std::vector<std::string> keys;
    for (auto& [key, steps] : parts.items())
        keys.push_back(key);
    // Parts outside the waves all compare equal; the stable sort leaves them in their order in the
    // Json.
    std::ranges::stable_sort(keys, {}, playOrder);
    std::string made = "local story={}\n";
    for (auto& key : keys)
        made += fmt::format("\nstory.{}={}\n", key, writeStoryValue(parts[key]));
    return made + "\nreturn story";
}

Json storyParts(const std::string& id)
{
    // Saved stories aren't cached: a new version may just have been saved.
    static std::map<std::string, Json> known;
    // Without a file the result is an empty object, and so it is for a damaged one, which is also
    // logged.
    auto load = [&](const std::optional<std::string>& file) -> Json {
        std::string error;
        auto story = file ? readStory(*file, error) : std::nullopt;
        if (file && !story)
            vz::logError("Story {} is damaged: {}", id, error);
        return story.value_or(Json::object());
    };
    if (isStorySaved(id))
        return load(vz::Files::get().writable().read(fileOf(id)));
    // The entry is kept even if the file is absent or damaged, so it is read, and its error
    // logged, only once.
    auto [found, isNew] = known.try_emplace(id);
    if (isNew) {
        auto file = vz::readFile(app.configs->folder() + "/" + fileOf(id));
        if (!file)
            vz::logOnce(fmt::format("No story {}", id));
        found->second = load(file);
    }
    return found->second;
}

StorySteps storyOf(int64_t id, std::string_view part)
{
    if (id <= 0)
        return {};
    // The copy must stay in a variable, because `steps` refers to it.
    auto story = storyParts(std::to_string(id));
    auto& steps = part.empty() ? story : vz::partOf(story, part);
    if (steps.is_object() && steps.contains("type")) // a single step, without a list
        return {steps};
    // A fight's story without a named part is an object of parts, not a list, and therefore gives
    // no steps.
    return steps.is_array() ? StorySteps(steps.begin(), steps.end()) : StorySteps();
}

bool isStorySaved(const std::string& id)
{
    return vz::Files::get().writable().has(fileOf(id));
}

std::optional<std::string> saveStory(const std::string& id, const Json& parts)
{
    auto& folder = vz::Files::get().writable();
    if (!folder.write(fileOf(id), writeStory(parts)))
        return {};
    return folder.path(fileOf(id));
}

std::string storyText(const Json& value)
{
    // Numbers become text first, so 1201 and "1201" are treated alike. Other kinds of values give
    // an empty text.
    auto written = value.is_string()   ? value.get<std::string>()
                   : value.is_number() ? vz::numberText(value.get<double>())
                                       : "";
    int64_t number = 0;
    auto [end, error] = std::from_chars(written.data(), written.data() + written.size(), number);
    // The whole text has to be a number above 0 to count as an id. "3 wishes" stops after the 3
    // and is shown as it is, and so is "0".
    bool isNumber = error == std::errc() && end == written.data() + written.size() && number > 0;
    return isNumber ? text(number) : written;
}
