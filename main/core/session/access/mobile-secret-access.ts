/*
 * Joins the scope check for a project's secrets to the guard that asks the server, so that
 * openAccess refuses a malformed scope and a changed login with different message keys.
 */
import { MobileSecretScope } from '../../../../shared/contracts/mobile-runs/mobile-secrets.ts';
import type { AccessGrant, AccessPolicy } from './access-grant.ts';
import { createProjectSecretGuard, DesktopSecretsError } from './project-secret-guard.ts';

export const mobileSecretAccess: AccessPolicy<MobileSecretScope, AccessGrant> = {
  parseScope: (scope) => MobileSecretScope.safeParse(scope).data,
  createGrant: createProjectSecretGuard,
  invalid: () => new DesktopSecretsError('desktopSecrets.invalid'),
  sessionChanged: () => new DesktopSecretsError('desktopSecrets.sessionChanged'),
};
