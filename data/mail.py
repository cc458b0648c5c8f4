"""Mail, and announcements in chat and marquee."""
from rows import *

GREETING, PLAIN = '#ffe27a', '#ffffff'


def rich_text(lines):
    """The rich text of a mail. The first line is the greeting."""
    parts = []
    for k, line in enumerate(lines):
        if k:
            parts.append({'Type': 'NEW_LINE'})
        parts.append({'Type': 'MUL_TEXT', 'Color': PLAIN if k else GREETING, 'Text': line, 'FontSize': 20,
                      'OutlineColor': '#00000b', 'OutlineSize': 2})
    return as_json(parts)


def mails():
    for row in read_list('mail'):
        first = 26000000 + row.id * 10
        yield Row(entry=row.id, sender=row.sender if isinstance(row.sender, int) else set_text(first, row.sender),
                  sender_color=row.colour, subject=set_text(first + 1, row.title) if row.title else 0, subject_color=1,
                  body=set_text(first + 2, rich_text(row.texts)) if row.texts else 0, expires=7, link='0',
                  custom=int(row.words == 'server'))


def build():
    table('notice_info',
          [Row(entry=row.id, body=set_text(row.line, row.text), priority=row.urgent) for row in read_list('notices')])
    table('mail_info', mails())
