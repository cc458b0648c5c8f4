#pragma once
#include "app/models/cg/stories.h"

/// The fields and choices that the story editor offers for each command.
namespace cg {

/// The text of a choice: the id of a text, or the words themselves.
struct Shown
{
    int64_t text = 0;
    std::string words = {};
    std::string string() const;
};

struct Choice
{
    Shown shown;
    vz::Json value; // null: the field is absent
};

enum class ValueType { Whole, Number, Text, Bool, List };
enum class EditorKind { Input, Browse, List, Radio, Check };

/// One field of a step.
struct StepField
{
    int64_t title;
    std::string key;
    ValueType type;
    EditorKind kind;
    int usual; // the default choice, from 1; 0: none
    std::vector<Choice> choices;

    /// The default value; null: the field is absent.
    vz::Json fallback() const;
    /// Converts an input to a value: the text of a choice, or a value of the field's type. Null removes the field.
    vz::Json read(const std::string& text) const;
    std::string write(const vz::Json& value) const;
};

enum class CommandKind { People, Words, Stage, Other };

struct StepCommand
{
    const char* type;
    int64_t title;
    CommandKind kind;
    std::vector<StepField> fields;
};

/// All commands, in the editor's order.
const std::vector<StepCommand>& stepCommands();
const StepCommand* stepCommand(const std::string& type);
/// The fields of each talk in a step's list of talks; null for steps without such a list.
const StepCommand* entryCommand(const std::string& type);
/// The field for the delay, which all steps have.
const StepField& delayField();
/// A step as text: "id=wolf,type=hideNpc"
std::string summary(const StoryStep& step);

}
