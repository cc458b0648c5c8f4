#pragma once
#include <cstdint>
#include <nlohmann/json_fwd.hpp>
#include <string>

/// A game server, as the operations service lists it.
struct ServerInfo
{
    enum Status { Normal = 1, New = 2, Busy = 3, Maintenance = 4 }; // beyond: closed in one way or another

    int64_t server_id = 0; // begins with its operator, ends with the number that players see
    std::string server_name;
    int64_t status = Normal;
    int64_t first_opentime = 0;
    int64_t op_sid = 0; // the operator's own id
    std::string socket_domain;
    std::string socket_port;
    bool is_recommend = false;
    int64_t sortId = 0; // the greatest stands first
    bool open_new = false;

    /// From either form in which the list comes.
    static ServerInfo from(const nlohmann::json& entry);

    /// Its first four digits, and its last.
    int64_t opKey() const;
    int64_t number() const { return server_id % 10000; }
};

/// Which servers are closed for repair: those, or all.
struct Maintenance
{
    bool all = false;
    std::vector<int64_t> servers;

    bool covers(int64_t server) const;
};
