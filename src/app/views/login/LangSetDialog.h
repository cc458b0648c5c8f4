#pragma once
#include "app/views/common/BaseDialog.h"

/// Chooses the game's language, which changes with the next start of the client.
class LangSetDialog : public BaseDialog
{
public:
    LangSetDialog();
    void build() override;

private:
    void addRow(vz::Node& list, size_t index);
    void choose(const std::string& language);
    void confirm();

    std::string chosen_;
    std::map<std::string, vz::Node*> ticks_; // by language
};
