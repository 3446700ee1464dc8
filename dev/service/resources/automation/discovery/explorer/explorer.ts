import type { DiscoveryDecision } from '../../../../../../shared/contracts/discovery/discovery-decision.ts';
import { DISCOVERY_LIMITS } from '../../../../../../shared/contracts/discovery/discovery-limits.ts';
import type { Language } from '../../../../../../shared/contracts/primitives.ts';
import { allows, findNews, findWay, type Move } from './find-way.ts';
import type { Memory } from './memory.ts';
import { labelsOf, titleOf } from './screen-names.ts';
import { words } from './words.ts';

export type Thought = Pick<
  DiscoveryDecision,
  'kind' | 'screen' | 'rationale' | 'action' | 'question' | 'completion'
>;
type Said = Pick<Thought, 'kind' | 'rationale'> & Partial<Thought>;
type Asked = NonNullable<DiscoveryDecision['question']>;

const signsIn = /\b(?:account|log ?in|sign ?in|member)\b|계정|로그인|회원|アカウント|ログイン|会員/i;

/** Stands in for the model: walks through an app by what each screen offers, until nothing new is left. */
export function decide(memory: Memory, locale: Language, mustAsk: boolean): Thought {
  const say = words[locale];
  const screen = {
    title: titleOf(memory, memory.here.place, locale),
    summary: say.offers(labelsOf(memory.here)),
    stateHint: 'NORMAL' as const,
  };
  const said = choose(memory, locale, mustAsk);
  return { screen, action: null, question: null, completion: null, ...said };
}

function choose(memory: Memory, locale: Language, mustAsk: boolean): Said {
  const { here, places, steps, questions, decisions } = memory;
  const say = words[locale];
  const ask = (rationale: string, question: Asked): Said => ({ kind: 'ASK_USER', rationale, question });
  const complete = (reason: 'TARGET_REACHED' | 'LIMIT_REACHED', summary: string): Said => ({
    kind: 'COMPLETE',
    rationale: summary,
    completion: { reason, summary },
  });

  const isSpent = places.size >= DISCOVERY_LIMITS.screens || decisions + 1 >= DISCOVERY_LIMITS.decisionCalls;
  if (isSpent) return complete('LIMIT_REACHED', say.spent);
  if (mustAsk) return ask(say.stuck, { category: 'NAVIGATION_HELP', prompt: say.helpOn });

  const wasAsked = questions.includes(here.place);
  const title = titleOf(memory, here.place, locale);
  if (isLogin(memory) && !wasAsked) {
    const question = { category: 'LOGIN', prompt: say.signIn, requiredInputs: say.credentials } as const;
    const hint = { title, summary: say.needsLogin, stateHint: 'LOGIN' } as const;
    return { ...ask(say.needsLogin, question), screen: hint };
  }
  const isEmpty = here.candidates.length === 0;
  if (isEmpty && steps.at(-1)?.type !== 'WAIT' && allows(here, 'WAIT')) {
    const hint = { title, summary: say.offers([]), stateHint: 'LOADING' } as const;
    return { ...act(locale, { type: 'WAIT' }), screen: hint };
  }
  const isLeft = [...places.values()].some((screen) => findNews(memory, screen));
  const move = isLeft && (findNews(memory, here) ?? findWay(memory) ?? wayBack(memory));
  if (move) return act(locale, move);
  const isStuck = (isLeft || isEmpty) && questions.length === 0;
  if (isStuck) return ask(say.stuck, { category: 'NAVIGATION_HELP', prompt: say.helpOn });
  return complete('TARGET_REACHED', say.done(places.size));
}

/** Fields are never among the candidates, so a form shows by the way that led to it and by how little it offers. */
function isLogin({ here, steps }: Memory): boolean {
  const arrival = steps.find(({ type, to, from }) => type === 'TAP' && to === here.place && from !== to);
  return here.candidates.length < 3 && signsIn.test(arrival?.label ?? '');
}

/** Back leads out of the app where it began, and is tried once from every other place. */
function wayBack({ here, places, steps }: Memory): Move | undefined {
  const [root] = places.keys();
  const wasTried = steps.some(({ type, from }) => type === 'BACK' && from === here.place);
  return here.place !== root && !wasTried && allows(here, 'BACK') ? { type: 'BACK' } : undefined;
}

function act(locale: Language, move: Move): Said {
  const say = words[locale];
  const none = { elementRef: null, direction: null, waitMs: null };
  const action = { ...none, type: move.type };
  if (move.type === 'BACK') return { kind: 'ACTION', rationale: say.back, action };
  if (move.type === 'WAIT')
    return { kind: 'ACTION', rationale: say.wait, action: { ...action, waitMs: 1000 } };
  const { elementRef, text } = move.element;
  return move.type === 'SCROLL'
    ? { kind: 'ACTION', rationale: say.scroll, action: { ...action, elementRef, direction: 'DOWN' } }
    : { kind: 'ACTION', rationale: say.tap(text), action: { ...action, elementRef } };
}
