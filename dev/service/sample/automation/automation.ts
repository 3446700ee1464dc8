/*
 * Fills a sample project with automation history: one agent with two phones, scenarios, and
 * finished runs of them. Each piece is made with the clock set back by some days, so that it looks
 * as old as it should. The calls do not follow the order of time, but each scenario must be older
 * than its runs, and phones and scenarios must exist before the runs that use them.
 */
import type { Clock } from '../../core/clock.ts';
import { newToken } from '../../core/tokens.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import { people } from '../people.ts';
import { day } from '../projects.ts';
import { addFinishedRun, type Failure } from './runs.ts';
import { addScenario } from './scenarios.ts';
import { addScreens } from './screens.ts';

/**
 * Places count from 0, so this is the sixth command.
 */
const notThere: Failure = {
  at: 5,
  verdict: 'FAILED',
  errorCode: 'ELEMENT_NOT_FOUND',
  errorMessage: '탭 대상 요소를 찾을 수 없습니다: example.dalmuri.app:id/departure_0',
};
/**
 * Used in the message and in the fields of the failure, so that both tell the same.
 */
const [expected, actual] = ['Seoul Station → Busan → Osaka', 'Seoul Station → Osaka'];
const otherRoute: Failure = {
  at: 3,
  verdict: 'FAILED',
  errorCode: 'ASSERTION_FAILED',
  errorMessage: `기대 텍스트 불일치: 기대값="${expected}", 실제값="${actual}"`,
  expected,
  actual,
};

/** What a colleague's computer has tested on its two phones. */
export function addAutomation(db: Records, clock: Clock, project: Project): void {
  const ago = <T>(days: number, work: () => T) => clock.back(days * day, work);
  const [first, second] = ago(38, () => addPhones(db, project));

  const heldBed = ago(37, () => addScenario(db, project, 'heldBed'));
  const passed = { picture: 'held-bed' };
  ago(33, () => addFinishedRun(db, clock, first, heldBed, [passed]));
  // Two outcomes make one run with two attempts: the first fails, the second passes and leaves a
  // picture.
  ago(6, () => addFinishedRun(db, clock, second, heldBed, [{ failure: notThere }, passed]));

  const nightFromSeoul = ago(8, () => addScenario(db, project, 'nightFromSeoul'));
  const failed = { failure: otherRoute, picture: 'night-from-seoul' };
  ago(5, () => addFinishedRun(db, clock, first, nightFromSeoul, [failed]));

  ago(4, () => addScreens(db, clock, project, first.agentId));
  ago(4, () => addScenario(db, project, 'signIn'));
  const firstScreen = ago(3, () => addScenario(db, project, 'firstScreen', true));
  // An empty outcome is an attempt that passes without a picture.
  ago(1, () => addFinishedRun(db, clock, first, firstScreen, [{}], 'VALIDATION'));
}

function addPhones(db: Records, project: Project) {
  const { id: agentId } = db.agents.add({
    userId: people.haruto.id,
    token: newToken('agent'),
    name: 'Vostrel Desktop (linux)',
    os: 'linux-x64',
    appVersion: '0.1.0',
    allowedProjects: [project.id],
    revoked: false,
  });
  const add = (deviceKey: string, model: string) =>
    db.agentDevices.add({
      agentId,
      deviceKey,
      model,
      platform: 'ANDROID',
      platformVersion: '14',
      status: 'DISCONNECTED',
      isRealDevice: true,
      activeAttemptId: null,
    });
  // As a fixed pair, so that both phones are known to be there when it is taken apart.
  return [add('27181JEGR04582', 'Pixel 7a'), add('R5CT30LQ7WB', 'SM A546S')] as const;
}
