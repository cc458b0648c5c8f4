"""Heroes and monsters, from lists/heroes.txt and lists/monsters.txt."""
from rows import read_list

MAN, WOMAN = 1, 2
ATTACK, DEFEND, SUPPORT, CONTROL, GUIDE = 1, 2, 3, 4, 5
WORDS = dict(sex={'man': MAN, 'woman': WOMAN},
             vocation={'attack': ATTACK, 'defend': DEFEND, 'support': SUPPORT, 'control': CONTROL, 'guide': GUIDE})

HEROES = read_list('heroes', **WORDS)
MONSTERS = read_list('monsters', **WORDS)
HERO_OF = {hero.name: hero for hero in HEROES}
