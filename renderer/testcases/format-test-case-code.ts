/** The code by which people name a test case; none while the service has not numbered it. */
export function formatTestCaseCode(caseNumber: number | null | undefined): string | null {
  return caseNumber == null ? null : `TC${String(caseNumber).padStart(6, '0')}`;
}
