/** The languages that the application speaks, each by its own name: whoever can't read a page still finds theirs. */
export const languageNames = { ko: '한국어', en: 'English', ja: '日本語' };

export const SUPPORTED_LANGUAGES = Object.keys(languageNames) as (keyof typeof languageNames)[];
