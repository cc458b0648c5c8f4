#pragma once
#include "app/views/common/LayerDialog.h"
#include "vz/GridView.h"

namespace heroes {

/// A window with a list of things, each with an optional button.
class ChoiceDialog : public LayerDialog
{
public:
    struct Row
    {
        vz::Ptr<Node> icon;
        std::string name;
        int quality = 1; // colours the name
        std::string words;
        std::string action = {}; // empty: no button
        std::function<void()> act = {};
        bool isDone = false; // grey
        bool staysOpen = false;
    };
    using List = std::function<std::vector<Row>()>;

    /// A button below the list.
    struct FootButton
    {
        std::string title;
        std::function<void()> act;
    };

    ChoiceDialog(std::string title, List list, std::string whenEmpty, FootButton foot = {})
        : LayerDialog(std::move(title), {620, 500}), list_(std::move(list)), whenEmpty_(std::move(whenEmpty)),
          foot_(std::move(foot))
    {}
    void build() override;
    void refresh();

private:
    vz::Ptr<Node> cellOf(const Row& row);

    List list_;
    std::string whenEmpty_;
    FootButton foot_;
    vz::GridView<Row>* rows_ = nullptr;
    vz::Label* empty_ = nullptr;
};

}
