"""All texts: those in texts/, and those that the other sources have added."""
import glob
import json
import os
import re
import sys

from rows import HERE, Row, TEXTS, rows_of, table

sys.path.append(os.path.join(HERE, '../tools'))
from simplified import simplified, words  # noqa: E402


def constant(file, name):
    """A number in src/app/rules/FILE.h."""
    with open(os.path.join(HERE, '../src/app/rules', file + '.h'), encoding='utf-8') as source:
        return int(re.search(r'\b%s = (\d+)[,;]' % name, source.read())[1])


def in_words(value):
    """5 -> 五, 12 -> 十二, ['12:00', '14:00'] -> 12:00到14:00"""
    if isinstance(value, list):
        return '、'.join(map(in_words, value)) if isinstance(value[0], list) else '到'.join(value)
    assert 0 < value < 100, 'no words for %s' % value
    tens, ones = divmod(value, 10)
    digits = ' 一二三四五六七八九'
    return '兩' if value == 2 else ((digits[tens] if tens > 1 else '') + ('十' if tens else '') + digits[ones]).strip()


def fill_in_rules():
    """Writes settings and constants into the texts that name them, so that these stay true."""
    settings = {row.key: row.value for row in rows_of('variables')}

    def value(found):
        file, name = found.groups()
        return in_words(constant(file, name) if file else json.loads(settings[name]))
    for number, text in TEXTS.items():
        TEXTS[number] = re.sub(r'(?<!%)\{(?:([a-z]+)\.)?([A-Z][A-Z_0-9]+)\}', value, text)


def build():
    for path in sorted(glob.glob(os.path.join(HERE, 'texts/*.txt'))):
        for line in open(path, encoding='utf-8').read().split('\n'):
            if line and line[0] != '#':
                number, _, text = line.partition(' ')
                assert int(number) not in TEXTS, '%s: text %s already is %s' % (path, line, TEXTS[int(number)])
                TEXTS[int(number)] = text.replace('\\n', '\n')
    fill_in_rules()
    numbers, texts = zip(*sorted(TEXTS.items()))
    for name, own in ('lang_tw', texts), ('lang_cn', simplified(texts)):
        table(name, [Row(id=number, text=text) for number, text in zip(numbers, own)])
    table('simplified_word', [Row(word=word, simplified=own) for word, own in words()])
    table('lang_jp', [Row(text='戦力')])
    table('lang_en', [Row(text='Power')])
