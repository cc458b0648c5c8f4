#pragma once
#include "app/config/Table.h"

/// The data tables in memory. Each is loaded when it is first needed. The login screen loads the large ones ahead of
/// time, one in each step of its progress bar.
class Configs
{
public:
    /// Opens the folder of the built tables: NAME.bin and text/NAME.
    void open(const std::string& folder);
    const std::string& folder() const { return folder_; }

    /// The tables that need a step of the progress bar, in their order. All others load too quickly to be noticed.
    std::vector<std::string> getLuaNameList() const;
    /// All names in the manifest, even those without a file.
    std::vector<std::string> getLuaNameListAll() const;

    /// Loads a table now, from its encoded rows. Does nothing when it is already loaded. False when the file is missing
    /// or damaged; the log then says which one and why.
    bool loadLuaByProto(std::string_view name);
    /// The same from its text, which is written like Lua. Only the developers' tools can make the game do this.
    bool loadLua(std::string_view name);

    /// Null for a table without a readable file.
    const Table* table(const Table::Form& form);

    /// The language of all texts from now on: "tw", "cn" and so on.
    void setLanguage(const std::string& code);

    /// The revision of all data together. Fight results contain it.
    int64_t revision() const;

private:
    using Reader = std::unique_ptr<Table>(const Table::Form&, std::string_view, std::string&);
    bool load(const Table::Form& form, const std::string& file, Reader read);
    std::string fileOf(const Table::Form& form) const;

    std::string folder_;
    std::string language_ = "tw";
    std::unordered_map<const Table::Form*, std::unique_ptr<Table>> tables_;
};
