/**
 * The language of a user's text, as far as its letters tell, for the `lang` of the element that shows it. Korean and
 * Japanese lines break by rules of their own, whatever language the window is in.
 */
export function writtenLanguage(text: string): 'ko' | 'ja' | undefined {
  if (/\p{Script=Hangul}/u.test(text)) return 'ko';
  return /[\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Han}]/u.test(text) ? 'ja' : undefined;
}
