import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { IosSigningService } from '../../core/vaults/ios-signing-service.ts';
import type { MobileSecretService } from '../../core/vaults/mobile-secret-service.ts';
import type { Handlers } from './handler.ts';

type VaultHandlersOptions = {
  activity: HostActivity;
  iosSigningVault: IosSigningService;
  mobileSecretVault: MobileSecretService;
};

const signingSessionChanged = { ok: false, code: 'SESSION_CHANGED' } as const;
const secretsSessionChanged = { ok: false, messageKey: 'desktopSecrets.sessionChanged' } as const;

export function createVaultHandlers({
  activity,
  iosSigningVault,
  mobileSecretVault,
}: VaultHandlersOptions): Handlers<'ios-signing' | 'mobile-secrets'> {
  return {
    'ios-signing:get': (scope) => (activity.isBusy ? signingSessionChanged : iosSigningVault.get(scope)),
    'ios-signing:save': (request) =>
      activity.isBusy ? signingSessionChanged : iosSigningVault.save(request),
    'ios-signing:delete': (scope) =>
      activity.isBusy ? signingSessionChanged : iosSigningVault.remove(scope),

    'mobile-secrets:register': (request) =>
      activity.isBusy ? secretsSessionChanged : mobileSecretVault.register(request),
    'mobile-secrets:list': (scope) =>
      activity.isBusy ? secretsSessionChanged : mobileSecretVault.list(scope),
    'mobile-secrets:delete': (request) =>
      activity.isBusy ? secretsSessionChanged : mobileSecretVault.remove(request),
  };
}
