const verdicts: readonly unknown[] = ['PASSED', 'FAILED', 'BLOCKED', 'NOT_EVALUATED'];

type Ending = { isFinal?: unknown; finalVerdict?: unknown };

/** Whether an attempt's final record, if the attempt has one, comes last and tells the verdict. */
export function hasSoundEnd(records: readonly Ending[]): boolean {
  const end = records.findIndex(({ isFinal }) => isFinal === true);
  return end < 0 || (end === records.length - 1 && verdicts.includes(records[end]?.finalVerdict));
}
