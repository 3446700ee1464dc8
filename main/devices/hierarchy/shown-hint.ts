import type { SourceNode } from './walk-source.ts';

/**
 * Whether a field's text is only the hint of an empty one. Drivers tell both in the same attribute; only newer ones say
 * which it is.
 */
export function isHint(text: string | undefined, attributes: SourceNode['attributes']): boolean {
  const { 'showing-hint': isShowing, hint, placeholderValue } = attributes;
  return isShowing ? isShowing === 'true' : Boolean(text) && (text === hint || text === placeholderValue);
}
