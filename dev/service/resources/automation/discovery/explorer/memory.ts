import type { DiscoveryDecision } from '../../../../../../shared/contracts/discovery/discovery-decision.ts';
import type { DiscoveryCandidate } from '../../../../../../shared/contracts/discovery/discovery-observation.ts';
import type { DiscoveryRun, ObservedScreen } from '../../../../records/discovery.ts';
import type { Records } from '../../../../records/records.ts';

export type ActionType = NonNullable<DiscoveryDecision['action']>['type'];

/** Something that was done on a screen, and where it led. */
export type Step = {
  transitionRef: string;
  type: ActionType;
  from: string;
  /** Null when nobody knows what came of it. */
  to: string | null;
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
  /** The last sight of each place, in the order in which they were found. */
  places: Map<string, ObservedScreen>;
  steps: Step[];
  /** Places at which the user was asked for help. */
  questions: string[];
  decisions: number;
};

/** Names an element so that it is found again in a later sight of its screen. */
export function targetOf(screen: ObservedScreen, { elementRef, role, text }: DiscoveryCandidate): string {
  return screen.navigationConstraints?.targetKeys?.[elementRef] ?? `${role} ${text}`;
}

/** Elements of one kind are likely to do the same: the rows of a list, the cards of a shelf. */
export function kindOf({ role, text }: DiscoveryCandidate): string {
  const words = text.trim().split(/\s+/).length;
  return `${role} ${/\d/.test(text) ? 'number' : words > 1 ? 'phrase' : 'word'}`;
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
        type: action.type,
        from: before.place,
        to: after?.place ?? null,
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
  const places = new Map(screens.map((screen) => [screen.place, screen]));
  return { here, places, steps, questions, decisions: decided.length };
}
