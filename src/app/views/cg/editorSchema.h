#pragma once
#include "app/models/cg/stories.h"

/// What the story editor offers for each command.
namespace cg {

/// What a choice shows: the number of a text, or the words themselves.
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
    int usual; // which of the choices a new step has, from 1; 0: none
    std::vector<Choice> choices;

    bool isWritten() const { return kind != EditorKind::Radio && kind != EditorKind::Check; }
    /// What a step without the field gets, null for nothing.
    vz::Json fallback() const;
    /// What the player has written: a choice's words, or a value of this type.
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

/// In the order in which they are offered.
const std::vector<StepCommand>& stepCommands();
const StepCommand* stepCommand(const std::string& type);
/// What one entry of such a step's list holds, or nothing where it has none.
const StepCommand* entryCommand(const std::string& type);
/// Every step has it.
const StepField& delayField();
/// "id=wolf,type=hideNpc"
std::string summary(const StoryStep& step);

}
