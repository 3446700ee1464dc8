/**
 * Builds class names: 'row' gives 'vostrel-testcase-ai-analysis__row'.
 */
export const analysisPart = (name: string) => `vostrel-testcase-ai-analysis__${name}`;
