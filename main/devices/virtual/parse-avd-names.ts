import { isDistinct } from '../../../shared/contracts/record-rule.ts';

const mostNames = 50;

/** Reads `emulator -list-avds`, which writes lines of its own log ("INFO    | ...") among the names. */
export function parseAvdNames(output: string): string[] {
  const names = output
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line && !/^[A-Z]+\s*\|/.test(line));
  const isValid =
    names.length <= mostNames && isDistinct(names) && names.every((name) => /^[\w.-]{1,160}$/.test(name));
  if (!isValid) throw new Error('SDK_UNAVAILABLE');
  return names;
}
