#pragma once
#include "app/config/Table.h"

/// The data tables in memory. Each is read from its file when somebody first asks for it, or a little earlier by the
/// login screen, which takes one a timer step from getLuaNameList(), so that its bar can move.
class Configs
{
public:
    /// The folder that the build has filled: NAME.bin, and text/NAME.
    void open(const std::string& folder);
    const std::string& folder() const { return folder_; }

    /// The tables worth a step of the loading bar, in their order; the others open too quickly to be noticed.
    std::vector<std::string> getLuaNameList() const;
    /// Every name of the manifest, those without a file too.
    std::vector<std::string> getLuaNameListAll() const;

    /// Reads a table now, from its encoded copy or from its text. A table that is there already stays. False when it
    /// has no file or a damaged one; the log then says which and why.
    bool loadLuaByProto(std::string_view name);
    bool loadLua(std::string_view name);

    /// Nothing for a table without a readable file.
    const Table* table(const Table::Form& form);

    /// The texts' language: "tw", "cn" ... Texts are read from the table of that name from now on.
    void setLanguage(const std::string& code);

    /// The revision of the data as a whole. Fight results carry it.
    int64_t revision() const;

private:
    using Reader = std::unique_ptr<Table>(const Table::Form&, std::string_view, std::string&);
    bool load(const Table::Form& form, const std::string& file, Reader read);
    std::string fileOf(const Table::Form& form) const;

    std::string folder_;
    std::string language_ = "tw";
    std::unordered_map<const Table::Form*, std::unique_ptr<Table>> tables_;
};
