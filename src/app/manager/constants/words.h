#pragma once
#include <cstdint>

/// Texts that several files use. Where two say the same, the tables can still word them apart. A text that only one
/// file uses is named there, as `TEXT_…`.

// Answers and buttons
inline constexpr int64_t WORD_OK = 14;
inline constexpr int64_t WORD_CONFIRM = 2009;
inline constexpr int64_t WORD_ALL_RIGHT = 48110;
inline constexpr int64_t WORD_YES = 9031;
inline constexpr int64_t WORD_CANCEL = 2003;
inline constexpr int64_t WORD_CALL_OFF = 48377;
inline constexpr int64_t WORD_ACTIVATE = 8;
inline constexpr int64_t WORD_STRENGTHEN = 9;
inline constexpr int64_t WORD_CHALLENGE = 1021;
inline constexpr int64_t WORD_USE = 2011;
inline constexpr int64_t WORD_TAKE_APART = 2214;
inline constexpr int64_t WORD_COMPOSE = 2217;
inline constexpr int64_t WORD_MAKE = 990129;
inline constexpr int64_t WORD_EXCHANGE = 9117;
inline constexpr int64_t WORD_REPLACE = 996018;
inline constexpr int64_t WORD_TAKE_OFF = 996041;
inline constexpr int64_t WORD_SET_IN = 4147;
inline constexpr int64_t WORD_NOT_LEARNED = 48603;
inline constexpr int64_t WORD_REFINE = 990126;
inline constexpr int64_t WORD_START_ANEW = 48157;
inline constexpr int64_t WORD_RESET = 48462;
inline constexpr int64_t WORD_SWEEP = 990010;
inline constexpr int64_t WORD_TRY_OUT = 1574;
inline constexpr int64_t WORD_GO = 48172;
inline constexpr int64_t WORD_GO_THERE = 48737;
inline constexpr int64_t WORD_GO_ON = 48228;
inline constexpr int64_t WORD_TAP_TO_GO_ON = 4238;
inline constexpr int64_t WORD_SKIP = 48252;
inline constexpr int64_t WORD_SKIP_ANIMATION = 48478;
inline constexpr int64_t WORD_LOOK = 4439;
inline constexpr int64_t WORD_WATCH = 91200005;
inline constexpr int64_t WORD_SHARE = 48226;
inline constexpr int64_t WORD_SEND = 91200002;
inline constexpr int64_t WORD_ACCEPT = 91200041;
inline constexpr int64_t WORD_REFUSE = 91200042;
inline constexpr int64_t WORD_ADD = 1419;
inline constexpr int64_t WORD_EDIT = 500000777;
inline constexpr int64_t WORD_DELETE = 500000016;
inline constexpr int64_t WORD_SIGN_IN = 48700;
inline constexpr int64_t WORD_TAP_TO_CHOOSE = 500000658;

// Claiming
inline constexpr int64_t WORD_CLAIM = 1026;
inline constexpr int64_t WORD_CLAIMED = 1027;
inline constexpr int64_t WORD_PICK_UP = 1063;
inline constexpr int64_t WORD_PICKED_UP = 1062;
inline constexpr int64_t WORD_COLLECT = 6004;
inline constexpr int64_t WORD_COLLECTED = 6012;
inline constexpr int64_t WORD_FETCH = 9118;
inline constexpr int64_t WORD_RECEIVE = 2265;
inline constexpr int64_t WORD_CLAIM_ALL = 7004;
inline constexpr int64_t WORD_CLAIM_PRIZES = 48152;
inline constexpr int64_t WORD_PRIZES_CLAIMED = 48153;
inline constexpr int64_t WORD_PRIZES = 48018;
inline constexpr int64_t WORD_PRIZES_WON = 2612;
inline constexpr int64_t WORD_PRIZES_GAINED = 48229;
inline constexpr int64_t WORD_POINT_PRIZES = 2098;
inline constexpr int64_t WORD_BOX = 2319;
inline constexpr int64_t WORD_BOX_PRIZES = 1592;
inline constexpr int64_t WORD_GAINS = 2227;
inline constexpr int64_t WORD_GAINED = 4356;
inline constexpr int64_t WORD_YIELDS = 2656;
inline constexpr int64_t WORD_COMES_BACK = 4465;

// Titles
inline constexpr int64_t WORD_NOTICE = 2014;
inline constexpr int64_t WORD_TIP = 40;
inline constexpr int64_t WORD_HINT = 14007;
inline constexpr int64_t WORD_REMINDER = 48464;
inline constexpr int64_t WORD_PLEASE_CONFIRM = 1042;
inline constexpr int64_t WORD_ANNOUNCEMENT = 2454;
inline constexpr int64_t WORD_RULES = 2047;
inline constexpr int64_t WORD_RULES_OF_PLAY = 2229;
inline constexpr int64_t WORD_REGULATIONS = 48281;
inline constexpr int64_t WORD_EXPLANATION = 4112;
inline constexpr int64_t WORD_HELP = 48078;
inline constexpr int64_t WORD_OVERVIEW = 48856;
inline constexpr int64_t WORD_DETAILS = 48239;
inline constexpr int64_t WORD_GET_STRONGER = 2670;

// Whether it is open, done or enough
inline constexpr int64_t WORD_NOT_YET_AVAILABLE = 36;
inline constexpr int64_t WORD_NOT_OPEN = 2675;
inline constexpr int64_t WORD_OPENS_AT_LEVEL = 2396;
inline constexpr int64_t WORD_NEEDS_LEVEL = 990217;
inline constexpr int64_t WORD_NEEDS_PLAYER_LEVEL = 990114;
inline constexpr int64_t WORD_OPENS_AT_STARS = 996092;
inline constexpr int64_t WORD_ACTIVE = 2367;
inline constexpr int64_t WORD_OWNED = 990006;
inline constexpr int64_t WORD_NOT_REACHED = 3166;
inline constexpr int64_t WORD_LIMIT_REACHED = 4056;
inline constexpr int64_t WORD_SUCCESS = 500001020;
inline constexpr int64_t WORD_OVER = 48059;
inline constexpr int64_t WORD_FIGHT_OVER = 48024;
inline constexpr int64_t WORD_EVENT_OVER = 48299;
inline constexpr int64_t WORD_EVENT_ENDED = 48145;
inline constexpr int64_t WORD_EVENT_CLOSED = 4283;

// Numbers
inline constexpr int64_t WORD_POWER = 0;
inline constexpr int64_t WORD_MIGHT = 4451;
inline constexpr int64_t WORD_STRENGTH = 990724;
inline constexpr int64_t WORD_POWER_OF = 91200063;
inline constexpr int64_t WORD_ADVISED_POWER = 2669;
inline constexpr int64_t WORD_RECOMMENDED_POWER = 48638;
inline constexpr int64_t WORD_LEVEL = 10;
inline constexpr int64_t WORD_LEVEL_IS = 2428;
inline constexpr int64_t WORD_LV_OF = 4053;
inline constexpr int64_t WORD_LV = 91100491;
inline constexpr int64_t WORD_LEVEL_UNIT = 45;
inline constexpr int64_t WORD_LEVEL_NOW = 48118;
inline constexpr int64_t WORD_NAME_AND_LEVEL = 990137;
inline constexpr int64_t WORD_EXPERIENCE = 2322;
inline constexpr int64_t WORD_POTENTIAL = 4212;
inline constexpr int64_t WORD_ALL_ATTRIBUTES = 996006;
inline constexpr int64_t WORD_ATTRIBUTES = 4436;
inline constexpr int64_t WORD_QUANTITY = 2213;
inline constexpr int64_t WORD_AT_MOST = 2212;
inline constexpr int64_t WORD_TIMES_SIGN = 2299;
inline constexpr int64_t WORD_TIMES_AS_MUCH = 48210;
inline constexpr int64_t WORD_DOUBLE = 48233;
inline constexpr int64_t WORD_TIMES = 48214;
inline constexpr int64_t WORD_TIMES_LEFT = 2330;
inline constexpr int64_t WORD_FREE_TIMES = 2091;
inline constexpr int64_t WORD_TIMES_BOUGHT = 1074;
inline constexpr int64_t WORD_IN_BRACKETS = 2369;
inline constexpr int64_t WORD_EXCLAMATION = 2344;

// Time
inline constexpr int64_t WORD_HOURS = 1069;
inline constexpr int64_t WORD_DAYS = 1070;
inline constexpr int64_t WORD_DAYS_LONG = 48666;
inline constexpr int64_t WORD_DAYS_AND_TIME = 48264;
inline constexpr int64_t WORD_HOURS_AGO = 91200020;
inline constexpr int64_t WORD_ONLINE = 91200019;
inline constexpr int64_t WORD_TIME_LEFT = 1581;
inline constexpr int64_t WORD_REMAINING_TIME = 48466;
inline constexpr int64_t WORD_ENDS_IN = 48144;
inline constexpr int64_t WORD_TIME_TO_GO = 4281;
inline constexpr int64_t WORD_EVENT_TIME = 48170;
inline constexpr int64_t WORD_THIS_WEEK = 9504461;
inline constexpr int64_t WORD_PRIZES_ON_MONDAY = 9504464;

// Buying
inline constexpr int64_t WORD_BUY = 2033;
inline constexpr int64_t WORD_PURCHASE = 48127;
inline constexpr int64_t WORD_SELL = 2750;
inline constexpr int64_t WORD_BUY_QUANTITY = 2328;
inline constexpr int64_t WORD_COST = 2329;
inline constexpr int64_t WORD_DISCOUNT = 1383;
inline constexpr int64_t WORD_FORMER_PRICE = 99000015;
inline constexpr int64_t WORD_BOUGHT = 99000014;
inline constexpr int64_t WORD_STOCK_LEFT = 99000001;
inline constexpr int64_t WORD_SOLD_OUT = 99000002;
inline constexpr int64_t WORD_ALL_EXCHANGED = 500000967;
inline constexpr int64_t WORD_FREE = 2516;
inline constexpr int64_t WORD_REFRESH = 2025;
inline constexpr int64_t WORD_NOT_ENOUGH = 2426;
inline constexpr int64_t WORD_NOT_ENOUGH_GOLD = 26;
inline constexpr int64_t WORD_RECHARGE = 2035;
inline constexpr int64_t WORD_GO_RECHARGE = 6013;
inline constexpr int64_t WORD_DIAMONDS = 48159;
inline constexpr int64_t WORD_VIP_GIFT = 99000013;
inline constexpr int64_t WORD_GIFT_CODE = 48395;
inline constexpr int64_t WORD_CRITICAL = 2306;
inline constexpr int64_t WORD_CONGRATULATIONS = 48129;
inline constexpr int64_t WORD_WAYS_TO_GET = 2301;
inline constexpr int64_t WORD_GUILD_STORE_LOCKED = 2592;

// Places
inline constexpr int64_t WORD_BAG = 2000;
inline constexpr int64_t WORD_STORES = 2021;
inline constexpr int64_t WORD_MAILBOX = 6000;
inline constexpr int64_t WORD_ARENA = 1034;
inline constexpr int64_t WORD_TOURNAMENT = 2117;
inline constexpr int64_t WORD_PAGODA = 2042;
inline constexpr int64_t WORD_TOWER = 151231;

// Players and rankings
inline constexpr int64_t WORD_PLAYER = 4102;
inline constexpr int64_t WORD_GUILD = 1055;
inline constexpr int64_t WORD_GUILD_NAME = 4100;
inline constexpr int64_t WORD_ITS_GUILD = 48012;
inline constexpr int64_t WORD_RANKING = 2048;
inline constexpr int64_t WORD_LEADERBOARD = 4098;
inline constexpr int64_t WORD_TOP_LIST = 9504321;
inline constexpr int64_t WORD_NOBODY_LISTED = 4485;
inline constexpr int64_t WORD_RANK = 1058;
inline constexpr int64_t WORD_PLACE = 1035;
inline constexpr int64_t WORD_TOP_PLACES = 1046;
inline constexpr int64_t WORD_BEST_RANK = 1397;
inline constexpr int64_t WORD_NOBODY_YET = 1076;
inline constexpr int64_t WORD_ALL = 990042;
inline constexpr int64_t WORD_POINTS = 48046;
inline constexpr int64_t WORD_SCORE = 4124;
inline constexpr int64_t WORD_POINTS_GAINED = 2619;
inline constexpr int64_t WORD_POINTS_OF = 990064;
inline constexpr int64_t WORD_POINTS_NOW = 3165;
inline constexpr int64_t WORD_GRADE = 9091;

// Fights
inline constexpr int64_t WORD_LINE_UP = 1119;
inline constexpr int64_t WORD_TEAM = 1462;
inline constexpr int64_t WORD_TEAM_SPELLS = 150411;
inline constexpr int64_t WORD_TEAM_SPELL_DAMAGE = 4500;
inline constexpr int64_t WORD_IN_OTHER_TEAM = 48732;
inline constexpr int64_t WORD_REPORTS = 1051;
inline constexpr int64_t WORD_FIGHTS = 48230;
inline constexpr int64_t WORD_NOT_RECORDED = 1142;
inline constexpr int64_t WORD_ROUND = 48058;
inline constexpr int64_t WORD_WON = 48425;
inline constexpr int64_t WORD_LOST = 48426;
inline constexpr int64_t WORD_VICTORIES = 48061;
inline constexpr int64_t WORD_DEFEATS = 48062;
inline constexpr int64_t WORD_SEEKING_OPPONENT = 9085;
inline constexpr int64_t WORD_NO_OPPONENT = 9072;
inline constexpr int64_t WORD_CHALLENGE_IN_ROW = 1040;
inline constexpr int64_t WORD_FAST_CLIMB = 2065;
inline constexpr int64_t WORD_CLEAR_AT_ONCE = 2394;
inline constexpr int64_t WORD_DROPS = 48209;
inline constexpr int64_t WORD_BUFF = 1614;
inline constexpr int64_t WORD_BUFFS_NOW = 48274;
inline constexpr int64_t WORD_TOP_OF_TOWER = 48646;
inline constexpr int64_t WORD_FLOOR = 48650;
inline constexpr int64_t WORD_STORIES = 990209;

// Heroes
inline constexpr int64_t WORD_HEROES = 28;
inline constexpr int64_t WORD_HERO = 48461;
inline constexpr int64_t WORD_IN_LINE_UP = 990004;
inline constexpr int64_t WORD_CAN_CALL = 990005;
inline constexpr int64_t WORD_NEW_COMPANION = 990501;
inline constexpr int64_t WORD_HERO_CARD = 990119;
inline constexpr int64_t WORD_HERO_TALK = 990120;
inline constexpr int64_t WORD_NO_FRIENDS = 990143;
inline constexpr int64_t WORD_AT_A_GLANCE = 990113;
inline constexpr int64_t WORD_SPELL_AT_STEP = 990112;
inline constexpr int64_t WORD_LEVEL_UP = 4002;
inline constexpr int64_t WORD_AWAKENED_STEP = 4022;
inline constexpr int64_t WORD_STARS_AND_STEP = 4230;
inline constexpr int64_t WORD_ADVANCED_STEP = 4232;
inline constexpr int64_t WORD_REFINED_STEP = 990128;
inline constexpr int64_t WORD_NO_MATERIALS = 990125;
inline constexpr int64_t WORD_REFINEMENTS = 500000250;
inline constexpr int64_t WORD_NO_MODEL = 500000581;
inline constexpr int64_t WORD_NO_HERO = 500000403;
inline constexpr int64_t WORD_NOT_FOUND = 500000860;

// Dragon souls, constellations and runes
inline constexpr int64_t WORD_DRAGON_CRYSTALS = 996073;
inline constexpr int64_t WORD_DRAGON_SOULS = 9830001;
inline constexpr int64_t WORD_DRAGON_PARTS = 996081;
inline constexpr int64_t WORD_DRAGON_LOCKED = 996031;
inline constexpr int64_t WORD_CONSTELLATIONS = 9600004;
inline constexpr int64_t WORD_RUNES = 992001;
inline constexpr int64_t WORD_KEEP_NEW = 992008;
inline constexpr int64_t WORD_KEEP_OLD = 992009;
inline constexpr int64_t WORD_WAKE_BY_DIAMONDS = 992026;
inline constexpr int64_t WORD_REBIRTH_TABS = 4341;

// Draws
inline constexpr int64_t WORD_DRAW_FREE = 1082;
inline constexpr int64_t WORD_DRAW_ONE = 2547;
inline constexpr int64_t WORD_DRAW_TEN = 2548;
inline constexpr int64_t WORD_DRAWS_LEFT = 48680;
inline constexpr int64_t WORD_DRAW_RECORDS = 990061;
inline constexpr int64_t WORD_DRAW_STORE = 500000119;
inline constexpr int64_t WORD_WISH_PRIZES = 500000862;
inline constexpr int64_t WORD_WISH_CARE = 91100166;

// Activities
inline constexpr int64_t WORD_MEAL = 6002;
inline constexpr int64_t WORD_MEAL_NEXT = 8044;
inline constexpr int64_t WORD_MEAL_READY = 8045;
inline constexpr int64_t WORD_MEAL_RULES = 8046;
inline constexpr int64_t WORD_MEALS = 9126;
inline constexpr int64_t WORD_FUND = 9127;
inline constexpr int64_t WORD_FUND_NEEDS_VIP = 48120;
inline constexpr int64_t WORD_CARNIVAL_HEAT = 3004;
inline constexpr int64_t WORD_VIP = 500000141;
inline constexpr int64_t WORD_SERVER = 500000563;
inline constexpr int64_t WORD_SERVER_NUMBER = 4335;
inline constexpr int64_t WORD_MUSIC = 48380;
inline constexpr int64_t WORD_SOUNDS = 48382;

// The player and friends
inline constexpr int64_t WORD_RENAME = 1481;
inline constexpr int64_t WORD_CHANGE_HEAD = 2763;
inline constexpr int64_t WORD_CHANGE_FIGURE = 2764;
inline constexpr int64_t WORD_PRIVATE_TALK = 91200003;
inline constexpr int64_t WORD_NOTHING_SAID = 91200013;
inline constexpr int64_t WORD_FIND_FRIENDS = 91200036;
inline constexpr int64_t WORD_BAN = 91200045;
inline constexpr int64_t WORD_ASK_BAN = 91200048;
inline constexpr int64_t WORD_ADOPTED = 1275;
inline constexpr int64_t WORD_IN_FAVOUR = 2571;
inline constexpr int64_t WORD_AGAINST = 2572;
inline constexpr int64_t WORD_BUG = 2579;
inline constexpr int64_t WORD_SUGGESTION = 2580;

// Guild
inline constexpr int64_t WORD_GUILD_MEMBERS = 1250;
inline constexpr int64_t WORD_GUILD_LOG = 1253;
inline constexpr int64_t WORD_GUILD_NOTICE = 2247;
inline constexpr int64_t WORD_GUILD_NOTICE_HINT = 2255;
inline constexpr int64_t WORD_LEAVE_GUILD = 2257;
inline constexpr int64_t WORD_GUILD_EXPERIENCE = 2431;
inline constexpr int64_t WORD_GUILD_MONEY = 2432;
inline constexpr int64_t WORD_GUILD_APPROVAL = 2437;
inline constexpr int64_t WORD_GUILD_SALARY = 91200113;
inline constexpr int64_t WORD_GUILD_MASS_MAIL = 91200119;
inline constexpr int64_t WORD_GUILD_BADGE = 91200120;
inline constexpr int64_t WORD_GUILD_BOX = 4257;
inline constexpr int64_t WORD_GUILD_BOSS = 48527;
inline constexpr int64_t WORD_BOSS_TIMES_LEFT = 4409;
inline constexpr int64_t WORD_BOSS_RUNS = 5022;
inline constexpr int64_t WORD_BOSS_CHASE = 5023;
inline constexpr int64_t WORD_BOSS_LAST_BLOW = 91200302;
inline constexpr int64_t WORD_BOSS_CLEAR_BOXES = 91200303;
inline constexpr int64_t WORD_BOSS_TOMORROW = 91200304;
inline constexpr int64_t WORD_BOSS_RULES = 91200310;

// Tournament
inline constexpr int64_t WORD_MATCH_SIGN_UP = 1098;
inline constexpr int64_t WORD_MATCH_FINAL = 1109;
inline constexpr int64_t WORD_MATCH_REVIEW = 1146;
inline constexpr int64_t WORD_MATCH_BOW = 1409;
inline constexpr int64_t WORD_MATCH_TEAM_A = 8063;
inline constexpr int64_t WORD_MATCH_TEAM_B = 8064;
inline constexpr int64_t WORD_MATCH_DOUBLE_POINTS = 2645;
inline constexpr int64_t WORD_MATCH_BET = 48733;
inline constexpr int64_t WORD_MATCH_PLACES = 9506000; // the champion, then 2, 4, 8, 16, 32
inline constexpr int64_t WORD_MATCH_GROUPS = 9506010;
inline constexpr int64_t WORD_MATCH_PLAYOFF = 9506011;
inline constexpr int64_t WORD_MATCH_RULES = 9506014;
inline constexpr int64_t WORD_MATCH_PRIZES = 9506015;
inline constexpr int64_t WORD_MATCH_TEAMS = 9506016;
inline constexpr int64_t WORD_MATCH_RANK = 9506022;
inline constexpr int64_t WORD_MATCH_SCHEDULE = 9506023;
inline constexpr int64_t WORD_MATCH_POINTS = 9506024;
inline constexpr int64_t WORD_MATCH_BEGINS = 9506027;
inline constexpr int64_t WORD_MATCH_WON = 9506033;
inline constexpr int64_t WORD_MATCH_LOST = 9506034;
inline constexpr int64_t WORD_MATCH_EACH_STANDING = 9506035;
inline constexpr int64_t WORD_MATCH_EACH_FALLEN = 9506036;
inline constexpr int64_t WORD_MATCH_REPORT = 9506043;
inline constexpr int64_t WORD_MATCH_CHEER = 9506047;
inline constexpr int64_t WORD_MATCH_NOT_FOUGHT = 9506049;

// Towers, dungeon and the fields
inline constexpr int64_t WORD_PAGODA_REVIVE = 1508;
inline constexpr int64_t WORD_PAGODA_BOX = 1509;
inline constexpr int64_t WORD_PAGODA_TOP_BOX = 1607;
inline constexpr int64_t WORD_PAGODA_OPEN_BOX = 1615;
inline constexpr int64_t WORD_PAGODA_CHOOSE_BUFF = 1616;
inline constexpr int64_t WORD_PAGODA_LEAVE = 1617;
inline constexpr int64_t WORD_EXPLORE_REALM = 3133;
inline constexpr int64_t WORD_EXPLORE_RULES = 3146;
inline constexpr int64_t WORD_EXPLORE = 3152;
inline constexpr int64_t WORD_DUNGEON_MAP = 48438;
inline constexpr int64_t WORD_DUNGEON_DIG = 990234;
inline constexpr int64_t WORD_DUNGEON_GO_ON = 990235;
inline constexpr int64_t WORD_DUNGEON_MAP_PIECES = 990237;
inline constexpr int64_t WORD_ESCORT_REPORTS = 2152;
inline constexpr int64_t WORD_ESCORT_ARRIVES = 2421;
inline constexpr int64_t WORD_ESCORT_ROBBERIES_LEFT = 2631;
inline constexpr int64_t WORD_MINE_REPORTS = 9504322;
inline constexpr int64_t WORD_MINE_OUTPUT = 9504324;
inline constexpr int64_t WORD_MINE_A_MINUTE = 9504325;
inline constexpr int64_t WORD_MINE_GARRISON = 9504353;
inline constexpr int64_t WORD_RELIC_PROTECT = 9504400;
inline constexpr int64_t WORD_RELIC_EXPLORE = 9504401;
inline constexpr int64_t WORD_RELIC_COMPOSE = 9504402;
inline constexpr int64_t WORD_RELIC_TASKS = 9504403;
inline constexpr int64_t WORD_LADDER_POINTS = 9092;
inline constexpr int64_t WORD_HALVANE_POWER = 91100545;
inline constexpr int64_t WORD_HALVANE = 91100594;
inline constexpr int64_t WORD_HALVANE_INVITE = 91100667;
