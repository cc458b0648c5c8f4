"""Turns traditional Chinese into simplified Chinese."""
import subprocess

# Words that opencc would translate wrongly, or not at all
RIGHT = {'進階': '进阶', '開啟': '开启', '離線': '离线', '在線上': '在线', '往回撥': '往回拨', '查詢': '查询',
         '團長資料': '团长资料', '隊員資料': '队员资料', '妳': '你', '牠': '它', '舖': '铺', '搆': '够', '搧': '扇'}


def opencc(program, *options, text=None):
    return subprocess.run([program, *options], input=text, capture_output=True, check=True, encoding='utf-8').stdout


def simplified(texts):
    end = '\x1f\n'          # of each text, as some have several lines
    whole = end.join(texts)
    for word, right in RIGHT.items():
        whole = whole.replace(word, right)
    return opencc('opencc', '-c', 'tw2sp', text=whole).replace('擡', '抬').split(end)


def words():
    """All letters and short words that opencc knows, with the same in simplified Chinese."""
    longest = 3             # Longer words make no difference in any text of the game
    found = set(RIGHT)
    for name in 'TSCharacters', 'TSPhrases', 'TWPhrasesRev', 'TWVariantsRev', 'TWVariantsRevPhrases':
        file = f'/usr/share/opencc/{name}.ocd2'
        lines = opencc('opencc_dict', '-f', 'ocd2', '-t', 'text', '-i', file, '-o', '/dev/stdout').splitlines()
        found.update(line.split('\t')[0] for line in lines)
    found = sorted(word for word in found if len(word) <= longest)
    own = simplified(found)
    # A word that also stands for another one stays, and so does a text that is in simplified Chinese already
    return [(word, right) for word, right in zip(found, own) if word == right or word not in own]
