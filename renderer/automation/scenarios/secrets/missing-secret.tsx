import { Button, Text } from '@mantine/core';
import { useState } from 'react';
import { useProjectPermission } from '../../../core/data/projects/project-permission.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { MobileSecretDialog } from './mobile-secret-dialog.tsx';
import { useMobileSecrets } from './use-mobile-secrets.ts';

/**
 * Names the secret that a step would have typed, and registers it on the spot. A run that lacks one reports the same
 * of all its steps, so those whose secret is registered say only that.
 */
export function MissingSecret({ projectId, name }: { projectId: string; name: string }) {
  const { t } = useTranslation();
  const scope = useDesktopScope();
  const isOnline = useOnlineStatus();
  const { canWrite } = useProjectPermission(projectId);
  const [isOpen, setIsOpen] = useState(false);
  const close = () => setIsOpen(false);
  const place = { ...scope, projectId };
  const enabled = canWrite && isOnline;
  const { names } = useMobileSecrets(place, enabled);
  if (names.data?.includes(name) && !isOpen) return <Text size="sm">{t('desktopSecrets.missing')}</Text>;
  return (
    <div>
      <Text size="sm">{t('desktopSecrets.missingName', { name })}</Text>
      <Button
        variant="default"
        size="compact-xs"
        aria-label={`${t('scenarioGeneration.registerReference')}: ${name}`}
        onClick={() => setIsOpen(true)}
      >
        {t('scenarioGeneration.registerReference')}
      </Button>
      <MobileSecretDialog
        scope={place}
        opened={isOpen}
        onClose={close}
        onSelect={close}
        initialName={name}
        fixedName={name}
        enabled={enabled}
      />
    </div>
  );
}
