import type { DiscoveryDecision } from '../../../../../../shared/contracts/discovery/exploring/discovery-decision.ts';
import type { DiscoveryCandidate } from '../../../../../../shared/contracts/discovery/exploring/discovery-observation.ts';
import type { DiscoveryRun, ObservedScreen } from '../../../../records/discovery.ts';
import type { Records } from '../../../../records/records.ts';

export type ActionType = NonNullable<DiscoveryDecision['action']>['type'];

/** Something that was done on a screen, and where it led. */
export type Step = {
  transitionRef: string;
  /** A tap on the app's own way back counts as going back. */
  type: ActionType;
  from: string;
  /** Null when nobody knows what came of it. */
  to: string | null;
  /** What was seen there then. */
  after: ObservedScreen | undefined;
  /** The number of the sight that it was decided on. */
  sequence: number;
  /** What was tapped or scrolled. */
  target: string | null;
  label: string | null;
  kind: string | null;
  /** Whether the screen looked different afterwards. */
  hasChanged: boolean;
};

/** Everything the explorer knows of the app, oldest first. */
export type Memory = {
  here: ObservedScreen;
  /** The first and the last sight of each place, in the order in which they were found. */
  places: Map<string, { first: ObservedScreen; last: ObservedScreen }>;
  /** Where the app was taken up, at first and each time after somebody had the phone. */
  starts: Set<string>;
  steps: Step[];
  /** Places at which the user was asked for help. */
  questions: string[];
  decisions: number;
};

/** Names an element so that it is found again, also on other screens that share it. */
export function targetOf(screen: ObservedScreen, { elementRef, role, text }: DiscoveryCandidate): string {
  return screen.navigationConstraints?.targetKeys?.[elementRef] ?? `${role} ${text}`;
}

/** Elements of one kind are likely to do the same: the rows of a list, the cards of a shelf. */
function kindOf({ role, text }: DiscoveryCandidate): string {
  const words = text.trim().split(/\s+/).length;
  return `${role} ${/\d/.test(text) ? 'number' : words > 1 ? 'phrase' : 'word'}`;
}

export const leadsBack = ({ text }: DiscoveryCandidate) =>
  /^(?:back|go back|navigate up|뒤로|뒤로 가기|戻る)$/i.test(text.trim());

/** What can be opened from a screen. The model sees that an iPhone's texts are mere words, although they can be tapped. */
export const tapsOf = ({ candidates }: Pick<ObservedScreen, 'candidates'>): DiscoveryCandidate[] =>
  candidates.filter(
    (candidate) =>
      candidate.allowedActions.includes('TAP') &&
      !leadsBack(candidate) &&
      candidate.role !== 'XCUIElementTypeStaticText',
  );

/** Elements of a kind speak for the rest of them: two that led from here to the same place, or three to a dead end. */
export function isFamiliar(
  { steps, places }: Memory,
  { place }: ObservedScreen,
  tap: DiscoveryCandidate,
): boolean {
  const alike = steps.filter(
    ({ type, from, kind }) => type === 'TAP' && from === place && kind === kindOf(tap),
  );
  const leadsNowhere = ({ to }: Step) => {
    const end = places.get(to ?? '');
    return end !== undefined && tapsOf(end.last).length === 0;
  };
  const countTargets = (taps: Step[]) => new Set(taps.map(({ target }) => target)).size;
  const isOnePlace = new Set(alike.map(({ to }) => to)).size === 1;
  return (isOnePlace && countTargets(alike) > 1) || countTargets(alike.filter(leadsNowhere)) > 2;
}

const isPersonal = /\b(?:account|log ?in|sign ?in|my)\b|^내 |계정|로그인|アカウント|ログイン|マイ/i;

/** Fields are never among the elements, so a form shows by the way that led to it and by what else it lacks. */
export const isLogin = (memory: Memory, screen: ObservedScreen) =>
  isPersonal.test(arrivalAt(memory, screen.place) ?? '') && hasNothingOwn(memory, screen);

/** Whether a screen has nothing but what other screens have too, such as the tabs of the app. */
function hasNothingOwn({ places }: Memory, screen: ObservedScreen): boolean {
  const others = [...places.values()].filter(({ last }) => last.place !== screen.place);
  const shared = new Set(others.flatMap(({ last }) => tapsOf(last).map((tap) => targetOf(last, tap))));
  return tapsOf(screen).every((tap) => shared.has(targetOf(screen, tap)));
}

/** What was tapped just before a place was seen for the first time. */
export function arrivalAt({ places, steps }: Memory, place: string): string | null {
  const first = places.get(place)?.first.sequence ?? 0;
  const before = steps.findLast(({ sequence }) => sequence < first);
  return before?.type === 'TAP' ? before.label : null;
}

export function recall(db: Records, run: DiscoveryRun, here: ObservedScreen): Memory {
  const ofRun = { runId: run.id };
  const screens = db.observedScreens.where(ofRun).all();
  const seen = new Map(screens.map((screen) => [screen.observationRef, screen]));
  const decided = db.decidedSteps.where(ofRun).all();
  const transitions = new Map(
    db.discoveryTransitions
      .where(ofRun)
      .all()
      .map((transition) => [transition.actionKey, transition]),
  );

  const steps = decided.flatMap(({ actionKey, observationRef, decision: { action } }): Step[] => {
    const done = transitions.get(actionKey ?? '');
    const before = seen.get(observationRef);
    if (!action || !done || !before) return [];
    const after = seen.get(done.afterObservationRef ?? '');
    const element = before.candidates.find(({ elementRef }) => elementRef === action.elementRef);
    return [
      {
        transitionRef: done.id,
        type: element && leadsBack(element) ? 'BACK' : action.type,
        from: before.place,
        to: after?.place ?? null,
        after,
        sequence: before.sequence,
        target: element ? targetOf(before, element) : null,
        label: element?.text ?? null,
        kind: element ? kindOf(element) : null,
        hasChanged: after !== undefined && after.stateFingerprint !== before.stateFingerprint,
      },
    ];
  });
  const questions = decided.flatMap(({ decision, observationRef }) =>
    decision.kind === 'ASK_USER' ? (seen.get(observationRef)?.place ?? []) : [],
  );
  const places: Memory['places'] = new Map();
  for (const last of screens) {
    places.set(last.place, { first: places.get(last.place)?.first ?? last, last });
  }
  const begun = new Map(screens.toReversed().map(({ executionEpoch, place }) => [executionEpoch, place]));
  return { here, places, starts: new Set(begun.values()), steps, questions, decisions: decided.length };
}
