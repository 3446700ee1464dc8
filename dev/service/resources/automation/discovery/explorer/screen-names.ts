import type { Language } from '../../../../../../shared/contracts/primitives.ts';
import type { ObservedScreen } from '../../../../records/discovery.ts';
import type { Memory } from './memory.ts';
import { words } from './words.ts';

const mostLabels = 4;
const longestTitle = 60;

/** The kinds of screens that are known by what they offer, as people would call them. */
const known: { offers: RegExp; title: Record<Language, string> }[] = [
  {
    offers: /get started|start now|시작하기|はじめる/i,
    title: { en: 'Welcome', ko: '환영 화면', ja: 'ようこそ' },
  },
  {
    offers: /\b\d\d:\d\d\b.*\b\d\d:\d\d\b/s,
    title: { en: 'Departures', ko: '출발 편 목록', ja: '出発便の一覧' },
  },
  {
    offers: /\b(?:station|terminal|port)\b|역|터미널|駅|ターミナル/i,
    title: { en: 'Choose a place', ko: '출발지 선택', ja: '出発地の選択' },
  },
];

/** The first few things that a screen offers, in its own words. */
export const labelsOf = ({ candidates }: ObservedScreen): string[] => [
  ...new Set(candidates.slice(0, mostLabels).map(({ text }) => text.trim())),
];

/** What a place is called: by its kind, else by what was tapped to get there. */
export function titleOf({ places, steps }: Memory, place: string, locale: Language): string {
  const screen = places.get(place);
  const offered = screen?.candidates.map(({ text }) => text).join('\n') ?? '';
  const kind = known.find(({ offers }) => offers.test(offered));
  if (kind) return kind.title[locale];
  const arrival = steps.find(({ type, to, from }) => type === 'TAP' && to === place && from !== to);
  return arrival?.label?.slice(0, longestTitle) || words[locale].start;
}
