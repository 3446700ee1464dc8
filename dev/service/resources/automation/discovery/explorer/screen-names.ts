import type { Language } from '../../../../../../shared/contracts/primitives.ts';
import type { ObservedScreen } from '../../../../records/discovery.ts';
import { arrivalAt, isLogin, type Memory, tapsOf } from './memory.ts';
import { words } from './words.ts';

const mostLabels = 4;
const longestTitle = 60;

type Name = [sign: RegExp, en: string, ko: string, ja: string];

/** The model sees each picture; its stand-in knows a screen of the sample app by the texts on it. */
const byOffer: Name[] = [
  [/get started/i, 'Welcome', '환영 화면', 'ようこそ'],
  [/가까운 항구/, 'More', '더보기', 'その他'],
  [/바다 날씨/, 'Tonight', '오늘 밤', '今夜'],
  [/객실 둘러보기/, 'Voyage', '항로 상세', '航路の詳細'],
  [/항만 누리집/, 'News article', '소식 상세', 'お知らせの詳細'],
  [/(?:→.*){3}/s, 'All voyages', '모든 항로', 'すべての航路'],
  [/(?:\b\d\d:\d\d\b.*){2}/s, 'Departures', '출발 편 목록', '出発便の一覧'],
  [/\bstation\b/i, 'Choose a place', '출발지 선택', '出発地の選択'],
];

/** Where those don't tell, by what was tapped to get there. */
const byArrival: Name[] = [
  [/^\d\d:\d\d /, 'Ticket', '승선권', '乗船券'],
  [/→/, 'Boarding pass', '여행 승선권', '旅の乗船券'],
  [/^객실/, 'Cabins', '객실', '客室'],
  [/침대칸|선실|전용 칸|스위트/, 'Cabin', '객실 상세', '客室の詳細'],
  [/^갑판 사진/, 'Photo of the deck', '갑판 사진', 'デッキの写真'],
  [/시설/, 'On board', '배 안 시설', '船内施設'],
  [/날씨/, 'Sea weather', '바다 날씨', '海の天気'],
  [/소식/, 'Harbour news', '항구 소식', '港のお知らせ'],
  [/가까운 항구/, 'Nearby harbours', '가까운 항구', '近くの港'],
  [/포인트/, 'Points', '달빛 포인트', 'ポイント'],
  [/^알림/, 'Alerts', '알림', '通知'],
  [/^내 여행/, 'My trips', '내 여행', 'マイトリップ'],
];

/** The first few things that can be opened from a screen, in its own words. */
export const labelsOf = (screen: ObservedScreen): string[] => [
  ...new Set(
    tapsOf(screen)
      .slice(0, mostLabels)
      .map(({ text }) => text.trim()),
  ),
];

/** What a place is called in the run's language; unknown ones have the name of the way there. */
export function titleOf(memory: Memory, place: string, locale: Language): string {
  const screen = memory.places.get(place)?.first;
  if (screen && isLogin(memory, screen)) return words[locale].login;
  const offered = screen ? tapsOf(screen).map(({ text }) => text) : [];
  const arrival = arrivalAt(memory, place) ?? '';
  const name =
    byOffer.find(([sign]) => sign.test(offered.join('\n'))) ?? byArrival.find(([sign]) => sign.test(arrival));
  if (!name) return arrival.slice(0, longestTitle) || words[locale].start;
  const [, en, ko, ja] = name;
  return { en, ko, ja }[locale];
}
