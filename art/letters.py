"""Texts and numbers as pictures: letters with a gradient and a dark edge, in the fonts of the game."""
SANS, SERIF = 'Noto Sans CJK TC', 'Noto Serif CJK TC'

# font, slanted, upper and lower colour, edge colour, edge width as a share of the size
STYLES = dict(
    hit=(SANS, True, '#fff6c8', '#ff9a2e', '#5a1418', .13), crit=(SANS, True, '#fff27a', '#ff5a1f', '#5c0f1c', .14),
    heal=(SANS, True, '#f4ffd0', '#4fd04a', '#0f4a2a', .13), block=(SANS, True, '#ffffff', '#8fb6e8', '#1c2c66', .13),
    gold=(SANS, True, '#fffbe0', '#ffc531', '#6a2a0c', .13), label=(SANS, False, '#fff6dc', '#fff6dc', '#2a1330', .14),
    title=(SERIF, False, '#fffbe6', '#ffd25a', '#5c0f1c', .13), won=(SERIF, False, '#fffbe6', '#fff0b0', '#7a1734', .13),
    lost=(SERIF, False, '#f6f8ff', '#dfe6ff', '#2a1a5e', .13), over=(SERIF, False, '#fffbe6', '#fff0b0', '#2a1a5e', .13), rise=(SANS, False, '#f4ffd0', '#6fe05a', '#0f4a2a', .14),
    fall=(SANS, False, '#ffe0c8', '#ff6a4a', '#5a1418', .14))

NUMBERS = 'hit', 'crit', 'heal', 'block', 'gold'     # styles for numbers that the game composes of digits

# Strips of digits: size of a cell, styles of the rows, size of the letters
STRIPS = dict(damage=(33, 51, 53, ('heal', 'block', 'hit', 'crit'), 44), total=(36, 46, 46, ('crit',), 44), power=(36, 46, 46, ('gold',), 44),
              combo=(50, 64, 64, ('crit',), 62), time=(26, 36, 36, ('label',), 32))


def text_width(text, size):
    """The size of a text, rather too large."""
    return size * sum(1 if ord(c) > 0x2e80 or c in '↑↓' else .72 for c in text)


def text_element(text, style, size, x, y):
    font, slanted, _, _, edge, share = STYLES[style]
    look = f'font-family="{font}" font-weight="bold" font-size="{size}" text-anchor="middle"' + ' font-style="italic"' * slanted
    place = f'<text x="{x:g}" y="{y:g}" {look}'
    return (f'{place} fill="{edge}" stroke="{edge}" stroke-width="{size * share * 2:.1f}" stroke-linejoin="round">{text}</text>'
            f'{place} fill="url(#{style})">{text}</text>')


def document(w, h, styles, body):
    shades = ''.join(f'<linearGradient id="{s}" x2="0" y2="1"><stop offset=".25" stop-color="{STYLES[s][2]}"/><stop offset=".8" stop-color="{STYLES[s][3]}"/>'
                     '</linearGradient>' for s in styles)
    return f'<svg xmlns="http://www.w3.org/2000/svg" width="{w:g}" height="{h:g}" viewBox="0 0 {w:g} {h:g}"><defs>{shades}</defs>{body}</svg>'


def word(text, style, size):
    w, h = text_width(text, size) + size * .5, size * 1.45
    return document(w, h, {style}, text_element(text, style, size, w / 2, h * .72))


def strip(name):
    """All digits from 0 in a row of cells."""
    w, h, pitch, rows, size = STRIPS[name]
    return document(w * 10, pitch * len(rows), rows, ''.join(
        text_element(str(digit), style, size, w * (digit + .5), pitch * row + h / 2 + size * .36) for row, style in enumerate(rows) for digit in range(10)))


def digit(character, style, size):
    """One digit, as wide as it is in a number."""
    w, h = round(size * (.62 if character != ':' else .4)), round(size * 1.3)
    return document(w + size * .3, h, {style}, text_element(character, style, size, (w + size * .3) / 2, h / 2 + size * .36))
