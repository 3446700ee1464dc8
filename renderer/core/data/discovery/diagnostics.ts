import type { AiTraceEntry, AiTraceEvent } from '../../../../shared/contracts/discovery/ai-trace.ts';
import type { DiscoveryDiagnostic } from '../../../../shared/contracts/discovery/discovery-diagnostic.ts';

/** What a record of an exploration is about, in the order in which the feed offers them. */
export const DIAGNOSTIC_CATEGORIES = ['AI', 'FLOW', 'DEVICE', 'SERVER', 'STORAGE', 'MAINTENANCE'] as const;
export type DiagnosticCategory = (typeof DIAGNOSTIC_CATEGORIES)[number];

export const DIAGNOSTIC_LEVELS = ['MAIN', 'ALL', 'ERRORS'] as const;
export type DiagnosticFilter = (typeof DIAGNOSTIC_LEVELS)[number] | DiagnosticCategory;

const flowOperations = ['START', 'ANSWER', 'STOP', 'RECOVER', 'EXPLORE'];

export function diagnosticCategory({ endpoint, method, operation }: DiscoveryDiagnostic): DiagnosticCategory {
  const segments = endpoint.split('/');
  const keepsAlive = segments.includes('lease') || segments.includes('runtime');
  if (keepsAlive || (method === 'GET' && segments.includes('sessions'))) return 'MAINTENANCE';
  if (flowOperations.includes(operation)) return 'FLOW';
  if (operation === 'APPIUM') return 'DEVICE';
  return operation === 'STORAGE' ? 'STORAGE' : 'SERVER';
}

export function matchesDiagnosticFilter(
  filter: DiagnosticFilter,
  category: DiagnosticCategory,
  kind: AiTraceEntry['kind'],
): boolean {
  if (filter === 'ALL') return true;
  if (filter === 'ERRORS') return kind === 'ERROR';
  if (filter === 'MAIN') return kind === 'ERROR' || category === 'AI' || category === 'FLOW';
  return category === filter;
}

/** Identifies a request to the AI; its repetitions have the same key. */
export const aiTraceRequestKey = ({
  executionEpoch,
  payload: { requestRef, purpose, selectedModel },
}: AiTraceEvent): string => JSON.stringify([executionEpoch, requestRef, purpose, selectedModel]);

/** Indents what is JSON; a text that was cut short stays as it is. */
export function formatJsonText(text: string): string {
  try {
    return JSON.stringify(JSON.parse(text), null, 2);
  } catch {
    return text;
  }
}
