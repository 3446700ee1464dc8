/*
 * Keeps the texts that a run types, together with the list of what must be masked. The constructor
 * collects literal values and the names of secrets from the steps; `resolveSecrets` has to succeed
 * before `textOf` can serve a step that refers to a secret. `mask` and `maskEvent` share the one
 * list, which `clear` empties, so texts must be masked before that.
 */
import type { ScenarioStep } from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import { MobileSecretRequest } from '../../../../shared/contracts/mobile-runs/mobile-secrets.ts';
import { scenarioActions } from '../../../../shared/contracts/mobile-runs/scenario-actions.ts';
import type { StepEvent } from '../../../../shared/contracts/mobile-runs/step-event.ts';
import { redactStepEvent } from '../../../../shared/contracts/redact-value.ts';
import { maskSecretText } from '../../../../shared/contracts/secret-masking.ts';
import { raceAbort } from '../../../core/cancellation/race-abort.ts';
import { secretForms } from '../../../core/vaults/secret-forms.ts';

/** Returns undefined if no such secret is kept. */
export type ResolveSecret = (name: string, signal: AbortSignal) => Promise<string | undefined>;

export type SecretProblem = 'desktopSecrets.missing' | 'desktopSecrets.unavailable';

/** The values that a run types, remembered so that they can be masked in every text that leaves the run. */
export class TypedValues {
  readonly #names: ReadonlySet<string>;
  readonly #secrets = new Map<string, string>();
  #masked: string[];

  constructor(steps: readonly ScenarioStep[]) {
    const inputs = steps.filter(({ action }) => scenarioActions[action].value === 'typedText');
    // A set, so a secret that two steps refer to is read once.
    this.#names = new Set(inputs.flatMap(({ valueRef }) => valueRef ?? []));
    this.#masked = inputs.flatMap(({ value }) => value || []);
  }

  get needsSecrets(): boolean {
    return this.#names.size > 0;
  }

  get hasSecrets(): boolean {
    // Unlike `needsSecrets`, this turns true only once a value has been stored, and stays so if a
    // later secret fails.
    return this.#secrets.size > 0;
  }

  /** Reads the run's secrets. Returns the problem if one of them cannot be had. */
  async resolveSecrets(
    resolve: ResolveSecret | undefined,
    signal: AbortSignal,
  ): Promise<SecretProblem | undefined> {
    const { name: Name, value: Value } = MobileSecretRequest.shape;
    for (const name of this.#names) {
      try {
        Name.parse(name);
        // Without a resolver the value is undefined, which is reported as missing.
        const value = await raceAbort(signal, () => resolve?.(name, signal));
        if (value === undefined) return 'desktopSecrets.missing';
        // Masks are added before the value is stored, so `textOf` can't hand out a secret that
        // `mask` doesn't know yet.
        this.#masked.push(...secretForms(Value.parse(value)));
        this.#secrets.set(name, value);
      } catch {
        // An invalid name or value, a failed read and an abort all end here. The error is dropped,
        // as it may quote the secret.
        return 'desktopSecrets.unavailable';
      }
    }
    return undefined;
  }

  textOf({ valueRef, value = '' }: ScenarioStep): string {
    if (valueRef === undefined) return value;
    const secret = this.#secrets.get(valueRef);
    if (secret === undefined) throw new Error('Unresolved secret reference');
    return secret;
  }

  mask(text: string): string {
    return maskSecretText(text, this.#masked);
  }

  maskEvent(event: StepEvent): StepEvent {
    return redactStepEvent(event, this.#masked);
  }

  clear(): void {
    this.#secrets.clear();
    this.#masked = [];
  }
}
