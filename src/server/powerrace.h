#pragma once

namespace server {

class Server;

/// Notes the final ranking once the race is over. To be called before a day begins as well, so that players who were
/// away that evening, or the whole server, keep the place of that time.
void savePowerRaceIfOver(Server& server);

}
