/**
 * The language that a user's text is written in, as far as its letters tell: the `lang` of the element that shows
 * it. Korean and Japanese lines break in places of their own, whatever language the window speaks.
 */
export function writtenLanguage(text: string): 'ko' | 'ja' | undefined {
  if (/\p{Script=Hangul}/u.test(text)) return 'ko';
  return /[\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Han}]/u.test(text) ? 'ja' : undefined;
}
