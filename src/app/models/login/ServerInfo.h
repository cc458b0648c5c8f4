#pragma once
#include <cstdint>
#include <nlohmann/json_fwd.hpp>
#include <string>

/// A game server, as the operations service lists it.
struct ServerInfo
{
    enum Status { Normal = 1, New = 2, Busy = 3, Maintenance = 4 }; // higher values: closed

    int64_t server_id = 0; // the first four digits are the operator, the last four the number that players see
    std::string server_name;
    int64_t status = Normal;
    int64_t first_opentime = 0;
    int64_t op_sid = 0; // the operator's own id
    std::string socket_domain;
    std::string socket_port;
    bool is_recommend = false;
    int64_t sortId = 0; // descending
    bool open_new = false;

    /// Reads an entry of the list, in either of its formats.
    static ServerInfo from(const nlohmann::json& entry);

    /// The first four digits of `server_id`, which stand for the operator, and the last four.
    int64_t opKey() const;
    int64_t number() const { return server_id % 10000; }
};

/// The servers that are closed for maintenance: some, or all.
struct Maintenance
{
    bool all = false;
    std::vector<int64_t> servers;

    bool covers(int64_t server) const;
};
