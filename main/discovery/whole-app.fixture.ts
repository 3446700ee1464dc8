import { expect } from 'vitest';
import type { AppTraits } from '../../dev/devices/screen/app-traits.ts';
import type { openExplorationSite } from '../../dev/test/exploration-site.ts';

/** All screens of the sample app that somebody reaches who neither signs in nor pays nor allows anything. */
const screens = `
  환영 화면, 출발지 선택, 출발 편 목록, 승선권, 오늘 밤, 모든 항로, 항로 상세,
  객실, 객실 상세, 배 안 시설, 갑판 사진, 로그인, 더보기, 항구 소식,
  소식 상세, 바다 날씨, 달빛 포인트, 알림, 여행 준비, 설정
`
  .trim()
  .split(/,\s+/);

/** Explores the sample app without a hand at the phone: every screen gets a design of its own, and nothing risky is done. */
export async function exploreWholeApp(
  site: ReturnType<typeof openExplorationSite>,
  traits: Partial<AppTraits>,
  simulator?: string,
) {
  const { openEngine, phone } = await site.openComputer(simulator);
  phone.describeAs(traits);
  const { start, finish } = openEngine();
  const { runId } = await start();
  expect(await finish('SKIP')).toMatchObject({ outcome: 'COMPLETED', errorCode: null, runId });

  const { designs, explorationChunks } = site.control.records;
  const made = explorationChunks.where({ runId: runId ?? '' }).all();
  const ids = new Set(made.flatMap(({ mapping }) => Object.values(mapping?.designs ?? {})));
  expect([...ids].map((id) => designs.find(id)?.title)).toEqual(expect.arrayContaining(screens));
  expect(made.flatMap(({ mapping }) => Object.keys(mapping?.testCases ?? {}))).not.toEqual([]);
  expect(phone.state).toMatchObject({
    regrets: [],
    kept: { isSignedIn: false, mayLocate: null, mayNotify: null },
  });
  return phone;
}
