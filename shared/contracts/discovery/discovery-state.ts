import { z } from 'zod';
import { boundedText, DiscoveryRef, ScopeId, Version } from '../primitives.ts';
import { rule } from '../record-rule.ts';
import { DiscoveryErrorCode, DiscoveryOutcome } from './discovery-codes.ts';
import { DiscoveryDiagnostic } from './discovery-diagnostic.ts';
import { hasOnePrompt, interactionFields } from './discovery-interaction.ts';
import { DiscoveryRunRef, InputFieldId, WaitingResumeRequest } from './discovery-requests.ts';
import { DiscoverySelection } from './discovery-selection.ts';

/** An input field of the app that the user can fill in from the page. */
export const DiscoveryInputField = z.strictObject({
  id: InputFieldId,
  label: z.string().max(120),
  type: z.enum(['text', 'email', 'password', 'tel', 'number']),
  required: z.boolean(),
});
export type DiscoveryInputField = z.infer<typeof DiscoveryInputField>;

export const DiscoveryQuestion = z
  .strictObject({
    ...interactionFields,
    inputFields: z.array(DiscoveryInputField).max(12).optional(),
    requiredInputs: z.array(boundedText(120)).max(12).optional(),
    /** How typing the last inputs on the device went. */
    inputResult: z.enum(['APPLIED', 'FAILED']).optional(),
    /** The capture that showed the fields. */
    sourceCaptureRef: DiscoveryRef.optional(),
  })
  .check(rule(hasOnePrompt));
export type DiscoveryQuestion = z.infer<typeof DiscoveryQuestion>;

/** A choice for an interrupted run, and how far it has come. */
export const WaitingRecoveryView = z
  .strictObject({
    choice: WaitingResumeRequest.omit({ projectId: true, runId: true, locale: true }),
    accepted: z
      .strictObject({
        version: Version,
        executionEpoch: Version,
        status: z.enum(['PREPARING', 'FINALIZING']),
      })
      .nullable(),
    adopted: z.boolean(),
  })
  .check(
    rule(({ choice, accepted, adopted }) =>
      accepted
        ? accepted.version === choice.expectedRunVersion + 1 &&
          accepted.executionEpoch === choice.executionEpoch + 1 &&
          (choice.action !== 'STOP' || accepted.status === 'FINALIZING')
        : !adopted,
    ),
  );
export type WaitingRecoveryView = z.infer<typeof WaitingRecoveryView>;

const stateFields = {
  phase: z.enum([
    'IDLE',
    'STARTING',
    'RUNNING',
    'WAITING_USER',
    'FINALIZING',
    'STOPPING',
    'FINISHED',
    'RECOVERY_REQUIRED',
  ]),
  projectId: ScopeId.nullable(),
  runId: ScopeId.nullable(),
  outcome: DiscoveryOutcome.nullable(),
  /** Whether the run's session on the device is known to have ended. */
  cleanupConfirmed: z.boolean(),
  errorCode: DiscoveryErrorCode.nullable(),
  /** The run has left the device, but the service gives no answer about its end. */
  awaitsService: z.literal(true).optional(),
  diagnostics: z.array(DiscoveryDiagnostic).max(200).optional(),
  question: DiscoveryQuestion.nullable(),
  waitingRecovery: WaitingRecoveryView.optional(),
  /** The project whose app this user explores at the moment, when another one asks. */
  exploredElsewhere: ScopeId.optional(),
  /** Another run of this user that has to be recovered first. */
  recoveryTarget: DiscoveryRunRef.optional(),
  previousConnection: z
    .strictObject({
      ...DiscoverySelection.pick({ projectId: true, packageSnapshot: true, deviceKeySnapshot: true }).shape,
      deviceLabel: boundedText(200).optional(),
    })
    .optional(),
};

function namesItsRun({ phase, projectId, runId }: Fields): boolean {
  if (phase === 'RECOVERY_REQUIRED') return true;
  if (phase === 'IDLE') return projectId === null && runId === null;
  return projectId !== null && (runId !== null || phase === 'STARTING');
}

function fitsPhase(state: Fields): boolean {
  const isRecovering = state.phase === 'RECOVERY_REQUIRED';
  const isFinished = state.phase === 'FINISHED';
  return (
    (!state.recoveryTarget || (isRecovering && state.projectId === null && state.runId === null)) &&
    (!state.waitingRecovery || isRecovering) &&
    state.cleanupConfirmed === isFinished &&
    (state.outcome !== null) === isFinished &&
    (state.question !== null) === (state.phase === 'WAITING_USER') &&
    namesItsRun(state)
  );
}

type Fields = z.infer<z.ZodObject<typeof stateFields>>;

/** What discovery is doing on this computer. */
export const DiscoveryState = z.strictObject(stateFields).check(rule(fitsPhase));
export type DiscoveryState = z.infer<typeof DiscoveryState>;

/** What a page sees while nothing is explored, or nothing that concerns it. */
export const idleDiscoveryState: DiscoveryState = {
  phase: 'IDLE',
  projectId: null,
  runId: null,
  outcome: null,
  cleanupConfirmed: false,
  errorCode: null,
  question: null,
};

/** The fields of a start that a refusal may point at. */
export const DiscoveryErrorPath = z.enum([
  'projectId',
  'agentId',
  'deviceId',
  'deviceKeySnapshot',
  'platform',
  'packageSnapshot',
  'selectedModel',
  'probeId',
  'idempotencyKey',
  'consentTicket',
  'capabilities',
  'replaceExistingDiscovery',
  'startRequest',
  'serverCompatibility',
]);
export type DiscoveryErrorPath = z.infer<typeof DiscoveryErrorPath>;

export const DiscoveryStateReply = z.discriminatedUnion('success', [
  z.strictObject({ success: z.literal(true), state: DiscoveryState }),
  z.strictObject({
    success: z.literal(false),
    error: z.strictObject({
      code: DiscoveryErrorCode,
      diagnostic: DiscoveryDiagnostic.optional(),
      paths: z.array(DiscoveryErrorPath).max(15).optional(),
    }),
  }),
]);
export type DiscoveryStateReply = z.infer<typeof DiscoveryStateReply>;
