"""All texts: those in texts/, and those that the other sources have added."""
import glob
import os
import subprocess

from rows import HERE, Row, TEXTS, table


def simplified(rows):
    """The texts in simplified Chinese."""
    end = '\x1f\n'
    # Words that opencc would translate wrongly
    for word, right in (('進階', '进阶'), ('開啟', '开启'), ('離線', '离线'), ('在線上', '在线'), ('往回撥', '往回拨'),
                        ('查詢', '查询')):
        rows = [(number, text.replace(word, right)) for number, text in rows]
    texts = subprocess.run(['opencc', '-c', 'tw2sp'], input=end.join(text for _, text in rows), capture_output=True,
                           check=True, encoding='utf-8').stdout
    return list(zip((number for number, _ in rows), texts.split(end)))


def build():
    for path in sorted(glob.glob(os.path.join(HERE, 'texts/*.txt'))):
        for line in open(path, encoding='utf-8').read().split('\n'):
            if line and line[0] != '#':
                number, _, text = line.partition(' ')
                assert int(number) not in TEXTS, '%s: text %s already is %s' % (path, line, TEXTS[int(number)])
                TEXTS[int(number)] = text.replace('\\n', '\n')
    rows = sorted(TEXTS.items())
    table('lang_tw', [Row(id=number, text=text) for number, text in rows])
    table('lang_cn', [Row(id=number, text=text) for number, text in simplified(rows)])
    table('lang_jp', [Row(text='戦力')])
    table('lang_en', [Row(text='Power')])
