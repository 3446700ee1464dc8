import { describe, expect, it } from 'vitest';
import { isSensitiveKey, MASK, maskSecretText } from './secret-masking.ts';

describe('maskSecretText', () => {
  it.each([
    ['Cookie: id=1; theme=dark\nHost: a', `Cookie: ${MASK}\nHost: a`],
    ['password: hunter2 and more', `password: ${MASK}`],
    ['spin=5', `spin=${MASK}`],
    ['{"token":"abc","user":"me"}\nnext', `{"token":${MASK}\nnext`],
    ['Authorization: Bearer abc.def', `Authorization: ${MASK}`],
    ['got bearer abc.def, then left', `got bearer ${MASK}, then left`],
    ['token ok', `token ${MASK}`],
    [`sent vst_agent_${'a'.repeat(48)} twice`, `sent ${MASK} twice`],
    [`sent vst_usr_${'F'.repeat(64)} twice`, `sent ${MASK} twice`],
    [`sent vst_agent_${'a'.repeat(47)} twice`, `sent vst_agent_${'a'.repeat(47)} twice`],
    ['card 1234-5678 12345678', `card ${MASK}`],
    ['id 12345678901234567', 'id 12345678901234567'],
    ['born 900101-1234567', `born ${MASK}`],
    ['born 900101-5234567', 'born 900101-5234567'],
    ['Settings', 'Settings'],
  ])('turns %j into %j', (text, masked) => {
    expect(maskSecretText(text)).toBe(masked);
  });

  it('masks known values literally, the longer one first', () => {
    expect(maskSecretText('xabcdefx abc', ['abc', '', 'abcdef', 'abc'])).toBe(`x${MASK}x ${MASK}`);
    expect(maskSecretText('a.c abc $1', ['a.c', '$1'])).toBe(`${MASK} abc ${MASK}`);
  });

  it('masks everything when more values are known than it can look for', () => {
    expect(maskSecretText('hello', ['a'.repeat(65_536), 'b'])).toBe(MASK);
    expect(maskSecretText('', ['a'.repeat(65_537)])).toBe('');
  });

  it.each([
    ['quotes that never close', 'pin:"', []],
    ['escapes that never end', 'pin:"\\', []],
    ['separators without a value', 'pin  \t::""', []],
    ['key words alone', 'authorization: ', []],
    ['line breaks', 'cookie\n', []],
    ['digits', '1234 ', []],
    ['near misses of a known value', 'a', [`${'a'.repeat(8000)}b`, `b${'a'.repeat(8000)}`]],
  ])('takes time in proportion to the text: %s', (_case, piece, values) => {
    const hostile = piece.repeat(Math.ceil(16_000 / piece.length));
    const start = performance.now();
    maskSecretText(hostile, values);
    expect(performance.now() - start).toBeLessThan(100);
  });
});

describe('isSensitiveKey', () => {
  it.each(['Set-Cookie', 'X-API-KEY', 'clientSecret', 'session_id', 'accessToken', '비밀번호확인'])(
    'holds for %s',
    (name) => expect(isSensitiveKey(name)).toBe(true),
  );

  it.each(['tokens', 'pin_count', 'secretariat', 'author'])('does not hold for %s', (name) =>
    expect(isSensitiveKey(name)).toBe(false),
  );
});
