import type { DiscoveryDiagnostic } from '../../../../shared/contracts/discovery/discovery-diagnostic.ts';

const actionSteps = {
  ACTION_PREFLIGHT: 'actionPreflight',
  ACTION_DISPATCH: 'actionDispatch',
  ACTION_OBSERVE: 'actionObserve',
} as const;

/** The segments of an endpoint for which there is a text. */
const namedSegments = [
  'logo',
  'screenshot',
  'source',
  'execute',
  'lease',
  'checkpoints',
  'decisions',
  'observations',
  'interactions',
  'runtime',
  'actions',
] as const;

type Step =
  (typeof actionSteps)[keyof typeof actionSteps] | (typeof namedSegments)[number] | 'connect' | 'disconnect';

const isAction = (endpoint: string): endpoint is keyof typeof actionSteps =>
  Object.hasOwn(actionSteps, endpoint);

/** What a request does for the exploration, where its endpoint tells. */
export function diagnosticStep({
  endpoint,
  method,
  operation,
  reason,
}: DiscoveryDiagnostic): Step | undefined {
  // Their texts tell of a failure.
  if (isAction(endpoint)) return reason === 'CANCELLED' ? undefined : actionSteps[endpoint];
  if (operation === 'APPIUM' && /^\/session(?:\/:id)?$/.test(endpoint)) {
    if (method === 'POST') return 'connect';
    return method === 'DELETE' ? 'disconnect' : undefined;
  }
  const segments = endpoint.split('/').map((segment) => (segment === 'checkpoint' ? 'checkpoints' : segment));
  return namedSegments.find((name) => segments.includes(name));
}
