import type { LocalWebBoundaryCode } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type {
  EvidenceFailureCode,
  WebRunEvent,
  WebVerdict,
} from '../../../shared/contracts/web-runs/web-run-event.ts';
import type { WebRunSnapshot } from '../../../shared/contracts/web-runs/web-run-snapshot.ts';
import type { BrowserChoice } from '../browser/browser-launch-request.ts';
import type { BrowserWorkerBinding } from '../browser/browser-worker-binding.ts';
import type { OwnedProcessIdentity } from '../browser/owned-process-identity.ts';
import type { LocalApproval } from '../network/local-approval.ts';
import type { WebObservation } from '../page/web-observation.ts';
import type { WebExecutionScope } from './web-execution-scope.ts';

/** Types one value of a stored login into the page; the value goes nowhere else. */
export type CredentialUse = (use: {
  ref: string;
  scope: WebExecutionScope;
  field: 'username' | 'password';
  assertCurrent: () => Promise<void>;
  signal: AbortSignal;
  fillNative: (value: string) => Promise<void>;
}) => Promise<void>;

/** `PAGE` stands for the many requests of the page itself. */
export type AuthorityPurpose = 'EXECUTE' | 'OBSERVE' | 'EVIDENCE' | 'PAGE';

export type WebExecutionRequest = {
  runId: string;
  scope: WebExecutionScope;
  snapshot: WebRunSnapshot;
  inputHash: string;
  /** From a script step's id to the id under which the service knows the step. */
  stepIds: Record<string, string>;
  browser: BrowserChoice;
  /** Where browsers under test keep their files. */
  browserProfileDirectory: string;
  /** Without it the browser is started directly. */
  browserWorker?: BrowserWorkerBinding;
  localApprovals: LocalApproval[];
  vault?: { use: CredentialUse };
  credentialRef?: string;
  onEvent: (event: WebRunEvent) => Promise<void>;
  onEvidence?: (
    serverStepId: string,
    png: Buffer,
    signal: AbortSignal,
  ) => Promise<{ artifactId: string } | undefined>;
  onBrowserProcess?: (identity: OwnedProcessIdentity) => void | Promise<void>;
  signal?: AbortSignal;
  assertCurrent: (purpose: AuthorityPurpose, scope: WebExecutionScope) => Promise<void>;
  /** How often the service has been slow or silent when it was asked. Without it, it never is. */
  countSilences?: () => number;
};

export type WebStepResult = {
  scriptStepId: string;
  verdict: WebVerdict;
  errorCode: LocalWebBoundaryCode | null;
};

export type WebEvidenceRecord = {
  stepId: string;
  status: 'STORED' | 'DELIVERED' | 'FAILED';
  errorCode: EvidenceFailureCode | null;
  artifactId?: string;
};

export type WebRunOutcome = {
  status: 'COMPLETED' | 'ERROR' | 'TIMED_OUT' | 'CANCELLED';
  verdict: WebVerdict;
  errorCode: LocalWebBoundaryCode | null;
  /** Whom the site asked for although the environment does not allow it. Only for this computer's user. */
  refusedOrigin?: string | undefined;
  cleanupConfirmed: boolean;
  browserVersion: string | null;
  steps: WebStepResult[];
  evidence: WebEvidenceRecord[];
};

export type WebExecutionHandle = {
  /** Never rejects: every failure is part of the outcome. */
  finished: Promise<WebRunOutcome>;
  cancel(): void;
  observe(): Promise<WebObservation>;
  screenshot(): Promise<Buffer>;
};
