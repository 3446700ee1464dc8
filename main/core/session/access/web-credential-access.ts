/*
 * Pairs a grant maker handed in by the caller with the scope check and the errors of web
 * credentials, so that openAccess treats them like any other resource without knowing the grant's
 * type.
 */
import {
  WebCredentialError,
  WebCredentialRequestScope,
} from '../../../../shared/contracts/web-runs/web-credentials.ts';
import type { AccessPolicy } from './access-grant.ts';

/** The web runs bring the authorizer, which knows their environments. */
export function webCredentialAccess<Grant extends object>(
  createGrant: AccessPolicy<WebCredentialRequestScope, Grant>['createGrant'],
): AccessPolicy<WebCredentialRequestScope, Grant> {
  return {
    parseScope: (scope) => WebCredentialRequestScope.safeParse(scope).data,
    createGrant,
    invalid: () => new WebCredentialError('webCredentials.invalid'),
    sessionChanged: () => new WebCredentialError('webCredentials.sessionChanged'),
  };
}
