/*
 * Picks the next step of an exploration by fixed rules, from the run's memory alone. choose goes
 * through its cases in order of precedence: limits, a planned question, login, loading, nothing
 * new left, and last a move found by findMove. Small helpers word each outcome, and decide fills
 * in the screen's title, its summary and the fields left open. Nothing is stored here, so all
 * progress has to come in through the memory.
 */
import { DISCOVERY_LIMITS } from '../../../../../../shared/contracts/discovery/discovery-limits.ts';
import type { DiscoveryDecision } from '../../../../../../shared/contracts/discovery/exploring/discovery-decision.ts';
import type { Language } from '../../../../../../shared/contracts/primitives.ts';
import type { ExplorerSettings } from '../../../../core/service-context.ts';
import { allows, findMove, findNews, type Move } from './find-way.ts';
import { isLogin, leadsBack, type Memory } from './memory.ts';
import { labelsOf, titleOf } from './screen-names.ts';
import { words } from './words.ts';

export type Thought = Pick<
  DiscoveryDecision,
  'kind' | 'screen' | 'rationale' | 'action' | 'question' | 'completion'
>;
type Said = Pick<Thought, 'kind' | 'rationale'> &
  Partial<Thought> & { stateHint?: Thought['screen']['stateHint'] };

/** Stands in for the model: walks through an app by what each screen offers, until nothing new is left. */
export function decide(memory: Memory, locale: Language, settings: ExplorerSettings): Thought {
  const { stateHint = 'NORMAL', ...said } = choose(memory, locale, settings);
  const title = titleOf(memory, memory.here.place, locale);
  const screen = { title, summary: words[locale].offers(labelsOf(memory.here)), stateHint };
  // What was said comes last, so it overrides the nulls and only the fields it leaves out stay
  // null.
  return { screen, action: null, question: null, completion: null, ...said };
}

function choose(memory: Memory, locale: Language, { questionAt, screenLimit }: ExplorerSettings): Said {
  const { here, places, questions, decisions } = memory;
  const say = words[locale];
  // Adding 1 counts the decision being made: with a limit of 100 and 99 taken, this one must
  // already complete the run.
  const isSpent = places.size >= DISCOVERY_LIMITS.screens || decisions + 1 >= DISCOVERY_LIMITS.decisionCalls;
  if (isSpent) return complete('LIMIT_REACHED', say.spent);
  // Stands before login and loading, so the question comes at exactly this decision whatever the
  // screen shows, unless a limit has been reached.
  if (decisions + 1 === questionAt) return askForHelp(locale);
  // Asked once for each place. If the login screen is still there afterwards, it is explored like
  // any other.
  if (isLogin(memory, here) && !questions.includes(here.place)) {
    const question = { category: 'LOGIN', prompt: say.signIn, requiredInputs: say.credentials } as const;
    return { kind: 'ASK_USER', rationale: say.needsLogin, stateHint: 'LOGIN', question };
  }
  // Has to come before the search for news: an empty screen offers none, and the run could end
  // while it is still loading.
  if (mayBeLoading(memory)) return { ...act(locale, { type: 'WAIT' }), stateHint: 'LOADING' };

  // Looks at the latest sight of every known place, not just at this screen, since something new
  // may wait elsewhere.
  const isLeft = [...places.values()].some(({ last }) => findNews(memory, last));
  // The screenLimit of the settings counts as a target reached, unlike the general limit on
  // screens above.
  if (!isLeft || places.size >= screenLimit) return complete('TARGET_REACHED', say.done(places.size));
  const move = findMove(memory);
  if (move) return act(locale, move);
  // Something new exists but no known way leads to it. Help is asked for only if the user has not
  // been asked before, a login question included; otherwise the run ends.
  return questions.length > 0 ? complete('NO_SAFE_ACTION', say.stuck) : askForHelp(locale);
}

const complete = (reason: NonNullable<Thought['completion']>['reason'], summary: string): Said => ({
  kind: 'COMPLETE',
  rationale: summary,
  completion: { reason, summary },
});

function askForHelp(locale: Language): Said {
  const { stuck, helpOn } = words[locale];
  return {
    kind: 'ASK_USER',
    rationale: stuck,
    question: { category: 'NAVIGATION_HELP', prompt: helpOn },
  };
}

/** A screen that offers nothing yet gets a second look, once. */
function mayBeLoading(memory: Memory): boolean {
  const { here, steps } = memory;
  // Goes by place, so a screen that is still empty after one wait is not waited for again.
  const wasAwaited = steps.some(({ type, from }) => type === 'WAIT' && from === here.place);
  return !wasAwaited && labelsOf(here).length === 0 && allows(here, 'WAIT');
}

function act(locale: Language, move: Move): Said {
  const say = words[locale];
  // All fields are present and null at first; each kind of move fills in only those it needs.
  const action = { type: move.type, elementRef: null, direction: null, waitMs: null };
  if (move.type === 'BACK') return { kind: 'ACTION', rationale: say.back, action };
  if (move.type === 'WAIT')
    return { kind: 'ACTION', rationale: say.wait, action: { ...action, waitMs: 1000 } };
  const { elementRef, text } = move.element;
  // A tap on the app's own back element remains a tap for the device, and only its rationale
  // speaks of going back.
  return move.type === 'SCROLL'
    ? { kind: 'ACTION', rationale: say.scroll, action: { ...action, elementRef, direction: 'DOWN' } }
    : {
        kind: 'ACTION',
        rationale: leadsBack(move.element) ? say.back : say.tap(text),
        action: { ...action, elementRef },
      };
}
