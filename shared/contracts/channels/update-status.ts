import type { MessageKey } from '../../catalogs/catalogs.ts';

export type UpdateStatus = {
  status:
    | 'IDLE'
    | 'CHECKING'
    | 'AVAILABLE'
    | 'UP_TO_DATE'
    | 'DOWNLOADING'
    | 'DOWNLOADED'
    | 'INSTALLING'
    | 'ERROR';
  currentVersion: string;
  /** Milliseconds since the epoch. */
  checkedAt: number;
  latestVersion?: string;
  /** 0 to 100, with fractions. */
  downloadPercent?: number;
  transferredBytes?: number;
  totalBytes?: number;
  messageKey?: MessageKey;
};

/** What the user's clean-up of local data has cleared, in this order. */
export type LocalDataCleanup = {
  success: true;
  clearedItems: (
    | 'local_execution_state'
    | 'user_and_agent_credentials'
    | 'ios_signing_settings'
    | 'mobile_test_secrets'
    | 'local_runner_state'
  )[];
};
