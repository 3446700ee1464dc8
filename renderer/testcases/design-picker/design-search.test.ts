/*
 * Checks which titles findDesigns returns for whole text, initial consonants, blanks and
 * differently composed Korean.
 */
import { expect, test } from 'vitest';
import type { Design } from '../../core/data/designs/design-records.ts';
import { findDesigns } from './design-search.ts';

/**
 * Held in decomposed form while the search text is composed, so it is found only if both are
 * brought to one form.
 */
const namedOnMac = '회원가입'.normalize('NFD');
const titles = ['로그인 화면', '결제 완료', 'Login  Sheet', namedOnMac];
/**
 * The cast is enough because findDesigns reads nothing but the title.
 */
const designs = titles.map((title) => ({ title }) as Design);

// The first title reduces to ㄹㄱㅇㅎㅁ, which holds ㅎㅁ. Title and initials are searched separately, so
// the mixed ㅎ화 finds nothing.
test.for([
  ['ㅎㅁ', ['로그인 화면']],
  [' ㄹㄱㅇ ㅎ', ['로그인 화면']],
  ['화', ['로그인 화면']],
  ['ㅎ화', []],
  ['ㄱㅈ', ['결제 완료']],
  ['loginsheet', ['Login  Sheet']],
  ['회원', [namedOnMac]],
  ['  ', titles],
] as const)('%s finds %j', ([text, found]) => {
  expect(findDesigns(designs, text).map(({ title }) => title)).toEqual(found);
});
