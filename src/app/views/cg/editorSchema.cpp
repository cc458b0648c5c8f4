#include "app/views/cg/editorSchema.h"
#include "app/config/texts.h"
#include "vz/Text.h"
#include <cmath>

namespace cg {

using vz::Json;

namespace {

constexpr auto WHOLE = ValueType::Whole, NUMBER = ValueType::Number;
constexpr auto WORDS = ValueType::Text;

Choice choice(const Json& value, int64_t text)
{
    return {{text}, value};
}
/// A choice whose value is also its text.
Choice plain(const Json& value)
{
    return {{0, value.is_string() ? value.get<std::string>() : vz::numberText(value.get<double>())}, value};
}

/// A text field. The choices, if there are any, are values with a name; the first one is the default.
StepField input(int64_t title, std::string key, ValueType type, std::vector<Choice> usual = {})
{
    return {title, std::move(key), type, EditorKind::Input, usual.empty() ? 0 : 1, std::move(usual)};
}
/// `usual` is the choice that is ticked at first, from 1.
StepField radio(int64_t title, std::string key, ValueType type, int usual, std::vector<Choice> choices)
{
    return {title, std::move(key), type, EditorKind::Radio, usual, std::move(choices)};
}

const std::vector<Choice> SIDES{choice(1, 500000903), choice(2, 500000478), choice(3, 500000855)};
const std::vector<Choice> PLACES{choice(1, 500000580), choice(2, 500000561), choice(3, 500000505),
                                 choice(4, 500000572), choice(5, 500000385), choice(6, 500000473)};
const std::vector<Choice> LAYOUTS{choice("center", 1346),          choice("left", 500000669),
                                  choice("right", 500000046),      choice("top", 1345),
                                  choice("bottom", 1347),          choice("topLeft", 500000272),
                                  choice("bottomLeft", 500000764), choice("topRight", 500000892),
                                  choice("bottomRight", 500000891)};
/// Whether a display at an edge of the screen is outside, inside, or on the edge.
const std::vector<Choice> EDGES{choice(0, 500000492), choice(1, 500000297), choice(2, 500000602)};
const std::vector<Choice> EASES{choice(nullptr, 48789), plain("sineIn"), plain("sineOut"), plain("backIn"),
                                plain("backOut")};

StepField side()
{
    return radio(500000981, "side", WHOLE, 3, SIDES);
}
StepField pos()
{
    return radio(500000125, "pos", WHOLE, 1, PLACES);
}
StepField id()
{
    return input(500000035, "id", WORDS, {choice("hero11", 500000098)});
}
StepField face(const char* key = "face")
{
    return radio(500000756, key, WHOLE, 1, {choice(2, 500000046), choice(1, 500000669)});
}
StepField x()
{
    return input(500000333, "x", NUMBER, {plain(0)});
}
StepField y()
{
    return input(500000695, "y", NUMBER, {plain(0)});
}
StepField offx()
{
    return input(500000192, "offx", NUMBER, {choice(0, 500000287)});
}
StepField offy()
{
    return input(500000367, "offy", NUMBER, {choice(0, 500000287)});
}
StepField speed()
{
    return input(500000889, "speed", NUMBER, {choice(0, 500000402)});
}
StepField time()
{
    return input(1131, "time", NUMBER, {choice(1, 500000443)});
}
StepField actionName()
{
    return input(500000548, "actionName", WORDS, {choice("effect", 500000995)});
}
StepField loop()
{
    return radio(500000731, "loop", ValueType::Bool, 2, {choice(true, 500000083), choice(false, 500000637)});
}
StepField talk()
{
    return input(48086, "talk", WORDS);
}
StepField frame()
{
    return radio(500000943, "frame", WHOLE, 1, {plain(1), plain(2), plain(3)});
}
StepField color()
{
    return radio(500000709, "color", WHOLE, 1, {choice(1, 500000743), choice(2, 500000479)});
}
StepField talks()
{
    return {500000811, "talks", ValueType::List, EditorKind::List, 0, {}};
}
StepField soundUrl()
{
    return {500000001, "url", WORDS, EditorKind::Browse, 1, {plain("0")}};
}

/// A picture has three states with the same fields, but with their own texts and defaults.
struct State
{
    char name;
    int64_t layout, edge, offx, offy, alpha, scaleX, scaleY; // titles of the fields, as ids of texts
    int defaultLayout;
    int64_t zeroOffset; // the text for an offset of 0
    Choice defaultAlpha;
};

std::vector<StepField> stateFields(const State& s)
{
    auto key = [&](const char* name) { return s.name + std::string(name); };
    return {radio(s.layout, key("Layout"), WORDS, s.defaultLayout, LAYOUTS),
            radio(s.edge, key("LayShow"), WHOLE, 1, EDGES),
            input(s.offx, key("Offx"), WHOLE, {choice(0, s.zeroOffset)}),
            input(s.offy, key("Offy"), WHOLE, {choice(0, s.zeroOffset)}),
            input(s.alpha, key("Alpha"), NUMBER, {s.defaultAlpha}),
            input(s.scaleX, key("ScaleX"), NUMBER, {plain(1)}),
            input(s.scaleY, key("ScaleY"), NUMBER, {plain(1)})};
}

/// How a display appears, or disappears: the names of its fields, and the texts for them and for the ways.
struct Phase
{
    const char *style, *time, *ease;
    int64_t styleTitle, timeTitle, easeTitle;
    int64_t fade, move, scale;
};

std::vector<StepField> phaseFields(const Phase& p)
{
    std::vector<Choice> ways{choice(1, p.fade), choice(2, p.move), choice(3, p.scale)};
    return {{p.styleTitle, p.style, WHOLE, EditorKind::Check, 0, std::move(ways)},
            input(p.timeTitle, p.time, NUMBER, {plain(1)}),
            radio(p.easeTitle, p.ease, WORDS, 1, EASES)};
}

/// The fields for what a display shows: a picture, a figure or words. The long numbers are ids of texts.
std::vector<StepField> contentFields()
{
    return {
        // A picture, an animated effect or figure, or particles.
        radio(500000375, "nodeType", WHOLE, 1, {choice(0, 500000472), choice(1, 500000560), choice(2, 500000456)}),
        {500000638,
         "url",
         WORDS,
         EditorKind::Browse,
         1,
         {plain("image/story/1.png"), plain("2031"), plain("particle/flash_or.plist")}},
        // The middle part of a picture, which is stretched, or the animations of a figure or effect.
        input(500000514, "scale9", WORDS,
              {choice("", 500000878), choice("move,true,skill0,true,move,true", 500000346)}),
        // As large as the picture itself, as the screen, or as the words.
        radio(500000488, "imageSizeStyle", WHOLE, 1,
              {choice(0, 500000566), choice(1, 500000520), choice(2, 500000742)}),
        input(500000849, "imageScaleX", NUMBER, {choice(1, 500000887)}),
        input(500000699, "imageScaleY", NUMBER, {choice(1, 500000887)}),
        input(500000627, "text", WORDS, {choice("", 500000102)}),
        input(500000716, "textInterval", NUMBER, {choice(0, 500000042)}),
        input(500000441, "textColor", WORDS, {choice("fffad2FF", 500000383)}),
        input(500000898, "strokeColor", WORDS, {choice("000000FF", 500000771)}),
        radio(500000077, "textAlign", WHOLE, 1, {choice(1, 500000669), choice(0, 1346)}),
        input(500000867, "textWidth", WHOLE, {choice(0, 500000197)}),
        input(500000219, "textSize", WHOLE, {choice(20, 500000450)}),
        // Displays with a higher level cover the others.
        input(500000482, "level", WHOLE, {choice(0, 500000870)}),
        // Changes of the brightness: "1,0.5;0,1" means half as bright for a second, then normal.
        input(500000899, "dark", WORDS, {choice("", 500000378)}),
    };
}

/// All fields of a display: what it shows, and how it appears, stays and disappears. The long numbers are ids of texts.
std::vector<StepField> displayFields()
{
    const State start{.name = 's',
                      .layout = 500000355,
                      .edge = 500000338,
                      .offx = 500000737,
                      .offy = 500000024,
                      .alpha = 500000048,
                      .scaleX = 500000712,
                      .scaleY = 500000773,
                      .defaultLayout = 1,
                      .zeroOffset = 500000826,
                      .defaultAlpha = choice(1, 500000041)};
    const State shown{.name = 'd',
                      .layout = 500000018,
                      .edge = 500000106,
                      .offx = 500000345,
                      .offy = 500000648,
                      .alpha = 500000342,
                      .scaleX = 500000169,
                      .scaleY = 500000480,
                      .defaultLayout = 1,
                      .zeroOffset = 500000045,
                      .defaultAlpha = choice(1, 500000041)};
    const State hidden{.name = 'h',
                       .layout = 500000115,
                       .edge = 500000465,
                       .offx = 500000142,
                       .offy = 500000280,
                       .alpha = 500000342,
                       .scaleX = 500000307,
                       .scaleY = 500000689,
                       .defaultLayout = 2,
                       .zeroOffset = 500000073,
                       .defaultAlpha = choice(0, 500000322)};
    const Phase appears{.style = "showStyle",
                        .time = "showTime",
                        .ease = "showEase",
                        .styleTitle = 500000295,
                        .timeTitle = 500000847,
                        .easeTitle = 500000924,
                        .fade = 500000747,
                        .move = 500000241,
                        .scale = 500000105};
    const Phase disappears{.style = "hideStyle",
                           .time = "hideTime",
                           .ease = "hideEase",
                           .styleTitle = 500000681,
                           .timeTitle = 500000039,
                           .easeTitle = 500000608,
                           .fade = 500000831,
                           .move = 500000097,
                           .scale = 500000105};
    auto all = contentFields();
    auto add = [&](std::vector<StepField> more) { std::ranges::move(more, std::back_inserter(all)); };
    add(stateFields(start));
    add(phaseFields(appears));
    add(stateFields(shown));
    add({input(500000404, "stayTime", NUMBER, {choice(1, 500000677)}),
         // How it shakes: style, seconds for each move, distance, seconds in all, and delay. By default it doesn't.
         input(500000757, "shakeStyle", WORDS, {choice("4,0.034,7,0,0", 500000585)})});
    add(phaseFields(disappears));
    add(stateFields(hidden));
    return all;
}

}

std::string Shown::string() const
{
    return text ? ::text(text) : words;
}

const std::vector<StepCommand>& stepCommands()
{
    // The long numbers are ids of texts. What a field does stands with its command in commands.cpp.
    using enum CommandKind;
    static const std::vector<StepCommand> ALL{
        {"empty", 500000428, Other, {}},
        {"hideUI",
         500000374,
         Other,
         {radio(500000113, "show", ValueType::Bool, 1, {choice(false, 500000492), choice(true, 500000297)}),
          radio(500000447, "isMove", ValueType::Bool, 1, {choice(false, 500000239), choice(true, 500000444)})}},
        {"say2", 500000251, Words, {talks()}}, // lines in the dialogue box
        {"defNpc",
         500000387,
         People,
         {input(500000571, "npcid", WHOLE, {plain(0)}), input(500000086, "name", WORDS), id(),
          radio(500000981, "side", WHOLE, 1, {SIDES[0], SIDES[1]}), pos(), x(), y(), offx(), offy(), face()}},
        {"deleteNpc", 500000191, People, {id()}},
        {"showNpc", 500000565, People, {id(), side(), pos(), x(), y(), face()}},
        {"hideNpc", 500000027, People, {id()}},
        {"moveTo", 500000646, People, {id(), side(), pos(), x(), y(), offx(), offy(), face(), speed()}},
        {"faceTo", 500000684, People, {id(), face("side")}}, // only here `side` is the direction in which to look
        {"action", 500000301, People, {id(), actionName(), loop()}},
        // Speech bubbles: of an actor, of a random fighter of a side, of several actors at once.
        {"say", 500000536, Words, {id(), face(), time(), talk(), frame(), color()}},
        {"say3", 500001002, Words, {side(), face(), time(), talk(), frame(), color()}},
        {"addTalks", 500000623, Words, {talks()}},
        {"standBy", 500000248, People, {side()}},
        {"effect", // over the screen; "effect1" is on the stage and moves with the camera
         500000662,
         Stage,
         {{500000538, "url", WORDS, EditorKind::Browse, 1, {choice("3011", 500000186)}},
          actionName(),
          loop(),
          input(500000496, "loopTime", NUMBER, {choice(5, 500000306)}),
          input(500000482, "level", WHOLE, {choice(0, 500000870)}),
          input(500000712, "sScaleX", NUMBER, {plain(1)}),
          input(500000773, "sScaleY", NUMBER, {plain(1)}),
          side(),
          pos(),
          x(),
          y(),
          offx(),
          offy(),
          speed(),
          radio(500000955, "destSide", WHOLE, 3, SIDES),
          radio(500000266, "destPos", WHOLE, 1, PLACES),
          input(500000930, "destx", NUMBER),
          input(500000931, "desty", NUMBER),
          input(500000345, "destOffx", NUMBER, {choice(0, 500000287)}),
          input(500000648, "destOffy", NUMBER, {choice(0, 500000287)})}},
        {"changeBGM", 500000476, Stage, {soundUrl()}},
        {"playsound", 500000978, Stage, {soundUrl()}},
        {"shake",
         500000506,
         Stage,
         {radio(500000610, "style", NUMBER, 1,
                {choice(1, 500000437), choice(2, 500000859), choice(3, 500000552), choice(4, 500000161)}),
          time()}},
        {"camera",
         500000426,
         Stage,
         {input(500000940, "idx", NUMBER, {choice(1, 500000389)}), x(), y(), offx(), offy(),
          input(500000105, "scale", NUMBER, {choice(1, 500000779)}), time()}},
        {"screenMask",
         500000286,
         Stage,
         {radio(500000113, "hide", WHOLE, 2, {choice(1, 500000257), choice(0, 500000823)}),
          input(500000190, "actionTime", NUMBER, {plain(1)}), input(500000496, "showTime", NUMBER, {plain(1)}),
          input(500000915, "fromAlpha", NUMBER, {plain(1)})}},
        {"display", 500000454, Stage, displayFields()},
        {"place",
         500001103,
         Stage,
         {input(500000638, "url", WORDS, {plain("battle_forest")}), input(500001108, "decoration", WHOLE, {plain(0)})}},
        {"effect1",
         500001104,
         Stage,
         {input(500000638, "url", WORDS, {plain("sh5")}), id(), actionName(), loop(), side(), pos(), x(), y(), speed(),
          input(500000930, "destx", NUMBER), input(500000931, "desty", NUMBER)}},
        {"put",
         500001105,
         Stage,
         {input(500000638, "url", WORDS, {plain("map_lamp")}), id(), x(), y(),
          input(500001111, "scale", NUMBER, {plain(1)}),
          radio(500001109, "front", ValueType::Bool, 2, {choice(true, 500000297), choice(false, 500000492)}),
          radio(500001110, "shines", ValueType::Bool, 2, {choice(true, 500000297), choice(false, 500000492)})}},
        {"take", 500001106, Stage, {id(), time()}},
        {"light", 500001107, Stage, {input(500000709, "color", WORDS, {plain("ffffff")}), time()}},
    };
    return ALL;
}

const StepCommand* stepCommand(const std::string& type)
{
    auto found = std::ranges::find(stepCommands(), type, &StepCommand::type);
    return found == stepCommands().end() ? nullptr : &*found;
}

const StepCommand* entryCommand(const std::string& type)
{
    static const StepCommand TALK{"",
                                  500000811,
                                  CommandKind::Words,
                                  {input(500000035, "id", WORDS), input(500000638, "url", WORDS),
                                   input(500000086, "name", WORDS), radio(500000981, "side", WHOLE, 1, SIDES), talk(),
                                   input(1131, "time", NUMBER, {choice(1, 500000443)}),
                                   input(500000404, "last", NUMBER, {choice(1, 500000443)}),
                                   radio(500000943, "frame", WHOLE, 1, {plain(1), plain(2)})}};
    if (type == "say2") // lines in the dialogue box
        return &TALK;
    if (type == "addTalks") // speech bubbles
        return stepCommand("say");
    return nullptr;
}

const StepField& delayField()
{
    static const StepField FIELD = input(500000851, "delay", NUMBER, {choice(0, 500000247)});
    return FIELD;
}

Json StepField::fallback() const
{
    return usual > 0 ? choices[static_cast<size_t>(usual - 1)].value : Json();
}

Json StepField::read(const std::string& text) const
{
    constexpr const char* NOTHING = "nil"; // stored stories write a missing value like this
    for (auto& one : choices)
        if (one.shown.string() == text)
            return one.value;
    auto number = vz::toNumber(text);
    switch (type) {
    case ValueType::Whole: // is never removed: anything but a number means 0
        return static_cast<int64_t>(std::floor(number.value_or(0)));
    case ValueType::Number:
        if (text.empty() || text == NOTHING)
            return 0.;
        return number ? Json(*number) : Json(); // other words remove it
    case ValueType::Bool:
        return text == "true";
    default: // an empty text is a value like any other, so only this word removes the field
        return text == NOTHING ? Json() : Json(text);
    }
}

static std::string textOf(const Json& value)
{
    return value.is_string()   ? value.get<std::string>()
           : value.is_number() ? vz::numberText(value.get<double>())
                               : value.dump();
}

/// Null is the value of a field that the step lacks.
std::string StepField::write(const Json& value) const
{
    return value.is_null() ? "" : textOf(value);
}

std::string summary(const StoryStep& step)
{
    std::string made;
    for (auto& [key, value] : step.items())
        made += fmt::format("{}{}={}", made.empty() ? "" : ",", key, textOf(value));
    return made;
}

}
