import { DISCOVERY_LIMITS } from '../../../shared/contracts/discovery/discovery-limits.ts';
import type { ActionCommand } from '../../../shared/contracts/discovery/exploring/discovery-action.ts';
import type { DiscoveryDecision } from '../../../shared/contracts/discovery/exploring/discovery-decision.ts';
import type { DiscoveryCandidate } from '../../../shared/contracts/discovery/exploring/discovery-observation.ts';
import { isSafeCandidateLabel } from '../../../shared/contracts/discovery/exploring/risky-label.ts';
import { ensure } from '../run/ensure.ts';
import type { WaysOut } from './ways-out.ts';

export type DeviceAction = ActionCommand['action'];
export type StateHint = DiscoveryDecision['screen']['stateHint'];

/** Two screens are the same state when their structure, texts and picture are. */
export type ScreenState = { fingerprint: string; stateFingerprint: string };

/** Fails unless the action belongs to what was offered on the screen on which it was decided. */
export function assertActionAdmissible(
  action: DeviceAction,
  stateHint: StateHint,
  candidates: readonly DiscoveryCandidate[],
): void {
  const isLoading = stateHint === 'LOADING' && action.type === 'WAIT';
  ensure(stateHint === 'NORMAL' || isLoading, 'APP_BLOCKED');
  if (action.type !== 'TAP' && action.type !== 'SCROLL') return;
  ensure(action.elementRef !== null, 'APP_BLOCKED');
  const candidate = candidates.find(({ elementRef }) => elementRef === action.elementRef);
  ensure(candidate?.allowedActions.includes(action.type) === true, 'STALE_OBSERVATION');
  ensure(isSafeCandidateLabel(candidate), 'APP_BLOCKED');
}

type Attempt = { before: ScreenState; signature: string; type: DeviceAction['type'] };
type Entry = Attempt & { after: ScreenState };

const mostRepeats = 2;
const mostScrolls = 5;
const mostWaits = 3;

const signatureOf = (action: DeviceAction, targetKey: string | null) =>
  JSON.stringify([action.type, action.type === 'SCROLL' ? action.direction : null, targetKey]);

/** An element is the same on every screen; going back is another thing on each. */
const wayOf = ({ fingerprint }: ScreenState, { type }: DeviceAction, targetKey: string | null) =>
  JSON.stringify([type, targetKey ?? fingerprint]);

const isSameState = (first: ScreenState, second: ScreenState) =>
  first.stateFingerprint === second.stateFingerprint;

/** Remembers what was done on which screen and refuses what would only go round in circles. */
export class ActionLoopGuard {
  readonly #entries: Entry[] = [];
  readonly #waysOut: WaysOut;
  #pending: Attempt | undefined;
  /** The outcome of an action is unknown, so nothing can be told about the next one. */
  #isUncertain = false;

  constructor(waysOut: WaysOut) {
    this.#waysOut = waysOut;
  }

  assertAllowed(state: ScreenState, action: DeviceAction, targetKey: string | null): void {
    ensure(!this.#isUncertain && !this.#pending, 'ACTION_UNKNOWN');
    ensure(this.#entries.length < DISCOVERY_LIMITS.actions, 'QUOTA_EXCEEDED');
    ensure(!this.#waysOut.isRefused(wayOf(state, action, targetKey)), 'APP_BLOCKED');
    const signature = signatureOf(action, targetKey);
    const hadNoEffect = ({ before, after }: Entry) => isSameState(before, state) && isSameState(after, state);
    const tried = this.#entries.filter((entry) => hadNoEffect(entry) && entry.signature === signature);
    ensure(tried.length < mostRepeats, 'APP_BLOCKED');

    const isStuck = this.#entries.length >= 2 && this.#entries.slice(-2).every(hadNoEffect);
    ensure(!isStuck || action.type === 'WAIT' || tried.length === 0, 'APP_BLOCKED');

    if (action.type === 'SCROLL') {
      const scrolls = this.#entries.filter((entry) => entry.signature === signature);
      ensure(scrolls.length < mostScrolls, 'APP_BLOCKED');
    }
    if (action.type === 'WAIT') {
      const last = this.#entries.slice(-mostWaits);
      const hasWaited = last.length === mostWaits && last.every(({ type }) => type === 'WAIT');
      ensure(!hasWaited, 'APP_BLOCKED');
    }
  }

  begin(state: ScreenState, action: DeviceAction, targetKey: string | null): void {
    this.assertAllowed(state, action, targetKey);
    this.#waysOut.begin(wayOf(state, action, targetKey));
    this.#pending = { before: { ...state }, signature: signatureOf(action, targetKey), type: action.type };
  }

  assertCollectable(): void {
    ensure(!this.#isUncertain, 'ACTION_UNKNOWN');
  }

  /** The screen that the action in hand has led to. */
  observed(state: ScreenState): void {
    this.#waysOut.settle();
    if (this.#pending) this.#entries.push({ ...this.#pending, after: { ...state } });
    this.#pending = undefined;
  }

  unknown(): void {
    this.#isUncertain = true;
    this.#pending = undefined;
  }
}
