import type { DiscoveryState } from '../../../shared/contracts/discovery/discovery-state.ts';

type AttentionEffects = {
  /** Asks for the right to notify, where the system has the user grant it. */
  prepare(): void;
  badge(on: boolean): void;
  notify(): void;
};

/** Calls the user once for each question that an exploration waits for. */
export class DiscoveryAttentionNotifier {
  readonly #effects: AttentionEffects;
  #current: string | undefined;
  #isPrepared = false;

  constructor(effects: AttentionEffects) {
    this.#effects = effects;
  }

  update(state: DiscoveryState): void {
    // At the first notification the user would already be elsewhere.
    if (!this.#isPrepared && state.phase !== 'IDLE') {
      this.#isPrepared = true;
      attempt(() => this.#effects.prepare());
    }
    const question = pendingQuestion(state);
    const key = question ? `${state.runId}:${question.interactionRef}` : undefined;
    if (key === this.#current) return;
    this.#current = key;
    attempt(() => this.#effects.badge(key !== undefined));
    if (key !== undefined) attempt(() => this.#effects.notify());
  }

  clear(): void {
    this.#current = undefined;
    attempt(() => this.#effects.badge(false));
  }
}

/** The question that waits for the user, if one does. */
export function pendingQuestion(state: DiscoveryState): DiscoveryState['question'] | undefined {
  return state.phase === 'WAITING_USER' && state.question?.status === 'PENDING' ? state.question : undefined;
}

/** A desktop without badges or notifications must not keep the exploration from being answered. */
function attempt(effect: () => void): void {
  try {
    effect();
  } catch {}
}
