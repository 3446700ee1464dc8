/*
 * Copies values and puts `MASK` in place of secrets and of whatever can't be copied within fixed
 * limits. `visit` picks the treatment by type and calls itself through the list and record copies.
 * Counters and path are shared by the whole walk, so a `Redaction` serves one value only. A step
 * event gets a separate walk, with fresh limits, for each of its free fields.
 */
import type { StepEvent } from './mobile-runs/step-event.ts';
import { isSensitiveKey, MASK, maskSecretText } from './secret-masking.ts';

const mostNodes = 2048;
const deepest = 16;
const longestText = 16_384;
const mostCharacters = 65_536;

/** One walk through a value. What lies beyond its bounds is masked unseen. */
class Redaction {
  readonly #extraValues: readonly string[];
  /**
   * Holds the objects between the root and the current value, not all those seen. A cycle is
   * masked, while an object that two fields share is copied twice.
   */
  readonly #path = new Set<object>();
  #nodes = 0;
  #characters = 0;

  constructor(extraValues: readonly string[]) {
    this.#extraValues = extraValues;
  }

  visit(value: unknown, depth: number): unknown {
    this.#nodes += 1;
    if (this.#nodes > mostNodes || depth > deepest) return MASK;
    if (value === null || value === undefined || typeof value === 'boolean') return value;
    if (typeof value === 'string') return this.#maskText(value);
    if (typeof value === 'number') return this.#maskNumber(value);
    if (!isPlain(value) || this.#path.has(value)) return MASK;
    this.#path.add(value);
    const copy = Array.isArray(value) ? this.#copyList(value, depth + 1) : this.#copyRecord(value, depth + 1);
    this.#path.delete(value);
    return copy;
  }

  get #isExhausted() {
    return this.#nodes >= mostNodes;
  }

  #fits(text: string, added: number): boolean {
    // Refused text is counted too: after a single text of 70,000 characters, all later strings of
    // the walk are masked.
    this.#characters += added;
    return text.length <= longestText && this.#characters <= mostCharacters;
  }

  #maskText(text: string): string {
    if (!this.#fits(text, text.length)) return MASK;
    const masked = maskSecretText(text, this.#extraValues);
    // Only growth is charged again: a text that masking lengthens from 15 to 20 characters costs 5
    // more, and a shorter one gives nothing back.
    return this.#fits(masked, Math.max(0, masked.length - text.length)) ? masked : MASK;
  }

  #maskNumber(value: number): number | string {
    const text = String(value);
    // A number whose digits read as a secret turns into the text `MASK`, so the type may change.
    return Number.isFinite(value) && maskSecretText(text, this.#extraValues) === text ? value : MASK;
  }

  #copyList(list: readonly unknown[], depth: number): unknown[] {
    const copy: unknown[] = [];
    for (let index = 0; index < Math.min(list.length, mostNodes); index += 1) {
      // Reading the descriptor runs no getter. Accessors and holes in the list are masked.
      const item = Object.getOwnPropertyDescriptor(list, index);
      copy.push(item && 'value' in item ? this.visit(item.value, depth) : MASK);
      if (this.#isExhausted) return [...copy, MASK];
    }
    return copy;
  }

  #copyRecord(record: object, depth: number): object {
    const fields: [name: string, value: unknown][] = [];
    for (const name of Object.keys(record)) {
      if (this.#isExhausted) {
        fields.push([MASK, MASK]);
        break;
      }
      // Names can hold secrets as well, so they are masked and count towards the limits.
      const maskedName = String(this.visit(name, depth));
      const field = Object.getOwnPropertyDescriptor(record, name);
      // Judged by the original name; the value under a sensitive one is never visited.
      const isOpen = field && 'value' in field && !isSensitiveKey(name);
      fields.push([maskedName, isOpen ? this.visit(field.value, depth) : MASK]);
    }
    return Object.fromEntries(fields);
  }
}

function isPlain(value: unknown): value is object {
  if (typeof value !== 'object' || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  // Instances of classes, such as `Date` or `Map`, have another prototype and are masked whole.
  return Array.isArray(value) || prototype === Object.prototype || prototype === null;
}

/** Copies a JSON value without its secrets; whatever is too large, too deep or no plain data is masked. */
export function redactValue(value: unknown, extraValues: readonly string[] = []): unknown {
  return new Redaction(extraValues).visit(value, 0);
}

/** Masks what a step has seen, expected and reported, before it is stored or sent. */
export function redactStepEvent(event: StepEvent, extraValues: readonly string[] = []): StepEvent {
  // A shallow copy suffices, since fields are replaced and never changed in place. The caller's
  // event stays as it was.
  const redacted = { ...event };
  if (event.errorMessage !== undefined) {
    redacted.errorMessage = String(redactValue(event.errorMessage, extraValues));
  }
  if (event.actual !== undefined) redacted.actual = redactValue(event.actual, extraValues);
  if (event.expected !== undefined) redacted.expected = redactValue(event.expected, extraValues);
  return redacted;
}
