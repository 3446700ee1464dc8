import type { WebEnvironment } from '../../../../shared/contracts/web-runs/web-environment.ts';

export type CredentialField = 'username' | 'password';

type Props = {
  projectId: string;
  recordId: string;
  environment: WebEnvironment;
  enabled: boolean;
  onFieldsChange: (fields: CredentialField[]) => void;
  onBusyChange: (isBusy: boolean) => void;
  /** Each new number but 0 opens the dialog once. */
  openRequest?: number;
};

/** Keeps the login that runs in this environment use, on this computer alone. */
export function WebCredentialsPanel(_props: Props) {
  return null;
}
